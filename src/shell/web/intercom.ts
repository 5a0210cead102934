import type { Call, OnlineMessage } from "../../protocol/host.ts";
import { useTcpStore } from "../link/tcpStore.ts";
import { PrintLog } from "../storage/printLog.ts";
import { type Camera, chosenDevice, keepCall, stopCall } from "./liveStops.ts";

/** The last voice call. It outlives the page. Of one that the page has closed the platform may not have heard. */
let lastCall: (Camera & { isOpen: boolean }) | undefined;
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
      lastCall = { deviceId, channel, isOpen: true };
      keepCall(lastCall);
      bridge.openIntercom({ pushUrl, playUrl, ch: channel }, reportOfNewWish());
    },
    close({ channel }: { channel: number }) {
      if (lastCall) lastCall.isOpen = false;
      bridge.closeIntercom({ ch: channel }, reportOfNewWish());
    },
    /** Ends a call that the page has left open, or has asked for on one of its live channels. */
    end(live: { channel: number }[]) {
      for (const { channel } of live) stopCall({ deviceId: chosenDevice(), channel }, false);
      if (!lastCall) return;
      const { deviceId, channel, isOpen } = lastCall;
      lastCall = undefined;
      stopCall({ deviceId, channel }, true);
      if (!isOpen) return;
      PrintLog.log("closeIntercom", channel);
      bridge.closeIntercom({ ch: channel }, () => {});
    },
  };
}
