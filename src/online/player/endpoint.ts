/*
 * Runs one WebRTC connection that sends captured sound and picture, or only receives. The
 * constructor makes the peer connection and, if wanted, its data channel; then `start` captures
 * and adds the tracks, or `receive` adds receiving transceivers, and both end in `exchange`, which
 * posts the offer. Remote tracks, state changes and channel messages reach the caller as events of
 * the `Emitter` base. `close` unsets `pc` and `options`, and work that resumes after a wait checks
 * these to learn that the endpoint has ended.
 */
import { postOffer } from "../../ui/phone.ts";
import {
  type CaptureChoice,
  GetAllMediaDevice,
  GetAllScanResolution,
  GetSupportCameraResolutions,
  isSupportResolution,
  Media,
  stopTracks,
} from "./capture.ts";
import { Emitter } from "./emitter.ts";
import { hevcUtil } from "./hevcUtil.ts";

const EVENTS = [
  "WEBRTC_NOT_SUPPORT",
  "WEBRTC_ICE_CANDIDATE_ERROR",
  "WEBRTC_OFFER_ANWSER_EXCHANGE_FAILED",
  "WEBRTC_ON_REMOTE_STREAMS",
  "WEBRTC_ON_LOCAL_STREAM",
  "WEBRTC_ON_CONNECTION_STATE_CHANGE",
  "WEBRTC_ON_DATA_CHANNEL_OPEN",
  "WEBRTC_ON_DATA_CHANNEL_CLOSE",
  "WEBRTC_ON_DATA_CHANNEL_ERR",
  "WEBRTC_ON_DATA_CHANNEL_MSG",
  "CAPTURE_STREAM_FAILED",
] as const;
type EventName = (typeof EVENTS)[number];
/**
 * Each name maps to itself, and the cast keeps the literal types that `fromEntries` would widen to
 * string.
 */
const Events = Object.fromEntries(EVENTS.map((name) => [name, name])) as { [Name in EventName]: Name };

const defaults = {
  element: null as HTMLMediaElement | null,
  debug: false,
  sdpUrl: "",
  simulcast: false,
  /** Else the screen, or the microphone alone when there is no video. */
  useCamera: true,
  audioEnable: true,
  videoEnable: true,
  recvOnly: false,
  /** Of the capture; 0 is any. */
  resolution: { w: 0, h: 0 },
  usedatachannel: false,
  videoId: "",
  audioId: "",
};

/**
 * The same picture in three sizes, with bit rates in bits per second: a capture of 1280 by 720
 * also goes out as 640 by 360 and 320 by 180.
 */
const SIMULCAST: RTCRtpEncodingParameters[] = [
  { rid: "h", active: true, maxBitrate: 1_000_000 },
  { rid: "m", active: true, maxBitrate: 500_000, scaleResolutionDownBy: 2 },
  { rid: "l", active: true, maxBitrate: 200_000, scaleResolutionDownBy: 4 },
];

/** One connection to a stream of the media server. It negotiates as soon as it is made, and isn't used again. */
class RTCEndpoint extends Emitter<EventName> {
  options?: typeof defaults;
  pc?: RTCPeerConnection;
  datachannel?: RTCDataChannel;
  private _remoteStream?: MediaStream;
  private _localStream?: MediaStream;
  /**
   * Remote tracks in the order of their arrival; their number is compared with that of the
   * receivers to tell whether the stream is whole.
   */
  private _tracks: MediaStreamTrack[] = [];

  constructor(given: Partial<typeof defaults>) {
    super();
    // The merge is shallow: a given `resolution` replaces the default object as a whole, and a key
    // given as undefined overrides its default too.
    const options = { ...defaults, ...given };
    options.sdpUrl = hevcUtil.appendHevcFlag(options.sdpUrl);
    this.options = options;

    let pc: RTCPeerConnection;
    try {
      pc = new RTCPeerConnection();
    } catch {
      // Switched off, as many advise for privacy. The caller listens only once it has this endpoint.
      queueMicrotask(() => this.dispatch(Events.WEBRTC_NOT_SUPPORT));
      return;
    }
    this.pc = pc;
    pc.onicecandidate = () => this._onIceCandidate();
    pc.onicecandidateerror = (event) => this._onIceCandidateError(event);
    pc.ontrack = (event) => this._onTrack(event);
    pc.onconnectionstatechange = () => this._onconnectionstatechange();
    // The channel has to exist before the offer is made below; added later, the first one would
    // need another negotiation.
    if (options.usedatachannel) {
      this.datachannel = pc.createDataChannel("chat");
      this.datachannel.onopen = (event) => this._onDataChannelOpen(event);
      this.datachannel.onmessage = (event) => this._onDataChannelMsg(event);
      this.datachannel.onerror = (event) => this._onDataChannelErr(event);
      this.datachannel.onclose = (event) => this._onDataChannelClose(event);
    }
    // Neither call is awaited, as a constructor can't wait. Their events come after at least one
    // wait, which gives the caller time to add listeners.
    if (!options.recvOnly && (options.audioEnable || options.videoEnable)) this.start();
    else this.receive();
  }

