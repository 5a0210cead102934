import type { Http } from "./http.ts";

/** How long a lost connection may take to come back, and the pause before each try, in ms. */
const LONGEST_LOSS = 5000;
const PAUSE = 1000;

/** For what only reads: what the network has failed to send is sent again. */
export const untilSent = <Network extends Pick<Http, "request">>(network: Network): Network => ({
  ...network,
  request(options) {
    const start = performance.now();
    let latest = network.request(options);
    let isAborted = false;

    const send = (): ReturnType<Http["request"]>["done"] =>
      latest.done.catch(async (failure) => {
        if (isAborted || performance.now() - start > LONGEST_LOSS) throw failure;
        await new Promise((resolve) => setTimeout(resolve, PAUSE));
        if (!isAborted) latest = network.request(options);
        return send();
      });

    return {
      done: send(),
      abort() {
        isAborted = true;
        latest.abort();
      },
    };
  },
});
