/*
 * Lists the releases with their changes, grouped by section and then by kind of change. Apart from
 * the version, the entries are text keys and not texts, so they can be looked up in whatever
 * language is loaded when they are shown.
 */
import type { ShellText } from "../../texts.ts";

interface Release {
  version: string;
  data: { title: ShellText; children: { type: ShellText; content: ShellText[] }[] }[];
}

const [GENERAL, OFFLINE, ONLINE] = ["log.ver16.0", "log.ver16.1", "log.ver16.2"] as const;
/** The other kinds of change are `log.verList2` to `log.verList4`. */
const NEW = "log.verList1";

/** Newest first. */
export const logList: Release[] = [
  {
    version: "V1.2.1",
    data: [
      { title: GENERAL, children: [{ type: NEW, content: ["log.ver121.0"] }] },
      { title: OFFLINE, children: [{ type: NEW, content: ["log.ver121.1", "log.ver121.2"] }] },
      { title: ONLINE, children: [{ type: NEW, content: ["log.ver121.3", "log.ver121.4"] }] },
    ],
  },
];
