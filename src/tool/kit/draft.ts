/** Knows whether the user has changed what a page lets him edit. */
export function watchDraft(read: () => unknown) {
  const draft = () => JSON.stringify(read());
  /** As it came from the recorder, or was sent last. */
  let kept: string | undefined;

  /** Of a draft that isn't there nothing can get lost. */
  const isKept = () => [undefined, kept].includes(draft());

  /** From now on the draft counts as kept as it is. Gives the function that takes this back. */
  function keep() {
    const before = kept;
    kept = draft();
    return () => {
      kept = before;
    };
  }

  return {
    isKept,
    keep,
    /** Runs what fills the form: that is no change of the user's. */
    fill(run: () => void) {
      const wasKept = isKept();
      run();
      if (wasKept) keep();
    },
  };
}
