import { vi } from "vitest";

/** Lets answered promises and the drawing that follows them run, and the fake clock for the given ms. */
export const settled = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

/** Holds back the next reply of a mocked service until the returned function gives it. */
export function heldReply(service: (...request: never[]) => Promise<unknown>) {
  let give = (_reply: object) => {};
  vi.mocked(service).mockReturnValueOnce(
    new Promise((resolve) => {
      give = resolve;
    }),
  );
  return (reply: object) => {
    give(reply);
    return settled();
  };
}

/** The replies of a mocked service to its next calls; the last one stays. An error is a failed call. */
export function replies(service: (...request: never[]) => Promise<unknown>, ...given: object[]) {
  vi.mocked(service).mockImplementation(async () => {
    const reply = given.length > 1 ? given.shift() : given[0];
    if (reply instanceof Error) throw reply;
    return reply;
  });
}
