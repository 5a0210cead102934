import type { recorderBehind } from "../../platform/recorder.ts";
import { uniformMsg } from "../kit/messages.ts";
import { readFunctions } from "../link/functionReading.ts";
import { useTcpStore } from "../link/tcpStore.ts";

/** Learns the chosen vehicle's functions from the text replies that pass by. */
export function discoverFunctions({ query, onAnswer }: ReturnType<typeof recorderBehind>) {
  const reading = { ask: query, lastQuestion: 1500, ended: () => uniformMsg("hideLoading") };
  onAnswer({ text: (text) => readFunctions(useTcpStore(), text, reading) });
}
