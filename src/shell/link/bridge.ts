import { phone, type Zanthe } from "../../phone/phone.ts";
import { LAUNCH_VERSION } from "../edition/constants.ts";
import { launchVersion } from "../edition/edition.ts";
import { settings } from "../edition/settings.ts";
import { connectLanTestServer } from "./lanTestServer.ts";

/** The way to the recorder: the phone's plug-in, on a Windows test build a server that plays the recorder, else none. */
export function createBridge(platform: number = launchVersion): Zanthe {
  if (platform === LAUNCH_VERSION.ANDRIOID || platform === LAUNCH_VERSION.IOS) return phone.zanthe;
  if (platform === LAUNCH_VERSION.WINDOWS) return { ...noDevice, ...connectLanTestServer(settings.lanTestServer) };
  return noDevice;
}

/**
 * Used also for methods that take a callback, which then is never called; a caller must not wait
 * for an answer from these.
 */
const nothing = () => {};
/**
 * Unlike the silent methods this one reports its refusal, so that a caller can end its wait. The
 * code is the string "-1", not a number.
 */
const noIntercom = (_options: object, callback: (result: object) => void) =>
  callback({ code: "-1", msg: "intercom not supported on this platform" });

const noDevice: Zanthe = {
  mobile: false,
  // Reports success although there is no link, so code that goes on after connecting can run in a
  // browser.
  clientConnect: (_options, callback) => callback({ code: 0 }),
  clientSend: nothing,
  clientClose: nothing,
  connect: nothing,
  sendBytes: nothing,
  encodeSNCode: nothing,
  serversAudioStop: nothing,
  getWifi: nothing,
  startWifiMonitor: nothing,
  stopWifiMonitor: nothing,
  getAddress: (callback) => callback({ address: "localhost" }),
  serverCreate: nothing,
  serverClose: nothing,
  dowloadVideoFile: nothing,
  dowloadVideoClose: nothing,
  togglePlaybackAudio: nothing,
  toggleAudioService: nothing,
  startBluetooth: nothing,
  endBluetooth: nothing,
  startHttp: nothing,
  getIOSVersion: nothing,
  openUrlInBrower: nothing,
  dowloadNetWorkFile: nothing,
  openIntercom: noIntercom,
  closeIntercom: noIntercom,
};
