// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { dialogs, notices } from "./dialogs.ts";
import { layers } from "./layers.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * For the toast and the loading mask in turn: the title while it is shown, else false.
 */
const shown = () => [notices.toast.shown && notices.toast.title, notices.loading.shown && notices.loading.title];

test("the toast and the loading mask don't close each other", () => {
  dialogs.showLoading({ title: "Connecting" });
  dialogs.toast({ title: "No answer", duration: 1000 });
  // The first toast has 100 ms left here. The second restarts the timer, so at 1800 ms it still
  // stands, and it ends at 1900 ms.
  vi.advanceTimersByTime(900);
  dialogs.toast({ title: "Still none", duration: 1000 });
  vi.advanceTimersByTime(900);
  expect(shown()).toEqual(["Still none", "Connecting"]);
  vi.advanceTimersByTime(100);
  expect(shown()).toEqual([false, "Connecting"]);
  dialogs.toast({ title: "Done" });
  dialogs.hideLoading();
  expect(shown()).toEqual(["Done", false]);
});

test("a toast that comes while another application is in front waits for the user", () => {
  const hidden = vi.spyOn(document, "hidden", "get").mockReturnValue(true);
  dialogs.toast({ title: "Wrong password", duration: 1000 });
  // The timer runs out unseen after 1000 ms and, instead of closing the toast, waits for the
  // return. Then the full 1000 ms start anew.
  vi.advanceTimersByTime(60_000);
  hidden.mockReturnValue(false);
  document.dispatchEvent(new Event("visibilitychange"));
  vi.advanceTimersByTime(900);
  expect(shown()[0]).toBe("Wrong password");
  vi.advanceTimersByTime(100);
  expect(shown()[0]).toBe(false);
});

test("of two questions each gets its own answer, once", async () => {
  const first = dialogs.modal({ content: "First" });
  const second = dialogs.actionSheet(["a", "b"]);
  const [modal, sheet] = layers;
  sheet?.answer(1);
  // This layer has already left the list. If it were answered again without a check, indexOf would
  // give -1 and splice would take away the modal.
  sheet?.answer(-1);
  modal?.answer(true);
  expect([await first, await second]).toEqual([true, 1]);
  expect(layers).toEqual([]);
});

test("a question that is taken back counts as cancelled", async () => {
  const question = new AbortController();
  const answer = dialogs.modal({ content: "Wait?", signal: question.signal });
  // The abort answers with the modal's dismissed value, false, and removes the layer.
  question.abort();
  expect([await answer, layers]).toEqual([false, []]);
});
