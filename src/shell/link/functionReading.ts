import { watch } from "vue";

/** How long the list of a recorder's functions may take, in ms. */
export const LONGEST_READING = 10_000;

/** How long the last answer may take until what is missing is asked anew, as recorders leave questions out. */
export const REPEAT = 4000;

/** What a reading needs of the link store. */
interface FunctionStore {
  reading: number;
  functionList: string[];
  funcListMsg: string;
  setSupportFunc(reply: string): void;
  setSupportFuncItem(reply: string): void;
  setFuncListMsg(reply: string): void;
}

interface Recorder {
  ask(query: string): void;
  /** When the last question follows the list, in ms. */
  lastQuestion: number;
  /** The last answer has come. */
  ended(): void;
}

/** Learns a recorder's functions from the text replies that pass by. The list of them leads to further questions. */
export function readFunctions(tcp: FunctionStore, reply: string, { ask, lastQuestion, ended }: Recorder) {
  if (reply.includes("$SUPPORTFUNCTION")) {
    tcp.setSupportFunc(reply);
    const { reading } = tcp;
    const goOn = (query: string) => reading === tcp.reading && ask(query);
    goOn("$IOSIGNALTYPEV3");
    setTimeout(goOn, 500, "$UARTSET");
    setTimeout(goOn, lastQuestion, "$SYSTEMINFO");
    const lacks = (family: string) => !tcp.functionList.some((id) => id.startsWith(family));
    setTimeout(() => {
      if (lacks("206_")) goOn("$IOSIGNALTYPEV3");
      if (lacks("211_")) goOn("$UARTSET");
      if (!tcp.funcListMsg) goOn("$SYSTEMINFO");
    }, lastQuestion + REPEAT);
    return;
  }
  if (tcp.functionList.length === 0) return; // by itself it would pass for all that the recorder can do
  tcp.setSupportFuncItem(reply);
  if (!reply.includes("$SYSTEMINFO")) return;
  tcp.setFuncListMsg(reply);
  ended();
}

/** Tells whether the functions of the recorder that was just chosen have come in time; nothing when it has no need to. */
export function functionsToCome(tcp: { funcListMsg: string; functionsDue: number }): Promise<boolean> | undefined {
  const rest = tcp.functionsDue - Date.now();
  if (tcp.funcListMsg || rest <= 0) return;
  return new Promise((resolve) => {
    const end = (haveCome: boolean) => {
      clearTimeout(timer);
      stop();
      resolve(haveCome);
    };
    const timer = setTimeout(end, rest, false);
    const stop = watch(
      () => tcp.funcListMsg,
      () => end(true),
    );
  });
}
