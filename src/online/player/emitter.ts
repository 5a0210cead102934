/**
 * Keeps listeners by event name and calls them in the order they were added. Adding and removing
 * store a new array, so a dispatch under way finishes the list it began with.
 */
type Listener = (data?: unknown) => void;

export class Emitter<Name extends string> {
  private readonly listeners = new Map<Name, Listener[]>();

  on(event: Name, listener: Listener) {
    this.listeners.set(event, [...(this.listeners.get(event) ?? []), listener]);
  }

  off(event: Name, listener: Listener) {
    this.listeners.set(event, this.listeners.get(event)?.filter((known) => known !== listener) ?? []);
  }

  offAll() {
    this.listeners.clear();
  }

  dispatch(event: Name, data?: unknown) {
    for (const listener of this.listeners.get(event) ?? []) listener(data);
  }
}
