import { remoteRecorder } from "../../platform/remote.ts";
import { fromWebSocket } from "../../platform/webSocket.ts";
import { getQueryString } from "../startQuery.ts";
import { useCarStore } from "../stores.ts";
import { askAgain, callJSResult, callJSResult_Status, refused } from "./answers.ts";
import { useRemote } from "./postAN.ts";

/** Reaches the vehicle through a platform, whose host and port these are, with the start query's account. */
export function connectPlatform(url: string) {
  const car = useCarStore();
  const recorder = remoteRecorder({
    connect: (address) => fromWebSocket(new WebSocket(address)),
    url,
    ...car.httpUserInfo,
    loginType: getQueryString("loginType"),
    deviceId: () => car.deviceId,
    setSessionId: car.setSessionId,
    callJSResult,
    callJSResult_Status,
    askAgain,
    refused,
  });
  useRemote(recorder);
}
