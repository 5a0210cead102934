import { randomUUID } from "node:crypto";
import type { DownloadStatus } from "../../../protocol/platform/mediaJson.ts";

/** By `downloadFileFormat`. */
const FORMATS = ["mp4", "avi", "wav", "mp3"] as const;
export type Format = (typeof FORMATS)[number];

/** Of every upload, in ms and bytes. */
const DURATION = 8000;
const SIZE = 107_520;
const RESULT = { done: 0, noConnection: 9, running: 13, notFound: 14, unsupported: 15 };

/** What recorders send to the platform when they are asked for it. */
export class Uploads {
  /** As "device channel time". */
  readonly pictures = new Set<string>();
  private readonly tasks = new Map<string, { name: string; format?: Format; isOnline: boolean; began: number }>();

  begin(name: string, format: number, isOnline: boolean): string {
    const taskId = randomUUID();
    this.tasks.set(taskId, { name, format: FORMATS[format], isOnline, began: Date.now() });
    return taskId;
  }

  status(taskId: string): DownloadStatus {
    const task = this.tasks.get(taskId);
    if (!task) return { taskId, downloadResult: RESULT.notFound };
    if (!task.isOnline) return { taskId, downloadResult: RESULT.noConnection };
    if (!task.format) return { taskId, downloadResult: RESULT.unsupported };
    const share = Math.min(1, (Date.now() - task.began) / DURATION);
    return {
      taskId,
      downloadResult: share < 1 ? RESULT.running : RESULT.done,
      filesize: Math.round(SIZE * share),
      progress: Math.floor(share * 100),
      downloadSpeed: `${Math.round(SIZE / DURATION)} KB/s`,
    };
  }

  /** The file of a task that is done. */
  file = (taskId: string) => (this.status(taskId).downloadResult === RESULT.done ? this.tasks.get(taskId) : undefined);

  stop = (taskId: string) => this.tasks.delete(taskId);
}
