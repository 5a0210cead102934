import type { Call, OnlineMessage } from "../../protocol/host.ts";
import { useTcpStore } from "../link/tcpStore.ts";
import { useCarStore } from "../platform/carStore.ts";
import { stopVoip } from "../platform/services.ts";
import { PrintLog } from "../storage/printLog.ts";

/** The open voice call. It outlives the page. */
let openCall: { deviceId: string; channel: number } | undefined;
/** Counts what the plug-in is asked for. Its reports name no call: only those to the latest wish pass. */
let wishes = 0;

type OpenIntercom = Extract<OnlineMessage, { code: 70015 }>["body"];

const chosenDevice = () => useCarStore().deviceData.deviceId ?? "";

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
      bridge.openIntercom({ pushUrl, playUrl, ch: channel }, reportOfNewWish());
    },
    close({ channel }: { channel: number }) {
      openCall = undefined;
      bridge.closeIntercom({ ch: channel }, reportOfNewWish());
    },
    /** Ends a call that the page has left open. */
    end() {
      if (!openCall) return;
      const { deviceId, channel } = openCall;
      openCall = undefined;
      PrintLog.log("closeIntercom", channel);
      bridge.closeIntercom({ ch: channel }, () => {});
      stopVoip({ deviceId, channel }).catch((failure) => PrintLog.warn("兜底关闭对讲异常", failure));
    },
  };
}