  get remoteStream() {
    return this._remoteStream;
  }

  get localStream() {
    return this._localStream;
  }

  /**
   * With no tracks of its own, the offer gets its media sections from these transceivers; a kind
   * that is switched off isn't asked for.
   */
  receive() {
    if (this.options?.videoEnable) this.pc?.addTransceiver("video", { direction: "recvonly", sendEncodings: [] });
    if (this.options?.audioEnable) this.pc?.addTransceiver("audio", { direction: "recvonly", sendEncodings: [] });
    return this.exchange();
  }

  async start() {
    if (!this.options) return;
    const { useCamera, audioEnable, videoEnable, audioId, videoId, resolution, simulcast } = this.options;
    if (!audioEnable && !videoEnable) this.logError("error paramter");
    // A refused device and an endpoint closed in the meantime both end up as undefined here, and
    // so as the same event.
    const stream = await this.capture({
      isScreen: !useCamera && videoEnable,
      audio: audioEnable ? { deviceId: audioId } : undefined,
      video: videoEnable ? { deviceId: videoId, ...resolution } : undefined,
    }).catch(() => undefined);
    if (!stream) return this.dispatch(Events.CAPTURE_STREAM_FAILED);
    // Stored before the event, so that a listener can already read `localStream`.
    this._localStream = stream;
    this.dispatch(Events.WEBRTC_ON_LOCAL_STREAM, stream);

    // A wanted kind may come without a track, such as a screen shared without sound. It then still
    // gets a transceiver, but one that only receives.
    const add = (kind: string, track: MediaStreamTrack | undefined, sendEncodings: RTCRtpEncodingParameters[]) =>
      this.pc?.addTransceiver(
        track ?? kind,
        track ? { direction: "sendrecv", sendEncodings } : { direction: "recvonly" },
      );
    if (audioEnable) add("audio", stream.getAudioTracks()[0], []);
    if (videoEnable) add("video", stream.getVideoTracks()[0], simulcast ? SIMULCAST : []);
    await this.exchange();
  }

  private _onIceCandidate() {
    // The offer has left without candidates: the media server learns the address from the checks.
  }

  private _onTrack({ track, streams: [named] }: RTCTrackEvent) {
    this._tracks.push(track);
    const element = this.options?.element;
    // Each transceiver has one receiver, so with sound and picture the first track makes 1 of 2
    // and the second completes the stream.
    const isWhole = this.pc?.getReceivers().length === this._tracks.length;
    // An element can start with the first named stream. Without an element or a name, nothing is
    // told until all tracks are there.
    if (!(element && named) && !isWhole) return this.logError("wait stream track finish");
    // Picture and sound may come in a stream each, and the element shows one.
    const isOnly = named && (this._remoteStream ?? named) === named;
    // Sound in stream A and picture in stream B: the first event shows A, and the second puts both
    // tracks into a new stream, since B alone would lose the sound.
    this._remoteStream = element && isOnly ? named : new MediaStream(this._tracks);
    if (element) element.srcObject = this._remoteStream;
    this.dispatch(Events.WEBRTC_ON_REMOTE_STREAMS, this._remoteStream);
  }

  private _onIceCandidateError(event: Event) {
    this.dispatch(Events.WEBRTC_ICE_CANDIDATE_ERROR, event);
  }

  private _onconnectionstatechange() {
    this.dispatch(Events.WEBRTC_ON_CONNECTION_STATE_CHANGE, this.pc?.connectionState);
  }

  private _onDataChannelOpen(event: Event) {
    this.dispatch(Events.WEBRTC_ON_DATA_CHANNEL_OPEN, event);
  }

