/** What a reading needs of the link store. */
interface FunctionStore {
  reading: number;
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
    return;
  }
  tcp.setSupportFuncItem(reply);
  if (!reply.includes("$SYSTEMINFO")) return;
  tcp.setFuncListMsg(reply);
  ended();
}
