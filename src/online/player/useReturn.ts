import { onUnmounted } from "vue";
import { useTimers } from "../../ui/useTimers.ts";

/** In ms. */
const AFTER_RETURN = 200;

/** Web views stop what plays while another application is in front. `goOn` is called when the user is back. */
export function useReturn(goOn: () => void) {
  const { later } = useTimers();
  const listen = () => document.hidden || later(AFTER_RETURN, goOn);
  document.addEventListener("visibilitychange", listen);
  onUnmounted(() => document.removeEventListener("visibilitychange", listen));
}