  private _onDataChannelMsg(event: Event) {
    this.dispatch(Events.WEBRTC_ON_DATA_CHANNEL_MSG, event);
  }

  private _onDataChannelErr(event: Event) {
    this.dispatch(Events.WEBRTC_ON_DATA_CHANNEL_ERR, event);
  }

  private _onDataChannelClose(event: Event) {
    this.dispatch(Events.WEBRTC_ON_DATA_CHANNEL_CLOSE, event);
  }

  /**
   * The channel's own `send` throws while it is still connecting, so wait for
   * `WEBRTC_ON_DATA_CHANNEL_OPEN` first.
   */
  sendMsg(data: string) {
    if (this.datachannel) this.datachannel.send(data);
    else this.logError("data channel is null");
  }

  switchVideo(useCamera: boolean, deviceId = "") {
    return this.switchTrack("video", { isScreen: !useCamera, video: { deviceId, ...this.options?.resolution } });
  }

  /**
   * Without the microphone the sound is taken from a screen capture. That always brings a picture
   * as well, which `switchTrack` stops.
   */
  switcAudio(useMic: boolean, deviceId = "") {
    return this.switchTrack("audio", { isScreen: !useMic, audio: { deviceId } });
  }

  closeDataChannel() {
    this.datachannel?.close();
    this.datachannel = undefined;
  }

  /**
   * May be called again: the connection and the channel are gone by then, and stopping ended
   * tracks does nothing. The remote tracks are stopped from both lists, because the stream shown
   * may not hold all that have arrived.
   */
  close() {
    this.closeDataChannel();
    this.pc?.close();
    this.pc = undefined;
    this.options = undefined;
    stopTracks(this._localStream?.getTracks());
    stopTracks(this._remoteStream?.getTracks());
    stopTracks(this._tracks.splice(0));
  }

  /** The user may allow a device only after the endpoint has been closed; it must not stay on then. */
  private async capture(choice: CaptureChoice): Promise<MediaStream> {
    const stream = await Media.createMediaStream(choice);
    if (this.pc) return stream;
    stopTracks(stream.getTracks());
    throw new Error("The endpoint is closed");
  }

  private async exchange() {
    // A listener of the local stream's event may have closed the endpoint just before this.
    if (!this.pc || !this.options) return;
    try {
      const reply = await postOffer(this.pc, this.options.sdpUrl);
      // Any code but 0 is a refusal, and the listener gets the whole reply.
      if (reply.code !== 0) this.dispatch(Events.WEBRTC_OFFER_ANWSER_EXCHANGE_FAILED, reply);
    } catch (failure) {
      this.logError(failure);
    }
  }

  /**
   * Swaps the track within the existing sender, so no new offer is needed. It works only while a
   * track of this kind is being sent.
   */
  private async switchTrack(kind: "audio" | "video", choice: CaptureChoice) {
    // The new capture comes first: if it is refused, this throws and the present track goes on.
    const tracks = (await this.capture(choice)).getTracks();
    const sender = this.pc?.getSenders().find(({ track }) => track?.kind === kind);
    const track = sender && tracks.find((captured) => captured.kind === kind);
    // Stops whatever won't be sent, such as a screen's picture when only its sound is wanted.
    // Without a sender `track` is undefined, so everything captured is stopped before the throw.
    stopTracks(tracks.filter((captured) => captured !== track));
    if (!sender?.track || !track) throw `${kind} not exist or deviceid not vaild`;
    // The former track has to be stopped and removed before `replaceTrack`, after which
    // `sender.track` is the new one.
    sender.track.stop();
    this._localStream?.removeTrack(sender.track);
    this._localStream?.addTrack(track);
    // Listeners get the same stream object with its track exchanged, and get it before the sender
    // has switched; the returned promise tells when that is done.
    this.dispatch(Events.WEBRTC_ON_LOCAL_STREAM, this._localStream);
    await sender.replaceTrack(track);
  }

  private logError(what: unknown) {
    if (this.options?.debug) console.error("[RTCPusherPlayer]", what);
  }
}

export type { RTCEndpoint };

export const MediaRtcClient = {
  Endpoint: RTCEndpoint,
  Events,
  Media,
  GetAllScanResolution,
  GetSupportCameraResolutions,
  isSupportResolution,
  GetAllMediaDevice,
};
