import { onScopeDispose, watch } from "vue";
import type { SetResult } from "../../protocol/host.ts";
import { isGbk } from "../../protocol/recorder/gbk.ts";
import type { DeviceReply } from "../../protocol/recorder/reply.ts";
import { MessageId } from "../../protocol/recorder/requests.ts";
import { useAppStore } from "../edition/appStore.ts";
import { APP_TYPE } from "../edition/constants.ts";
import { onReply, useTcpStore } from "../link/tcpStore.ts";
import { useWebsocketStore } from "../platform/websocketStore.ts";
import { openQuestions } from "./openQuestions.ts";

export interface Answers {
  text(text: string): void;
  result(result: SetResult): void;
}

/** The recorder that a hosted page works on, over its Wi-Fi or through the platform. Its answers end with the page. */
export function useRecorder(answers: Answers, onOther: (reply: DeviceReply) => void = () => {}) {
  const isWifi = useAppStore().window.appType === APP_TYPE.WIFI_TARVIK;
  if (!isWifi) {
    const { recorder } = useWebsocketStore();
    onScopeDispose(recorder.onAnswer(answers));
    return { isWifi, query: (text: string) => recorder.query(text), set: (text: string) => recorder.set(text) };
  }
  const tcp = useTcpStore();
  const questions = openQuestions();
  onScopeDispose(questions.leave);
  onScopeDispose(
    onReply((reply) => {
      if (!questions.take(reply)) return;
      if (reply.code === "0f04") answers.text(reply.data);
      else if (reply.code === "0300") answers.result(reply.data === 0 ? "Success" : "Fail");
      else onOther(reply);
    }),
  );
  watch(
    () => tcp.status === 0,
    (isUp) => {
      if (!isUp) for (let lost = questions.lose(); lost > 0; lost--) answers.result("Fail");
    },
  );
  return {
    isWifi,
    query(text: string) {
      questions.asked(text);
      tcp.query(text);
    },
    set(text: string) {
      // The recorder would store question marks and report success.
      if (!isGbk(text)) return answers.result("Fail");
      tcp.send({ code: MessageId.TextSet, text });
      // Without a link it went nowhere, and no result will come.
      if (tcp.status === 0) questions.set();
      else answers.result("Fail");
    },
  };
}
