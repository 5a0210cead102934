import { readInline } from "../../recorder/inline.ts";
import type { Platform } from "../answers.ts";
import type { Format } from "./uploads.ts";

const clips = {
  mp4: () => import("../../clips/road.mp4?url&inline"),
  avi: () => import("../../clips/road.avi?url&inline"),
  wav: () => import("../../clips/hum.wav?url&inline"),
  mp3: () => import("../../clips/hum.mp3?url&inline"),
};

/** The two download addresses. Whatever was asked for, the file holds the sample clip. */
export function answerDownload(platform: Platform, address: string) {
  const [path, query] = address.split("?");
  const value = (key: string) => new URLSearchParams(query).get(key) ?? "";
  if (path === "api/v1/media/DownloadFile") {
    const task = platform.uploads.file(value("taskId"));
    return task?.format && fileReply(task.name, task.format);
  }
  if (path !== "DownloadFtpFile" || !platform.sessions.use(value("sessionId"), "messages")) return undefined;
  return fileReply(value("fileName").replace(/\.mp4$/, ""), "mp4");
}

async function fileReply(name: string, format: Format) {
  const { default: inline } = await clips[format]();
  const body = readInline(inline);
  const headers = {
    "content-type": "application/octet-stream",
    "content-length": String(body.length),
    "content-disposition": `attachment; filename="${name.replace(/[^\w-]/g, "_")}.${format}"`,
  };
  return { status: 200, body, headers };
}
