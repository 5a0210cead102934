import { isOn, sameLength, setting } from "../../kit/command.ts";
import { type Choice, choices } from "../../kit/rows/choices.ts";
import type { Request } from "../../kit/useDevicePage.ts";
import { list } from "../../texts.ts";
import { serverStates } from "../netState.ts";

/** One platform server of the recorder. Choices are the recorder's codes. */
export interface Server {
  /** "$JTSVR" for the first server, "$JTSVR2" and on for the others. */
  command: string;
  /** The fields of the reply, as they came. */
  fields: string[];
  address: string;
  port: string;
  enabled: string;
  registration: string;
  protocol: string;
  platformType: string;
  standard: string;
  /** "1": locked; empty or missing where the firmware has no locks. */
  lock: string | undefined;
  /** The lock and all behind it, sent back as they came. */
  rest: string[];
  /** The recorder's connection to the server; 1 is online. */
  state: string;
}

const serverCommand = (number: number) => (number === 1 ? "$JTSVR" : `$JTSVR${number}`);
export const serverNumber = (command: string) => Number(command.slice("$JTSVR".length) || 1);

/** What the list hands its editor: the record with its command first, its place in the list, and its state. */
export interface HandedServer {
  item: string[];
  index: number;
  state: string;
}

export function readServer(command: string, fields: string[], state = ""): Server {
  const [address = "", port = "", enabled = "", registration = "", protocol = "", type, standard = "", ...rest] =
    fields;
  // An empty type stands for the first.
  const platformType = type === undefined ? "" : type || "0";
  return {
    command,
    fields,
    address,
    port,
    enabled,
    registration,
    protocol,
    platformType,
    standard,
    lock: rest[0],
    rest,
    state,
  };
}

export function serverSetting(server: Server): string[] | null {
  const { command, fields, address, port, enabled, registration, protocol, platformType, standard, rest } = server;
  const edited = [address, port, isOn(enabled), registration, protocol, platformType, standard, ...rest];
  return setting(command, sameLength(fields, edited));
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
/** The protocol names that a firmware knows: it has the new ones from 31.01 on. */
export const protocols = (isNew: boolean): Choice[] => (isNew ? newProtocols : oldProtocols);

/** The recorder's value for each position of the list of platform types. */
const platformTypeValues = [0, 1, 2, 3, 4, 5, 6, 7, 8, 54];
/** The status page words these lists in a catalogue family of its own. */
type Status = "platformStatus";
export const platformTypes = (family: Status | "serveInfo" = "serveInfo") =>
  choices(list(`${family}.columns3`), platformTypeValues);
export const standards = (family: Status | "serveInfo" = "serveInfo") => choices(list(`${family}.columns4`));
export const deviceStates = (family: Status | "platformSettings" = "platformSettings") =>
  choices(list(`${family}.deviceState`));
/** The text of an enable or registration code: 1 the first, 0 the second, anything else the third. */
export const flagText = (texts: readonly string[], code: string) =>
  texts[code === "1" ? 0 : code === "0" ? 1 : 2] ?? "";
