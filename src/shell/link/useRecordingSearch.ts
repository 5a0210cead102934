import { onScopeDispose } from "vue";
import { LATEST } from "../../protocol/recorder/ledger.ts";
import { MessageId, type RecordingQuery } from "../../protocol/recorder/requests.ts";
import { onNewLink, onReply, useTcpStore } from "./tcpStore.ts";

/**
 * Gives what asks the recorder for its list of recordings. A list that is still due when the link is lost is asked for
 * again on the next one, and never on the same: a recorder may search its disks for long, and two lists would mix.
 */
export function useRecordingSearch() {
  const tcp = useTcpStore();
  let due: { text: RecordingQuery | string[]; since: number } | undefined;
  const ask = (text: RecordingQuery | string[]) => tcp.send({ code: MessageId.ResourceListQuery, text });

  onScopeDispose(
    onReply(({ code }) => {
      if (code === "1205") due = undefined;
    }),
  );
  onScopeDispose(
    onNewLink(() => {
      if (due && performance.now() - due.since < LATEST) ask(due.text);
    }),
  );
  return (text: RecordingQuery | string[]) => {
    due = { text, since: performance.now() };
    ask(text);
  };
}
