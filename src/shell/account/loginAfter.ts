import { phone } from "../../phone/phone.ts";
import { useOnTop } from "../../ui/useTask.ts";
import { tellOutcome } from "../kit/outcome.ts";

/** Tells what became of a change of the account. After a success the login page follows, once the user has read so. */
export function useLoginAfter() {
  const isOnTop = useOnTop();
  return async function loginAfter(reply: Parameters<typeof tellOutcome>[0], done: string) {
    if (!tellOutcome(reply, done)) return;
    await new Promise((read) => setTimeout(read, 2000));
    if (isOnTop()) phone.pages.reLaunch("/pages/login/index");
  };
}
