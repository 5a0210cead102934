/*
 * Measures the phone's cache, asks the user, then empties the log buffer, the store and the cache
 * behind a mask and tells both sizes. A refusal ends quietly, while a dialog that fails is told as
 * cancelled and any other failure as failed. The size must be read before the clearing, since the
 * question and the result both show it.
 */
import { phone } from "../../phone/phone.ts";
import { inUnits } from "../../protocol/size.ts";
import { openMask } from "../kit/masked.ts";
import { tell } from "../kit/outcome.ts";
import { PrintLog, storeLog } from "../storage/printLog.ts";
import { t } from "../texts.ts";

/** Asks whether to clear the cache and everything stored, the remembered logins included, and does so. */
export async function startCleanCache(): Promise<void> {
  // Does nothing until the mask is open, so the catch below can call it whatever step failed.
  let closeMask = () => {};
  try {
    const before = await getCacheSize();
    // After a failed dialog the catch yields undefined, which the check below treats like a
    // refusal.
    const confirmed = await askToClear(t("cache.title"), t("cache.ask", { size: before })).catch((failure) => {
      PrintLog.error("startCleanCache", failure);
      tell(t("cache.cancelled"));
    });
    if (!confirmed) return;
    closeMask = openMask({ title: t("cache.clearing"), timedOut: "" });
    await executeClean();
    closeMask();
    showResultToast(before, await getCacheSize());
  } catch (failure) {
    PrintLog.error("startCleanCache", failure);
    closeMask();
    tell(t("cache.failed"));
  }
}

/** No application imports this. */
export function showConfirmDialog(size: string): Promise<boolean> {
  return askToClear(t("cache.confirmTitle"), t("cache.confirm", { size }));
}

const askToClear = (title: string, content: string) =>
  phone.dialogs.modal({ title, content, confirmText: t("cache.clear"), cancelText: t("common.cancel") });

export async function getCacheSize(): Promise<string> {
  const bytes = await phone.device.cacheSize();
  // Whole bytes need no decimals: 1023 gives "1023B", while 1536 goes on to formatSize and gives
  // "1.50KB".
  return bytes < 1024 ? `${bytes}B` : formatSize(bytes);
}

export function formatSize(bytes: number): string {
  const [count, unit] = inUnits(bytes, ["B", "KB", "MB", "GB"]);
  return count.toFixed(2) + unit;
}

export async function executeClean(): Promise<void> {
  storeLog(); // or the lines that wait would outlive the clearing
  await phone.store.clear();
  await phone.device.clearCache();
}

function showResultToast(before: string, after: string) {
  tell(t("cache.cleared", { before, after }));
}
