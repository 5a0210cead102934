import type { ControlCommand, SetResult } from "../protocol/host.ts";
import { TextIssuedMark } from "../protocol/platform/gen/platform_pb.ts";
import { codes, encodeDeviceSend, encodeOutSend, encodeTextSend } from "../protocol/platform/messages.ts";
import { Ledger, LOST } from "../protocol/recorder/ledger.ts";
import type { PlatformSocket } from "./socket.ts";

interface Answers {
  text?(text: string): void;
  /** With the platform's number for a failure, or `LOST`. */
  result?(result: SetResult, failure?: number): void;
  /** The platform won't pass on a question, and so none. */
  refused?(errCode: number): void;
}

/** A vehicle's recorder, reached through the platform's command socket. The device id is read for every command. */
export function recorderBehind(socket: Pick<PlatformSocket, "send" | "on" | "onEnd">, deviceId: () => string) {
  const ledger = new Ledger<Answers>();
  const talks = new Set<Answers>();

  socket.onEnd(() => {
    for (const { result } of ledger.end()) result?.("Fail", LOST);
  });
  socket.on(codes.textReply, ({ configStr }) => {
    if (configStr === undefined) return;
    const askers = ledger.reply(configStr);
    for (const answers of [...talks]) if (!askers || askers.includes(answers)) answers.text?.(configStr);
  });
  socket.on(codes.setResult, ({ result }) => {
    // A frame that can't be read has no result; one without a number reports success.
    if (result === undefined) return;
    const asker = ledger.result()?.asker;
    if (result) asker?.result?.("Fail", result);
    else asker?.result?.("Success");
  });
  socket.on(codes.error, ({ requestCmdId, errCode }) => {
    if (requestCmdId === codes.setText || requestCmdId === codes.control)
      ledger.result()?.asker?.result?.("Fail", errCode);
    else if (requestCmdId === codes.queryText) for (const answers of [...talks]) answers.refused?.(errCode ?? 0);
  });

  function query(configParam: string, to = deviceId(), asker?: Answers) {
    ledger.query(configParam, asker, { reads: true });
    socket.send(encodeTextSend({ deviceId: to, configParam }));
  }

  function set(
    textContent: string,
    textMark: number[] = [TextIssuedMark.TTSBroadcast],
    to = deviceId(),
    asker?: Answers,
  ) {
    ledger.set(textContent, asker);
    socket.send(encodeDeviceSend({ textIssuedCont: [{ deviceId: to, textMark, textContent }] }));
  }

  return {
    query,
    set,

    /** For one who hears what becomes of its own commands, and all reports, until the talk ends. */
    talk(answers: Answers) {
      talks.add(answers);
      return {
        query: (text: string) => query(text, undefined, answers),
        set: (text: string, textMark?: number[]) => set(text, textMark, undefined, answers),
        control(command: ControlCommand) {
          ledger.set("", answers);
          socket.send(encodeOutSend(command));
        },
        end() {
          talks.delete(answers);
          ledger.leave(answers);
        },
      };
    },

    /** Whether answers may still come. They name no recorder: only a new connection keeps them from the next one. */
    owes: () => ledger.owes(),
  };
}
