/*
 * Turns the calls of the device interface into requests on the companion link and hands what comes
 * back to the callbacks, with bytes as hex text. G.711 A-law sound is also played here, through
 * one speaker that live channels and recordings share. `listening` and `playback` decide which of
 * it is heard. The connection number learned in `clientConnect` goes along with later commands and
 * recording requests, so connecting comes first.
 */
import type { BinaryEvent, Result } from "../../protocol/companion.ts";
import { bytesToHex } from "../../protocol/recorder/hex.ts";
import { G711A, readSound } from "../../protocol/recorder/transfer.ts";
import type { Callback, Off, Packet, Zanthe } from "../phone.ts";
import type { CompanionLink } from "./companionLink.ts";
import { offerFile } from "./files.ts";
import { createIntercom } from "./intercom.ts";
import { createSpeaker } from "./speaker.ts";

const toPacket = ({ bytes, streamType, dataType, channel, cameAt }: BinaryEvent): Packet => ({
  code: 200,
  msg: bytesToHex(bytes),
  streamType,
  dataType,
  channel,
  cameAt,
});

/** The device plug-in: the companion does the work; this side plays the sound and gives bytes as hex text. */
export function createZanthe(link: CompanionLink): Zanthe {
  const speaker = createSpeaker();
  /** The live channel that is listened to; it reports its format once. */
  let listening: { channel: number; report?: Callback<Packet> } | undefined;
  /** The same for the recording that plays. */
  let playback = { isOn: false, isReported: false };

  /** The connection to the recorder that the page has heard of last. */
  let connection: number | undefined;
  let endLink: Off | undefined;
  let endWifiMonitor: Off | undefined;
  let endTransfer: Off | undefined;
  const endLive: Off[] = [];

  // The first sound packet of the channel reports the format, then `report` is dropped, so later
  // ones only play.
  function hearLive({ streamType, channel, bytes }: BinaryEvent) {
    if (streamType !== G711A || channel !== listening?.channel) return;
    speaker.play(readSound(bytes));
    listening.report?.({ code: 200, msg: "", audioFormat: "G711A", channel });
    listening.report = undefined;
  }

  // Gives the fields to add to the packet: the format with the first sound that plays, nothing
  // afterwards.
  function hearPlayback({ streamType, bytes }: BinaryEvent): { audioFormat?: string } {
    if (streamType !== G711A || !playback.isOn) return {};
    speaker.play(readSound(bytes));
    const { isReported } = playback;
    playback.isReported = true;
    return isReported ? {} : { audioFormat: "G711A" };
  }

  const zanthe: Zanthe = {
    mobile: true,

    clientConnect(options, callback) {
      endLink?.();
      const bytes = (event: BinaryEvent) => callback({ code: 200, data: bytesToHex(event.bytes) });
      const lost = () => callback({ code: 601 });
      // A failure leaves the known connection as it was. If 5 was known and 5 is opened again,
      // `isKept` is true; if 6 is opened, it is false and 6 is remembered.
      const event = ({ connection: opened, ...event }: Result<"clientConnect">) => {
        if (event.code !== 0) return callback(event);
        const isKept = opened === connection;
        connection = opened;
        callback({ ...event, isKept });
      };
      endLink = link.watch("clientConnect", options, { event, bytes, lost }, true);
    },
    // The number is read at the time of sending and comes last, so it wins over a field of that
    // name in the command.
    clientSend: (command) => link.send("clientSend", { ...command, connection }),
    clientClose() {
      endLink?.();
      link.send("clientClose");
    },
    // Looks `zanthe` up when called, as it has no value yet while this object is being built.
    connect: (options, callback) => zanthe.clientConnect(options, callback),
    sendBytes: ({ text }) => zanthe.clientSend({ code: 0, text }),
    /** Only a phone's plug-in knows this code. */
    encodeSNCode() {},

    getWifi: (callback) => void link.ask("getWifi").then(callback),
    startWifiMonitor(callback) {
      endWifiMonitor?.();
      endWifiMonitor = link.watch("startWifiMonitor", undefined, { event: callback }, true);
    },
    stopWifiMonitor() {
      endWifiMonitor?.();
      link.send("stopWifiMonitor");
    },
    getAddress: (callback) => void link.ask("getAddress").then(callback),

    serverCreate(options, callback) {
      const bytes = (event: BinaryEvent) => {
        hearLive(event);
        callback(toPacket(event));
      };
      // Several live streams can be open together, so their ends are collected, not replaced.
      endLive.push(link.watch("serverCreate", options, { event: callback, bytes }, true));
    },
    serverClose() {
      // `splice` empties the list as it hands out the ends, so a second close finds none to run
      // again.
      for (const end of endLive.splice(0)) end();
      listening = undefined;
      link.send("serverClose");
    },
    serversAudioStop() {
      listening = undefined;
    },
    toggleAudioService({ ch, isOpenListen }, callback) {
      if (isOpenListen) speaker.wake();
      // Compared with undefined, so that channel 0 counts. A new object also means that the format
      // is reported anew.
      listening = isOpenListen && ch !== undefined ? { channel: Number(ch), report: callback } : undefined;
    },

    dowloadVideoFile(request, callback) {
      endTransfer?.();
      // Each transfer starts with its own sound setting and an unreported format;
      // `togglePlaybackAudio` may change it on the way.
      playback = { isOn: Boolean(request.audioEnabled), isReported: false };
      const order = { ...request, connection };
      endTransfer = link.watch("dowloadVideoFile", order, {
        // `path` is taken out, so the page gets the event without it; the file is offered after
        // that.
        event({ path, ...packet }) {
          callback(packet);
          if (path) offerFile(path);
        },
        bytes: (event) => callback({ ...toPacket(event), ...hearPlayback(event) }),
      });
    },
    dowloadVideoClose: () => link.send("dowloadVideoClose"),
    togglePlaybackAudio({ isOpenListen }) {
      if (isOpenListen) speaker.wake();
      playback = { isOn: isOpenListen, isReported: false };
    },

    startBluetooth: (_options, callback) => void link.ask("startBluetooth").then(callback),
    endBluetooth() {},
    /** The companion serves the files already. */
    startHttp() {},
    getIOSVersion() {},
    openUrlInBrower: (options, callback) => void link.ask("openUrlInBrower", options).then(callback),
    dowloadNetWorkFile(options, callback) {
      const end = link.watch("download", options, {
        event({ code, msg, progress, path }) {
          callback({ code, msg, progress });
          if (path) offerFile(path);
          // Progress with code 200 and no path keeps the watch; a path or another code is the last
          // event.
          if (path || code !== 200) end();
        },
      });
    },
    ...createIntercom(),
  };
  return zanthe;
}
