import { phone } from "../../phone/phone.ts";

/** While something lies open over the page, the phone's back key closes it and the page stays. Call it in a set-up. */
export function closeOnBack(isOpen: () => boolean, close: () => void): void {
  phone.pages.onPage({
    backPress() {
      const open = isOpen();
      if (open) close();
      return open;
    },
  });
}
