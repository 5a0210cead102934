import type { Windows } from "../phone.ts";

/** Each window holds a lock of its name, which the browser ends with it. */
const own = `window ${Math.random()}`;
navigator.locks?.request(own, () => new Promise(() => {}));

export const windows: Windows = {
  own,
  async isOpen(name) {
    const { held = [] } = (await navigator.locks?.query()) ?? {};
    return held.some((lock) => lock.name === name);
  },
};
