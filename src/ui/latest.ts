import { getCurrentScope, onScopeDispose } from "vue";

/**
 * For requests of which only the newest counts: `await newest(request)` gives the reply, or undefined when another
 * request has been made meanwhile or the view that called `latest` has gone.
 */
export function latest() {
  let turn = 0;
  if (getCurrentScope()) onScopeDispose(() => turn++);

  return async function newest<Reply>(request: Promise<Reply>): Promise<Reply | undefined> {
    const own = ++turn;
    try {
      const reply = await request;
      return own === turn ? reply : undefined;
    } catch (failure) {
      if (own === turn) throw failure;
    }
  };
}
