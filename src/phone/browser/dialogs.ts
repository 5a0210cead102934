import { reactive } from "vue";
import type { Dialogs } from "../phone.ts";
import ChoiceSheet from "./ChoiceSheet.vue";
import { ask } from "./layers.ts";
import ModalDialog from "./ModalDialog.vue";

/** How long a toast stays that says no time of its own, in ms. */
export const toastTime = 2000;

/** What the phone tells without asking. The toast and the loading mask come and go apart. */
export const notices = reactive({
  toast: { shown: false, title: "", icon: "none", mask: false },
  loading: { shown: false, title: "", mask: false },
});
let toastTimer: ReturnType<typeof setTimeout>;

/** What was told while nobody could see it is still there on the user's return. */
function endToastAfter(duration: number) {
  clearTimeout(toastTimer);
  toastTimer = setTimeout(() => {
    if (document.hidden) document.addEventListener("visibilitychange", () => endToastAfter(duration), { once: true });
    else notices.toast.shown = false;
  }, duration);
}

export const dialogs: Dialogs = {
  toast({ title, icon = "none", duration = toastTime, mask = false }) {
    notices.toast = { shown: true, title, icon, mask };
    endToastAfter(duration);
  },
  showLoading({ title = "", mask = false } = {}) {
    notices.loading = { shown: true, title, mask };
  },
  hideLoading() {
    notices.loading.shown = false;
  },
  modal: ({ signal, ...options }) => ask(ModalDialog, options, false, signal),
  actionSheet: (itemList) => ask(ChoiceSheet, { itemList }, -1),
};
