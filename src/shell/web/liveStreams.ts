import type { Packet } from "../../phone/phone.ts";
import type { Call, VideoEvents } from "../../protocol/host.ts";
import { useTcpStore } from "../link/tcpStore.ts";
import { tellVideoInUse } from "./videoInUse.ts";

/** A channel's stream arrives at this port plus the channel. */
const realPlayPort = 7000;

/** The cameras' live pictures, which go to the hosted page packet by packet. */
export function liveStreams(call: Call) {
  const { bridge, known } = useTcpStore();
  let closings = 0;

  return {
    playVideo({ ch, streamType }: VideoEvents[2]["playArr"][number]) {
      const channel = Number(ch);
      const before = closings;
      bridge.getAddress(({ address: ip }) => {
        if (closings !== before) return;
        const server = { ip, port: realPlayPort + channel, channel, ...(streamType !== undefined && { streamType }) };
        const take = (packet: Packet) => {
          const { code, msg, streamType: payloadType = 0, dataType = -1, cameAt } = packet;
          if (code !== 200) return tellVideoInUse(packet);
          call(`callJSResult_realVideoStream_${channel}`, 200, msg, payloadType, channel, Number(dataType), cameAt);
        };
        // The pictures come back with the link, and may be another vehicle's.
        bridge.serverCreate(server, (packet) => known.reach(() => take(packet)));
      });
    },
    close() {
      closings++;
      bridge.serverClose();
    },
  };
}
