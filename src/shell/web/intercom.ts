import { useTcpStore } from "../link/tcpStore.ts";
import { useCarStore } from "../platform/carStore.ts";
import { stopVoip } from "../platform/services.ts";
import { PrintLog } from "../storage/printLog.ts";
import type { Call } from "./useWebHost.ts";

/** The channel of the open voice call, -1 without one. It outlives the page, as the call does. */
let openChannel = -1;

/** Voice calls with the driver. */
export function intercom(call: Call) {
  const { bridge } = useTcpStore();
  const report = (result?: object) => call("callJSResult_intercom", result ?? {});

  return {
    open({ pushUrl, playUrl, channel }: { pushUrl: string; playUrl: string; channel: number }) {
      openChannel = channel;
      bridge.openIntercom({ pushUrl, playUrl, ch: channel }, report);
    },
    close({ channel }: { channel: number }) {
      openChannel = -1;
      bridge.closeIntercom({ ch: channel }, report);
    },
    /** Ends a call that the page has left open. */
    end() {
      if (openChannel < 0) return;
      const channel = openChannel;
      openChannel = -1;
      PrintLog.log("closeIntercom", channel);
      bridge.closeIntercom({ ch: channel }, () => {});
      const deviceId = useCarStore().deviceData.deviceId ?? "";
      stopVoip({ deviceId, channel }).catch((failure) => PrintLog.warn("兜底关闭对讲异常", failure));
    },
  };
}
