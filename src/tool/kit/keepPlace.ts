import { onBeforeUnmount, onUpdated } from "vue";
import { router } from "../router.ts";

/** A page that the user returns to stands where he left it, once it has been read. Gives its scrolling elements. */
export function keepPlace(scrollers: () => Element[]) {
  /** The router keeps this for each opened page while others lie over it. */
  const entry: { top?: number } = router.options.history.state;
  const place = () => Math.max(...scrollers().map(({ scrollTop }) => scrollTop));

  let { top: wanted = 0 } = entry;
  /** As near as the content let it come so far. */
  let reached = 0;
  onUpdated(() => {
    if (!wanted) return;
    if (place() !== reached) {
      wanted = 0; // the user has scrolled himself
      return;
    }
    for (const scroller of scrollers()) scroller.scrollTop = wanted;
    reached = place();
  });
  onBeforeUnmount(() => {
    entry.top = place();
  });
}
