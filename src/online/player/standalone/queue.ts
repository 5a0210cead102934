// No application imports this.

/** A queue that drops its oldest element when it is full. Without a size it has no bound. */
export class Queue<Element> {
  private readonly limit: number;
  private readonly list: Element[] = [];

  constructor(size = Number.POSITIVE_INFINITY) {
    this.limit = size;
  }

  push(element: Element | null | undefined): boolean {
    if (element === null || element === undefined) return false;
    if (this.list.length >= this.limit) this.list.pop();
    this.list.unshift(element);
    return true;
  }

  /** The oldest. */
  pop() {
    return this.list.pop();
  }

  size() {
    return this.list.length;
  }

  /** Newest first. */
  quere() {
    return this.list;
  }
}
