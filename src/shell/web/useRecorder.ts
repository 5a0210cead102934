import { onScopeDispose } from "vue";
import type { SetResult } from "../../protocol/host.ts";
import { lostLetter } from "../../protocol/recorder/gbk.ts";
import { LOST } from "../../protocol/recorder/ledger.ts";
import type { DeviceReply } from "../../protocol/recorder/reply.ts";
import { MessageId } from "../../protocol/recorder/requests.ts";
import { useAppStore } from "../edition/appStore.ts";
import { APP_TYPE } from "../edition/constants.ts";
import { onReply, useTcpStore } from "../link/tcpStore.ts";
import { useWebsocketStore } from "../platform/websocketStore.ts";

export interface Answers {
  text(text: string): void;
  /** With the platform's number for a failure, or `LOST`. */
  result(result: SetResult, failure?: number): void;
  /** The platform won't pass on a question. */
  refused?(errCode: number): void;
}

/** The recorder that a hosted page works on, over its Wi-Fi or through the platform. Its answers end with the page. */
export function useRecorder(answers: Answers, onOther: (reply: DeviceReply) => void = () => {}) {
  const isWifi = useAppStore().window.appType === APP_TYPE.WIFI_TARVIK;
  if (!isWifi) {
    const talk = useWebsocketStore().recorder.talk(answers);
    onScopeDispose(talk.end);
    return { isWifi, ...talk };
  }
  const tcp = useTcpStore();
  onScopeDispose(() => tcp.ledger.leave(answers));
  onScopeDispose(
    onReply((reply, askers) => {
      if (askers && !askers.includes(answers)) return;
      if (reply.code === "0f04") answers.text(reply.data);
      else if (reply.code === "0300" && reply.data === LOST) answers.result("Fail", LOST);
      else if (reply.code === "0300") answers.result(reply.data === 0 ? "Success" : "Fail");
      else onOther(reply);
    }),
  );
  return {
    isWifi,
    query: (text: string) => tcp.query(text, answers),
    set(text: string) {
      // The recorder would store question marks and report success; without a link it would never hear of it.
      if (lostLetter(text) || tcp.status !== 0) return answers.result("Fail");
      tcp.send({ code: MessageId.TextSet, text }, answers);
    },
  };
}
