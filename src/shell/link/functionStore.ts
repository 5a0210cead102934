import { PrintLog } from "../storage/printLog.ts";
import { extendList, type FunctionList, startList } from "./functionList.ts";
import { LONGEST_READING } from "./functionReading.ts";

/** What the link store knows of the chosen recorder's functions, over Wi-Fi and through the platform. */
export const noFunctions = () => ({
  functionList: [] as string[],
  functionListStr: "",
  /** The reply that ends a reading of the function list; empty while one is running. */
  funcListMsg: "",
  runStatusList: [] as string[],
  /** Until when the list may come, as a time stamp. */
  functionsDue: 0,
});

interface Functions extends FunctionList {
  funcListMsg: string;
  functionsDue: number;
  /** Counts the readings of the list: a new one ends the one before. */
  reading: number;
  appType: number;
}

const mutations = {
  CLEAR_FUNCTION_LIST(this: Functions) {
    this.reading++;
    Object.assign(this, noFunctions());
  },
  expectFunctions(this: Functions) {
    this.functionsDue = Date.now() + LONGEST_READING;
  },
  SET_FUNCTION_LIST(this: Functions, reply: string) {
    if (!reply.includes("$SUPPORTFUNCTION")) return;
    this.reading++;
    Object.assign(this, startList(reply, this.appType));
    this.funcListMsg = "";
  },
  SET_FUNCTION_LIST_ITEM(this: Functions, reply: string) {
    const { functionList, functionListStr, runStatusList } = this;
    Object.assign(this, extendList({ functionList, functionListStr, runStatusList }, reply));
  },
  SET_FUNCTION_LIST_MSG(this: Functions, reply: string) {
    this.funcListMsg = reply;
  },
};

type FunctionPart = Functions & typeof mutations;

export const functionActions = {
  ...mutations,
  setSupportFunc(this: FunctionPart, reply: string) {
    this.SET_FUNCTION_LIST(reply);
  },
  setSupportFuncItem(this: FunctionPart, reply: string) {
    this.SET_FUNCTION_LIST_ITEM(reply);
    if (!reply.includes("$SYSTEMINFO")) return;
    const calibrations = this.functionList.filter((id) => id.startsWith("117_"));
    PrintLog.warn("calibList --->", calibrations);
    PrintLog.warn("runStatusList --->", this.runStatusList);
  },
  setFuncListMsg(this: FunctionPart, reply: string) {
    this.SET_FUNCTION_LIST_MSG(reply);
  },
};
