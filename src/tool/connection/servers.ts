import { isOn, setting } from "../kit/command.ts";
import { type Choice, choices } from "../kit/rows/choices.ts";
import type { Request } from "../kit/useDevicePage.ts";
import { list } from "../texts.ts";
import { serverStates } from "./netState.ts";
import { platformTypeValues } from "./platformTypes.ts";

/** One platform server of the recorder. Choices are the recorder's codes. */
export interface Server {
  /** "$JTSVR" for the first server, "$JTSVR2" and on for the others. */
  command: string;
  address: string;
  port: string;
  enabled: string;
  registration: string;
  protocol: string;
  platformType: string;
  standard: string;
  /** "1": locked; empty where the firmware has no locks. */
  lock: string | undefined;
  /** Further fields, sent back as they came. */
  rest: string[];
  /** The recorder's connection to the server; 1 is online. */
  state: string;
}

export const serverCommand = (number: number) => (number === 1 ? "$JTSVR" : `$JTSVR${number}`);

export function readServer(command: string, fields: string[], state = ""): Server {
  const [address = "", port = "", enabled = "", registration = "", protocol = "", platformType, standard = ""] = fields;
  const [lock, ...rest] = fields.slice(7);
  // An empty platform type stands for the first.
  return {
    command,
    address,
    port,
    enabled,
    registration,
    protocol,
    platformType: platformType || "0",
    standard,
    lock,
    rest,
    state,
  };
}

export function serverSetting(server: Server): string[] | null {
  const { address, port, enabled, registration, protocol, platformType, standard, lock, rest } = server;
  const behind = lock === undefined ? [] : [lock, ...rest];
  return setting(server.command, [
    address,
    port,
    isOn(enabled),
    registration,
    protocol,
    platformType,
    standard,
    ...behind,
  ]);
}

/**
 * Reads all servers. The recorder gives one record an answer, so each query waits for the reply before: the count, the
 * records, and last the states. A recorder that doesn't know its count has eight.
 */
export async function readServers(request: Request): Promise<Server[]> {
  const [count] = await request("$JTNUM", ["$JTNUM", ""]);
  const records: string[][] = [];
  for (let number = 1; number <= (count ? Number(count) : 8); number++)
    records.push(await request(serverCommand(number)));
  const states = serverStates(await request("$NETSTATE"));
  return records.map((fields, index) => readServer(serverCommand(index + 1), fields, states[index]));
}

const oldProtocols = choices(["JT808-2013", "JT808-2019", "JT808-2011", "JT905"]);
const newProtocols = choices(["JT808-2013", "JT808-2019", "JT808-2011", "JT905_2014", "JT905_2019", "JT905_2020"]);
/** The protocol names that a firmware knows. */
export const protocols = (version: number): Choice[] => (version >= 31.01 ? newProtocols : oldProtocols);

export const platformTypes = () => choices(list("serveInfo.columns3"), platformTypeValues);
export const standards = () => choices(list("serveInfo.columns4"));
export const deviceStates = () => choices(list("platformSettings.deviceState"));
/** The text of an enable or registration code: 1 the first, 0 the second, anything else the third. */
export const flagText = (texts: readonly string[], code: string) =>
  texts[code === "1" ? 0 : code === "0" ? 1 : 2] ?? "";
