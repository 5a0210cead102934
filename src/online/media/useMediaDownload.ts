/*
 * Creates a download task on the platform, polls its status until it ends, and builds the
 * addresses from which files are fetched. One task is current at a time, and its object doubles as
 * a token: a status that arrives once another task, or none, is current gets dropped. Addresses
 * depend on the server list and the session in the user store.
 */
import dayjs from "dayjs";
import { onScopeDispose } from "vue";
import { RequestServerType } from "../../protocol/platform/gen/platform_pb.ts";
import type { DownloadStatus } from "../../protocol/platform/mediaJson.ts";
import { inUnits } from "../../protocol/size.ts";
import { postToApp } from "../host/bridge.ts";
import { useOnlineCarStore } from "../host/carStore.ts";
import { useOnlineUserStore } from "../host/userStore.ts";
import { clickLink } from "../kit/mediaUtils.ts";
import { toast } from "../kit/toasts.ts";
import { dataOf, mediaApi } from "../platform/mediaApi.ts";
import { t } from "../texts/catalogue.ts";
import type { DownloadForm } from "./downloadForm.ts";

/** The `downloadResult` before the first status. */
export const NO_STATUS = 999;
/**
 * Any result outside these three ends the polling.
 */
export const isRunning = (result: number) => [12, 13, NO_STATUS].includes(result);

/** The kinds of download addresses. */
export const OF_TASK = 2;
export const ON_FTP_SERVER = 4;

const POLL = 5000;
const UNITS = ["Bytes", "KB", "MB", "GB", "TB"];

interface Task {
  /** Nothing when the platform has refused it. */
  ids: Promise<string[] | undefined>;
  /**
   * Missing until the platform has given the task its ids.
   */
  timer?: ReturnType<typeof setInterval>;
}

/** Has a recorder upload a recording to the platform, one at a time, and brings files from there. */
export function useMediaDownload() {
  const user = useOnlineUserStore();
  let task: Task | undefined;

  // Ends the polling on this side only and sends nothing. It may run without a task or timer,
  // since clearing an undefined interval does nothing.
  function stopPolling() {
    clearInterval(task?.timer);
    task = undefined;
  }
  onScopeDispose(stopPolling);

  /** False when the platform refuses the task. */
  async function getVideoDownloadByOption(form: DownloadForm, onStatus: (status: DownloadStatus) => void) {
    stopPolling();
    const created = mediaApi.createDownloadTask({
      deviceId: useOnlineCarStore().deviceId,
      startTime: dayjs(form.startTime).unix(),
      endTime: dayjs(form.endTime).unix(),
      downloadType: form.avType,
      channels: [form.logicalChannel],
      streamType: 0,
      storeType: 0,
      downloadFileFormat: form.fileType,
      fileSavedPosition: form.savePath,
    });
    // The promise is kept rather than its result, so that a stop during the creation can still
    // wait for the ids.
    const own: Task = { ids: created.then((reply) => dataOf(reply)?.taskIds) };
    task = own;
    const taskIds = await own.ids;
    // The task was stopped or replaced during the wait. That is no refusal, hence true, and no
    // timer may start for it.
    if (task !== own) return true;
    if (!taskIds) return false;

    const poll = async () => {
      const status = (await mediaApi.getDownloadStatus({ taskIds }))?.data?.data?.downloadingMediaInfos?.[0];
      // A missing status is skipped and the next round asks again.
      if (!status || task !== own) return;
      // Polling ends before the status is handed on, so a new download started from `onStatus`
      // would keep its own task.
      if (!isRunning(status.downloadResult)) stopPolling();
      onStatus(status);
    };
    own.timer = setInterval(poll, POLL);
    // The interval first fires after 5000 ms, so the first status is asked for directly.
    poll();
    return true;
  }

  /** For this side at once; the platform is told as soon as the task has its id. */
  async function stopDownload() {
    // Taken before `stopPolling` forgets the task.
    const ids = task?.ids;
    stopPolling();
    // No task and a refused task both end up without an id, and then nothing is sent.
    const [taskId] = (await ids) ?? [];
    if (taskId) await mediaApi.stopDownloadTask({ taskId });
  }

  /** Of the server for user management, or with kind 1 of the picture server; empty when there is none. */
  function getIpAndPort(kind = 0): string {
    const type = kind === 1 ? RequestServerType.ReqServerFtpVideo : RequestServerType.ReqServerUserManage;
    const server = user.serverList.find(({ serverType }) => serverType === type);
    return server ? `http://${server.serverIp}:${server.serverPort}` : "";
  }

  function getDownloadUrl(kind: number, file: { taskId?: string; fileName?: string; filePath?: string }): string {
    const server = getIpAndPort(kind === ON_FTP_SERVER ? 1 : 0);
    const { userName, sessionId } = user.httpUserInfo;
    // A missing value becomes an empty one, and names are encoded: "a b.mp4" as `fileName` gives
    // `fileName=a%20b.mp4`.
    const query = (values: Record<string, string | undefined>) =>
      Object.entries(values)
        .map(([key, value = ""]) => `${key}=${encodeURIComponent(value)}`)
        .join("&");
    if (server && kind === OF_TASK) return `${server}/api/v1/media/DownloadFile?${query({ taskId: file.taskId })}`;
    // An unlisted server or any other kind gives an empty address, which `downloadUrl` takes as
    // nothing to do.
    if (!server || kind !== ON_FTP_SERVER) return "";
    return `${server}/DownloadFtpFile?${query({ userName, sessionId, fileName: file.fileName, dirPath: file.filePath })}`;
  }

  function downloadUrl(kind: number, file: { taskId: string }) {
    const url = getDownloadUrl(kind, file);
    if (!url) return;
    if (user.appType === "h5") getWindowDownload(url, false);
    else postToApp(70010, { url });
  }

  return {
    getVideoDownloadByOption,
    stopDownload,
    getIpAndPort,
    getDownloadUrl,
    downloadUrl,
    getWindowDownload,
    formatFileSize,
    copyText,
  };
}

function getWindowDownload(href: string, inNewTarget = true) {
  clickLink({ href, download: t("videoPlay.fileName"), target: inNewTarget ? "_blank" : "" });
}

export function formatFileSize(bytes: number, decimals = 2): string {
  const [count, unit] = inUnits(bytes, UNITS);
  // `Number` drops the trailing zeros that `toFixed` leaves: a count of 1.5 becomes "1.50" and
  // then 1.5. Negative `decimals` count as 0.
  return `${Number(count.toFixed(Math.max(0, decimals)))} ${unit}`;
}

async function copyText(text: string) {
  try {
    await navigator.clipboard.writeText(text);
    toast(t("videoPlay.msg6"));
  } catch {
    // Reached when the clipboard is missing or refuses. The field must be in the document to be
    // selected, and it sits off screen so that it isn't seen.
    const field = document.body.appendChild(Object.assign(document.createElement("textarea"), { value: text }));
    field.style.cssText = "position: fixed; left: -9999px";
    field.select();
    // Copies the current selection, so the field may be removed only afterwards.
    const isCopied = document.execCommand("copy");
    field.remove();
    toast(t(isCopied ? "videoPlay.msg6" : "videoPlay.msg7"));
  }
}
