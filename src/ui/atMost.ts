/** Waits until `work` has ended, well or badly, but no longer than `ms`. */
export function atMost(ms: number, work: unknown): Promise<void> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, ms);
    const end = () => {
      clearTimeout(timer);
      resolve();
    };
    Promise.resolve(work).then(end, end);
  });
}
