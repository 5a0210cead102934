import { closeToast, showLoadingToast } from "vant";
import { onUnmounted, type Ref, ref } from "vue";
import { provideCallback } from "../host/answers.ts";
import { postAN } from "../host/postAN.ts";
import { openLoading } from "../kit/loading.ts";
import type { DeviceTalk } from "../kit/useDevicePage.ts";
import { t } from "../texts.ts";

export interface Status {
  text: string;
  ok: boolean;
}

const IMPORT_TIME = 20_000;
const EXPORT_TIME = 15_000;
const FOLDER = "/Documents/MDVR/file/";

/** Has the shell import or export the recorder's parameter file, and writes how that ended into the status. */
export function useParameterFile(page: DeviceTalk, status: Ref<Status | undefined>) {
  const exported = ref("");
  /** Parts of an export have come, but not its end. */
  const isPartial = ref(false);
  let last: "import" | "export" | undefined;
  let stopWatch = () => {};

  function end(ok: boolean, text: string) {
    stopWatch();
    // Share would hand out the file of an earlier export.
    if (isPartial.value) exported.value = "";
    isPartial.value = false;
    status.value = { ok, text };
    closeToast();
  }

  const fail = () => end(false, t(last === "import" ? "wifi.importFail" : "wifi.fail"));

  /** Of a transfer that breaks off the page hears nothing. */
  function watchFor(ms: number) {
    stopWatch();
    stopWatch = page.later(ms, fail);
  }

  function takePart(text: string) {
    exported.value = text;
    if (last === "import") return;
    isPartial.value = true;
    watchFor(EXPORT_TIME);
    closeToast();
  }

  function report(code: number, text = "") {
    if (code === 200) return takePart(text);
    if (code === 201) {
      isPartial.value = false;
      if (last !== "import") end(true, t("wifi.downloadMsg1") + FOLDER);
      return;
    }
    if (![202, 205, 401].includes(code)) return fail();
    if (last === "export") return;
    if (code === 401) end(false, t("wifi.downloadMsg5"));
    else if (code === 202 || text === "成功") end(true, t("wifi.downloadMsg2"));
    else end(false, t("wifi.importFail"));
  }

  closeToast();
  onUnmounted(provideCallback("callJSResult_importAndExport", report));

  return {
    exported,
    isPartial,
    importFile() {
      last = "import";
      showLoadingToast({ message: t("wifi.importing"), duration: IMPORT_TIME, forbidClick: true });
      watchFor(IMPORT_TIME);
      postAN.ANsendExOrIm({}, 0);
    },
    exportFile() {
      last = "export";
      openLoading("open", EXPORT_TIME / 1000);
      watchFor(EXPORT_TIME);
      postAN.ANsendExOrIm({}, 1);
    },
    share: () => postAN.ANsendExOrIm({}, 2),
  };
}
