/** Waits for `work`, but no longer than `ms`. Gives its result, or undefined when it has failed or takes longer. */
export function atMost<Result>(ms: number, work: Result | Promise<Result>): Promise<Result | undefined> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, ms);
    const end = (result?: Result) => {
      clearTimeout(timer);
      resolve(result);
    };
    Promise.resolve(work).then(end, () => end());
  });
}
