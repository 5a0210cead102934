import type { SetResult } from "../protocol/host.ts";
import { TextIssuedMark } from "../protocol/platform/gen/platform_pb.ts";
import { codes, encodeDeviceSend, encodeTextSend } from "../protocol/platform/messages.ts";
import type { PlatformSocket } from "./socket.ts";

interface Answers {
  text?(text: string): void;
  /** With the platform's number for a failure. */
  result?(result: SetResult, failure?: number): void;
}

const nameOf = (text: string) => /^\$\w+/.exec(text)?.[0];

/** A vehicle's recorder, reached through the platform's command socket. The device id is read for every command. */
export function recorderBehind(socket: Pick<PlatformSocket, "send" | "on">, deviceId: () => string) {
  /** The names of the questions that haven't been answered. */
  let open: (string | undefined)[] = [];
  /** Until then all that comes is this recorder's, also under a number that a setting has changed. */
  let isOneOfMany = false;

  // Questions end with their connection.
  socket.on(codes.logInReply, () => {
    open = [];
  });
  socket.on(codes.textReply, ({ configStr = "" }) => {
    const index = open.indexOf(nameOf(configStr));
    if (index >= 0) open.splice(index, 1);
  });

  return {
    query(configParam: string, to = deviceId()) {
      // The end of a report is never answered.
      if (!/IOSTATE,0$/.test(configParam)) open.push(nameOf(configParam));
      socket.send(encodeTextSend({ deviceId: to, configParam }));
    },

    set(textContent: string, textMark: number[] = [TextIssuedMark.TTSBroadcast], to = deviceId()) {
      socket.send(encodeDeviceSend({ textIssuedCont: [{ deviceId: to, textMark, textContent }] }));
    },

    /** Tells what the recorder answers, until the returned function is called. */
    onAnswer({ text, result: tell }: Answers): () => void {
      const ends = [
        socket.on(codes.textReply, ({ configStr }) => {
          if (configStr !== undefined) text?.(configStr);
        }),
        socket.on(codes.setResult, ({ deviceId: sender, result }) => {
          // A frame that can't be read has no result; one without a number reports success.
          if (result === undefined || (isOneOfMany && sender && sender !== deviceId())) return;
          if (result) tell?.("Fail", result);
          else tell?.("Success");
        }),
      ];
      return () => {
        for (const end of ends) end();
      };
    },

    /**
     * To be called before another vehicle is chosen. True when this one may still answer a question: such an answer
     * names no recorder, and only a new connection keeps it away.
     */
    leave(): boolean {
      isOneOfMany = true;
      return open.length > 0;
    },
  };
}
