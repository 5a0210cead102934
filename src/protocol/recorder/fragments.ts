import { concat } from "../bytes.ts";
import type { FrameMessage } from "./frame.ts";

/** Far above any list of recordings or parameter file, in bytes. */
const LONGEST = 0x400000;

/** The pieces of one answer of the recorder, in their order. */
export class Fragments {
  private readonly pieces: Uint8Array[] = [];
  private length = 0;
  private total?: number;
  /** The number of the first piece: recorders count from 0 or from 1. */
  first = 1;

  /** After "broken" the answer can't become whole: a piece is missing, or it has no end. */
  add({ messageBody, fragmentNumber, totalFragments }: FrameMessage): "taken" | "repeated" | "broken" {
    if (this.pieces.length === 0) {
      this.total = totalFragments;
      this.first = fragmentNumber === 0 ? 0 : 1;
    }
    const next = this.first + this.pieces.length;
    const number = fragmentNumber ?? next;
    if (number < this.first || number > next || totalFragments !== this.total) return "broken";
    if (number < next) return "repeated";
    this.length += messageBody.length;
    if (this.length > LONGEST || number > 0xffff) return "broken";
    this.pieces.push(messageBody);
    return "taken";
  }

  /** Pieces without the fragment flag don't say whether more will come. */
  get awaitsMore(): boolean {
    return this.pieces.length < (this.total ?? 1);
  }

  join(): Uint8Array {
    return concat(this.pieces);
  }
}

/** Joins the fragments of one kind of answer. One with a hole is lost: what stands behind it would be misread. */
export class FragmentJoiner {
  private fragments?: Fragments;

  /** The answer's body, once it is whole. */
  add(message: FrameMessage): Uint8Array | undefined {
    // A report may come between the fragments.
    if (!message.isFragmented) return message.messageBody;
    const { fragmentNumber } = message;
    if (fragmentNumber === 0 || (fragmentNumber === 1 && this.fragments?.first !== 0)) this.fragments = new Fragments();
    if (this.fragments?.add(message) === "broken") this.reset();
    if (!this.fragments || this.fragments.awaitsMore) return undefined;
    const body = this.fragments.join();
    this.reset();
    return body;
  }

  /** Forgets an answer that has begun, which the fragments of the next one must not complete. */
  reset() {
    this.fragments = undefined;
  }
}
