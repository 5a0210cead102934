import { showConfirmDialog } from "vant";
import { list } from "../texts.ts";

/** Asks before something that is hard to take back; true on Confirm. */
export function confirmed(message: string): Promise<boolean> {
  const [confirmButtonText, cancelButtonText] = list("AlarmPicker.template");
  return showConfirmDialog({ message, confirmButtonText, cancelButtonText }).then(
    () => true,
    () => false,
  );
}
