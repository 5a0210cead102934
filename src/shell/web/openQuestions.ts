import { commandName } from "../../protocol/recorder/commandName.ts";
import type { DeviceReply } from "../../protocol/recorder/reply.ts";
import { onReply, useTcpStore } from "../link/tcpStore.ts";

/** Longer than any page waits for an answer. */
const ANSWER_TIME = 15_000;
/** Stands for the name of a setting, whose result has none. */
const SETTING = "";

/** The last reply that a page which was left had asked for. */
let stale: DeviceReply | undefined;

function answeredBy(reply: DeviceReply): string | undefined {
  if (reply.code === "0300") return SETTING;
  return reply.code === "0f04" ? commandName(reply.data) : undefined;
}

/**
 * What one page has asked the recorder over its Wi-Fi. Replies carry no number but come in order, so one that a page
 * still awaited when it was left is kept from the next, which may have asked by the same name.
 */
export function openQuestions() {
  const tcp = useTcpStore();
  let open: { name: string; until: number; link: number }[] = [];

  const isDue = ({ until, link }: (typeof open)[number]) => until > Date.now() && link === tcp.loginRom;
  const note = (name: string) => open.push({ name, until: Date.now() + ANSWER_TIME, link: tcp.loginRom });

  function end(reply: DeviceReply): boolean {
    open = open.filter(isDue);
    const place = open.findIndex(({ name }) => name === answeredBy(reply));
    return place >= 0 && open.splice(place, 1).length > 0;
  }

  return {
    asked(query: string) {
      const name = commandName(query);
      // This one switches reports on and off, which come whenever something changes.
      if (!name.endsWith("IOSTATE")) note(name);
    },
    set: () => note(SETTING),
    /** Ends the question that a reply answers. False for a reply that only a page which was left has asked for. */
    take(reply: DeviceReply): boolean {
      if (reply === stale) return false;
      end(reply);
      return true;
    },
    /** The link is gone: gives how many settings will never have a result. */
    lose(): number {
      const settings = open.filter(({ name }) => name === SETTING).length;
      open = [];
      return settings;
    },
    /** The page is left. */
    leave() {
      open = open.filter(isDue);
      if (open.length === 0) return;
      const off = onReply((reply) => {
        if (reply !== stale && end(reply)) stale = reply;
      });
      setTimeout(off, ANSWER_TIME);
    },
  };
}
