import type { InjectionKey } from "vue";

/** Tells whether the page that a component belongs to is on top of the others. */
export const onTopKey: InjectionKey<() => boolean> = Symbol("on top");
