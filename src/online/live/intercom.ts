import { atMost } from "../../ui/atMost.ts";
import { isInApp, postToApp } from "../host/bridge.ts";
import { toast } from "../kit/toasts.ts";
import { closePlayer, MODE, type PlayerHandle, playFormat } from "../player/streamPlayer.ts";
import { type OnlineText, t } from "../texts/catalogue.ts";
import { isForCollector, probeCollector } from "./collector.ts";
import { nativeIntercom } from "./nativeIntercom.ts";
import type { Visit } from "./visit.ts";

/** Who sends the voice: the phone's plug-in, a desktop program, or this page. */
type Mode = "native" | "local" | "browser";
type Failure =
  | "voip-error"
  | "voip-empty"
  | `native-${"superseded" | "timeout" | "error"}`
  | "no-collector"
  | "play-error"
  | "no-mic";

type Addresses = { pushUrl?: string; playUrl?: string };

interface Session {
  channel: number;
  mode?: Mode;
  player?: PlayerHandle;
  socket?: WebSocket;
  /** Ends the wait for the connection. */
  report(isOn: boolean): void;
  isOn?: boolean;
}

const START_TIME = 10_000;
const STOP_TIME = 3000;
const RUNNING = ["running", "play", "play_audio"];
const STOPPED = "stopped";
const MESSAGES: Partial<Record<Failure, OnlineText>> = {
  "no-collector": "realVideo.intercomNoCollector",
  "no-mic": "realVideo.intercomNoMic",
  "native-timeout": "realVideo.intercomNativeError",
  "native-error": "realVideo.intercomNativeError",
};

/** The voice call with a vehicle, on one channel at a time. `onLost` hears when one that stood has lost its connection. */
export function createIntercom(visit: Visit, onLost: () => void) {
  const { deviceId } = visit;
  let session: Session | undefined;

  /** True once the call stands. One that fails, or is stopped meanwhile, leaves nothing open. */
  async function start(channel: number): Promise<boolean> {
    const own: Session = { channel, report() {} };
    const reported = new Promise<boolean>((resolve) => {
      own.report = resolve;
    });
    session = own;
    const asked = visit.startVoip(channel);
    await Promise.race([asked, reported]);
    if (session !== own) {
      // What a late reply has opened is a later call's, if that is on the same channel.
      asked.then(() => {
        if (session?.channel !== channel) visit.stopVoip(channel);
      });
      return false;
    }
    const reply = await asked;

    const failure = reply ? await connect(own, reply).catch(() => "play-error" as const) : "voip-error";
    const tell = (reason: Failure) => {
      const message = MESSAGES[reason];
      if (message && session === own) toast(t(message));
      own.report(false);
    };
    if (failure) tell(failure);
    const timer = setTimeout(tell, START_TIME, own.mode === "native" ? "native-timeout" : "play-error");
    own.isOn = await reported;
    clearTimeout(timer);
    if (!own.isOn && session === own) await stop(channel);
    return session === own;
  }

  function lose(own: Session) {
    own.report(false);
    if (own.isOn && session === own) onLost();
  }

  async function connect(own: Session, { pushUrl, playUrl }: Addresses): Promise<Failure | undefined> {
    if (!pushUrl || !playUrl) return "voip-empty";
    const { channel } = own;
    const play = (mode: number, url: string) => {
      // A stream may be there before its connection, so only a failure counts here.
      const onState = (state: number) => state === 0 && own.report(false);
      own.player = playFormat(mode).videoPlay("intercom-tree", url, onState, visit.playerOptions(channel));
      own.player?.endpoint.on("WEBRTC_ON_CONNECTION_STATE_CHANGE", (state) => {
        if (state === "connected") own.report(true);
        else if (state === "failed" || state === "closed") lose(own);
      });
    };

    if (isInApp()) {
      own.mode = "native";
      nativeIntercom.onStatus = (state) => {
        if (RUNNING.includes(state)) own.report(true);
        else if (state === STOPPED) lose(own);
      };
      const post = () => postToApp(70015, { pushUrl, playUrl, deviceId, channel });
      const { ok, reason } = await nativeIntercom.request(post, START_TIME);
      if (!ok) return reason === "native" ? "native-error" : `native-${reason}`;
    } else if (isForCollector(pushUrl)) {
      own.mode = "local";
      own.socket = await probeCollector(pushUrl);
      if (!own.socket) return "no-collector";
      own.socket.onclose = () => lose(own);
      if (session === own) play(MODE.listen, playUrl);
      else own.socket.close();
    } else {
      own.mode = "browser";
      if (!navigator.mediaDevices?.getUserMedia) return "no-mic";
      play(MODE.push, pushUrl);
    }
    return undefined;
  }

  /** Ends this side of the call at once; the promise waits for the plug-in. */
  function hangUp() {
    if (!session) return undefined;
    const { channel, mode, player, socket, report } = session;
    session = undefined;
    report(false);
    closePlayer(player);
    socket?.close();
    if (mode !== "native") return undefined;
    nativeIntercom.onStatus = undefined;
    return nativeIntercom.request(() => postToApp(70016, { deviceId, channel }), STOP_TIME);
  }

  async function stop(channel: number) {
    if (session?.channel !== channel) return;
    await hangUp();
    await atMost(STOP_TIME, visit.stopVoip(channel).arrived);
  }

  return { start, stop, hangUp, channel: () => session?.channel };
}
