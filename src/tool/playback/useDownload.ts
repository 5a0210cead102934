import { showToast } from "vant";
import { onUnmounted, ref, watch } from "vue";
import type { DownloadState } from "../../protocol/host.ts";
import { provideCallback } from "../host/answers.ts";
import { postAN } from "../host/postAN.ts";
import { t } from "../texts.ts";
import { downloadRequest, isSameRecording, type Recording, rowStatus } from "./recordings.ts";

const throttleDelay = 1500;

/** What each report of the host makes of the row. */
const marks = {
  200: [rowStatus.downloading, "wifi.downloadStatus[1]"],
  402: [rowStatus.completed, "wifi.downloadStatus[2]"],
  403: [rowStatus.idle, "wifi.downloadStatus[0]"],
  404: [rowStatus.incomplete, "wifi.downloadIncomplete"],
  405: [rowStatus.downloading, "wifi.downloadProcessing"],
  406: [rowStatus.cancelled, "wifi.downloadCanceled"],
} as const;

/** The one download of the page. It keeps its row, whichever list is shown meanwhile. */
export function useDownload() {
  /** Also set while a download is silent, since it may go on. */
  const downloadStatus = ref(false);
  const processStatus = ref("");
  /** The row that takes the reports. */
  const active = ref<Recording>();
  let started: Recording | undefined;
  let cancelStatus = false;
  let lastExecTime = 0;

  // At once: the host has to know before the page is left.
  watch(downloadStatus, (downloading) => postAN.ANsendVideo({ downloading }, 9), { flush: "sync" });

  function mark(state: DownloadState) {
    const [btnStatus, key] = marks[state];
    if (active.value) Object.assign(active.value, { btnStatus, btnText: t(key) });
  }

  function showProgress(text: string) {
    processStatus.value = text.includes("tcp server close") ? "" : `${text}%`;
    downloadStatus.value = true;
    active.value = started;
    mark(200);
  }

  function report(state: DownloadState, text: string) {
    if (!(state in marks) || (cancelStatus && state !== 406)) return;
    if (state === 200) return showProgress(text);
    mark(state);
    if (state === 405) return;
    active.value = undefined;
    if (state !== 403) downloadStatus.value = false;
  }
  onUnmounted(provideCallback("callJSResult_downloadFile", report));

  /** Says so when a download runs. */
  function refuses(): boolean {
    const runs = active.value?.btnStatus === rowStatus.downloading;
    if (runs) showToast(t("wifi.downloadMsg6"));
    return runs;
  }

  function start(row: Recording) {
    if (refuses()) return;
    started = row;
    cancelStatus = false;
    showProgress("0");
    postAN.ANsendVideo(downloadRequest(row), 4);
  }

  function cancelDownload() {
    if (Date.now() - lastExecTime < throttleDelay) return;
    lastExecTime = Date.now();
    cancelStatus = true;
    downloadStatus.value = false;
    mark(406);
    postAN.ANsendVideo({}, 7);
  }

  /** A new list, with the row of the download in the place of its twin. */
  const adopt = (rows: Recording[]) =>
    rows.map((row) =>
      downloadStatus.value && started && isSameRecording(row, started) ? Object.assign(started, { id: row.id }) : row,
    );

  const buttonText = (row: Recording) =>
    (downloadStatus.value && row === active.value && processStatus.value) || row.btnText || t("wifi.downloadBtn");

  return { downloadStatus, refuses, start, cancelDownload, adopt, buttonText };
}
