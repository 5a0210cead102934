import { onBeforeUnmount, onMounted, ref, shallowRef } from "vue";
import type { MediaFileInfo } from "../../protocol/platform/gen/platform_pb.ts";
import { codes, encodeVideoSend } from "../../protocol/platform/messages.ts";
import { useTimers } from "../../ui/useTimers.ts";
import { useOnlineCarStore } from "../host/carStore.ts";
import { closeToast, LONGEST_WAIT, showProgress, toast } from "../kit/toasts.ts";
import { mediaApi } from "../platform/mediaApi.ts";
import { socket, useSocketReply } from "../platform/socket.ts";
import { errorText, t } from "../texts/catalogue.ts";
import { searchFtpPictures } from "./pictureService.ts";
import { answers, type MediaRow, rowOf } from "./rows.ts";
import type { Search } from "./search.ts";

const START_DELAY = 100;

/** The searches that recorders still have to answer, in their order. A reply doesn't name its own. */
const open = new Set<{ deviceId: string; sentAt: number }>();
socket.on(codes.mediaFilesReply, ({ deviceId }) => {
  const answered = [...open].find((search) => !deviceId || search.deviceId === deviceId);
  if (answered) open.delete(answered);
});
// No reply comes to what was sent before the connection was opened.
socket.on(codes.logInReply, () => {
  for (const search of open) if (search.sentAt < socket.openedAt) open.delete(search);
});

function searchRecorder(request: Extract<Search, { playType: "video" }>["obj"]) {
  const search = { deviceId: request.deviceId, sentAt: performance.now() };
  open.add(search);
  setTimeout(() => open.delete(search), LONGEST_WAIT);
  socket.send(encodeVideoSend(request));
  return search;
}

/** Runs the last search, and holds what it finds. `onRows` is told of every part of it. */
export function useMediaList(onRows: () => void) {
  const search = useOnlineCarStore().historySearchData as Search;
  const { later, cancelAll } = useTimers();
  const rows = shallowRef<MediaRow[]>([]);
  /** A reply has come, or the time is up. */
  const hasEnded = ref(false);
  let isShown = true;
  let asked: ReturnType<typeof searchRecorder> | undefined;
  /** The recorder's files that are listed. */
  const known = new Set<string>();

  /** A recorder may send its list in several parts. */
  function add(found: MediaRow[] = [], hasFailed = false) {
    if (!isShown) return;
    rows.value = [...rows.value, ...found].sort((a, b) => a.logicalChannel - b.logicalChannel);
    hasEnded.value = true;
    cancelAll();
    closeToast();
    if (hasFailed) toast(t("videoPlay.toast[1]"));
    onRows();
  }

  /** A reply carries no id, so one to an earlier search may come now, for another vehicle or with other files. */
  function addFromRecorder(deviceId = "", files: MediaFileInfo[] = []) {
    if (!asked || search.playType !== "video" || (deviceId && deviceId !== search.obj.deviceId)) return;
    // Nothing was found by an earlier search.
    if (files.length === 0 && open.has(asked)) return;
    const { obj } = search;
    const fresh = files.filter((file) => answers(obj, file) && !known.has(JSON.stringify(file)));
    if (files.length > 0 && fresh.length === 0) return;
    for (const file of fresh) known.add(JSON.stringify(file));
    add(fresh.map(rowOf));
  }

  async function fetchList() {
    showProgress(t("videoPlay.toast[0]"));
    later(LONGEST_WAIT, () => {
      hasEnded.value = true;
      toast(t("videoPlay.toast[1]"));
    });
    if (search.playType === "video") {
      asked = searchRecorder(search.obj);
    } else if (search.playType === "image") {
      const { mediaFileLists, hasFailed } = (await mediaApi.searchDeviceMediaFileList(search.obj)) ?? {};
      add(mediaFileLists?.map(rowOf), hasFailed);
    } else if (search.playType === "ftpVideo") {
      const { filterChn } = search.obj;
      const { mediaFileLists, hasFailed } = (await mediaApi.searchStoreServerMediaFiles(search.obj)) ?? {};
      add(mediaFileLists?.filter((file) => !filterChn || file.logicalChannel === filterChn).map(rowOf), hasFailed);
    } else if (search.playType === "ftpImage") {
      const { rows: found, errorCode = 0, hasFailed } = await searchFtpPictures(search.obj, () => isShown);
      add(found, hasFailed);
      const message = errorText(errorCode);
      if (message && isShown) toast(message);
    }
  }

  useSocketReply(codes.mediaFilesReply, ({ deviceId, mediaFileLists }) => addFromRecorder(deviceId, mediaFileLists));
  useSocketReply(codes.logInReply, () => {
    const isLost = asked && !open.has(asked);
    if (isLost && search.playType === "video" && !hasEnded.value) asked = searchRecorder(search.obj);
  });
  onMounted(() => later(START_DELAY, fetchList));
  onBeforeUnmount(() => {
    isShown = false;
    closeToast();
  });
  return { rows, hasEnded };
}
