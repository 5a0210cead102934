import { type Component, shallowReactive } from "vue";

export interface Layer {
  id: number;
  component: Component;
  props: object;
  answer(result: unknown): void;
  /** What the back key answers. */
  dismissed: unknown;
}

/** What lies over the pages and waits for an answer, the topmost last. */
export const layers: Layer[] = shallowReactive([]);
let count = 0;

/** Shows a component over the pages until it emits `answer`, or until `signal` dismisses it. */
export function ask<Result>(
  component: Component,
  props: object,
  dismissed: Result,
  signal?: AbortSignal,
): Promise<Result> {
  return new Promise((resolve) => {
    const layer: Layer = {
      id: count++,
      component,
      props,
      dismissed,
      answer(result) {
        if (!layers.includes(layer)) return;
        layers.splice(layers.indexOf(layer), 1);
        resolve(result as Result);
      },
    };
    layers.push(layer);
    signal?.addEventListener("abort", () => layer.answer(dismissed));
  });
}
