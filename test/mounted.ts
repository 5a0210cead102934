/*
 * Mounts one component in an app of its own, with its store and its place on top of other pages
 * under the test's control. The returned helpers look only inside its root element, and those that
 * act wait for Vue to draw before they resolve.
 */
import { createPinia, getActivePinia, setActivePinia } from "pinia";
import { onTestFinished } from "vitest";
import { type Component, createApp, h, nextTick, reactive } from "vue";
import { onTopKey } from "../src/phone/onTop.ts";

/** Mounts a component in the document until the test ends or unmounts it. Changes of the given properties reach it. */
export function mounted<Props extends object>(component: Component, props: Props = {} as Props) {
  // A store that the test has already used stays the same one for the component.
  const pinia = getActivePinia() ?? createPinia();
  setActivePinia(pinia);
  const given = reactive(props) as Props;
  const root = document.body.appendChild(document.createElement("div"));
  // Spreading reads each property during the render, so changing or adding one renders the
  // component again.
  const app = createApp({ render: () => h(component, { ...given }) }).use(pinia);
  let isCovered = false;
  // A plain variable, not a reactive one: the component notices `cover` the next time it calls
  // this function.
  app.provide(onTopKey, () => !isCovered);
  app.mount(root);
  function unmount() {
    // A test may unmount early and the cleanup then runs again; the check keeps the app from being
    // unmounted twice.
    if (root.isConnected) app.unmount();
    root.remove();
  }
  onTestFinished(unmount);

  const find = (selector: string) => {
    const element = root.querySelector<HTMLElement>(selector);
    if (!element) throw new Error(`Nothing is ${selector}`);
    return element;
  };
  return {
    root,
    props: given,
    unmount,
    /** Another page opens over it. */
    cover() {
      isCovered = true;
    },
    find,
    texts: (selector: string) => [...root.querySelectorAll(selector)].map((element) => element.textContent?.trim()),
    async tap(selector: string) {
      find(selector).click();
      await nextTick();
    },
    async type(selector: string, text: string) {
      // The value has to be in place before the event, as input handlers read it from the element.
      (find(selector) as HTMLInputElement).value = text;
      find(selector).dispatchEvent(new Event("input"));
      await nextTick();
    },
  };
}
