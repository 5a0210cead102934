import { closeToast, showConfirmDialog } from "vant";
import { onMounted, onUnmounted, type Ref } from "vue";
import { postAN } from "../host/postAN.ts";
import { t } from "../texts.ts";

/** Asks before the web view's own history or a reload ends a download. For Back and the back key the host asks. */
export function useLeaveGuard(downloadStatus: Ref<boolean>) {
  function handleBackIntercept() {
    if (!downloadStatus.value) return;
    closeToast();
    history.pushState(null, "", location.href);
    showConfirmDialog({
      title: t("AlarmPicker.template[0]"),
      message: t("wifi.backConfirmMsg"),
      confirmButtonText: t("picker[0]"),
      cancelButtonText: t("picker[1]"),
    }).then(leave, () => {});
  }

  function leave() {
    downloadStatus.value = false;
    postAN.ANsendVideo({}, 5);
    postAN.finishWeb();
  }

  function handleBeforeUnload(event: Event) {
    if (downloadStatus.value) event.preventDefault();
  }

  onMounted(() => {
    window.addEventListener("popstate", handleBackIntercept);
    window.addEventListener("beforeunload", handleBeforeUnload);
  });
  onUnmounted(() => {
    window.removeEventListener("popstate", handleBackIntercept);
    window.removeEventListener("beforeunload", handleBeforeUnload);
  });
}
