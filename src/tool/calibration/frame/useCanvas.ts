import { computed, shallowRef, watchPostEffect } from "vue";
import { getLayoutWH } from "../../picture/turn.ts";
import type { Size } from "../kit/points.ts";
import { calculateScaledDimensions } from "../kit/space.ts";
import { paint, type Shape } from "./shapes.ts";

/** The drawing canvas over a picture. It shows `draw`, and follows all that this reads. */
export function useCanvas(draw: () => Shape[], space: Size, onNewSize: () => void) {
  const canvas = shallowRef<HTMLCanvasElement>();
  /** In whole layout pixels, as before any turn of the page. */
  const size = shallowRef<Size>({ width: 0, height: 0 });
  const scaleObj = computed(() =>
    calculateScaledDimensions(size.value.width, size.value.height, space.width, space.height),
  );

  function measureCanvasSize(): Size | undefined {
    const box = getLayoutWH(canvas.value);
    const [width, height] = [Math.round(box.width), Math.round(box.height)];
    return width && height ? { width, height } : undefined;
  }

  const isCanvasSizeChanged = (measured = measureCanvasSize()) =>
    measured !== undefined && (measured.width !== size.value.width || measured.height !== size.value.height);

  /** False while the layout gives the canvas no size. */
  function syncCanvasSize() {
    const measured = measureCanvasSize();
    if (!measured) return false;
    if (isCanvasSizeChanged(measured)) {
      size.value = measured;
      onNewSize();
    }
    return true;
  }

  watchPostEffect(() => {
    const context = canvas.value?.getContext("2d");
    if (!context || size.value.width === 0) return;
    const width = Math.round(size.value.width * devicePixelRatio);
    const height = Math.round(size.value.height * devicePixelRatio);
    if (context.canvas.width !== width || context.canvas.height !== height) {
      Object.assign(context.canvas, { width, height });
    }
    const shapes = draw();
    const show = () => paint(context, shapes, devicePixelRatio);
    // A phone may take what a canvas holds while the application is hidden.
    context.canvas.oncontextrestored = show;
    show();
  });

  return { canvas, size, scaleObj, syncCanvasSize, isCanvasSizeChanged };
}
