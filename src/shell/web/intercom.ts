import type { Call, OnlineMessage } from "../../protocol/host.ts";
import { useTcpStore } from "../link/tcpStore.ts";
import { PrintLog } from "../storage/printLog.ts";
import { type Camera, chosenDevice, keepCall, stopCall } from "./liveStops.ts";

/** The open voice call. It outlives the page. */
let openCall: Camera | undefined;
/** Counts what the plug-in is asked for. Its reports name no call: only those to the latest wish pass. */
let wishes = 0;

type OpenIntercom = Extract<OnlineMessage, { code: 70015 }>["body"];

/** Voice calls with the driver. */
export function intercom(call: Call) {
  const { bridge } = useTcpStore();

  function reportOfNewWish() {
    const own = ++wishes;
    return (result?: object) => {
      if (own === wishes) call("callJSResult_intercom", result ?? {});
    };
  }

  return {
    open({ pushUrl, playUrl, channel, deviceId = chosenDevice() }: OpenIntercom) {
      openCall = { deviceId, channel };
      keepCall(openCall);
      bridge.openIntercom({ pushUrl, playUrl, ch: channel }, reportOfNewWish());
    },
    close({ channel }: { channel: number }) {
      openCall = undefined;
      bridge.closeIntercom({ ch: channel }, reportOfNewWish());
    },
    /**
     * Ends a call that the page has left open. The platform may have one that nobody here knows of: its answer was late or
     * lost, or the end of the call was. That is on one of the live channels.
     */
    end(live: { channel: number }[]) {
      const deviceId = chosenDevice();
      const others = live.filter(({ channel }) => channel !== openCall?.channel);
      for (const { channel } of others) stopCall({ deviceId, channel });
      if (!openCall) return;
      const { channel } = openCall;
      stopCall(openCall);
      openCall = undefined;
      PrintLog.log("closeIntercom", channel);
      bridge.closeIntercom({ ch: channel }, () => {});
    },
  };
}
