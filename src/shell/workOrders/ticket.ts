import { ref } from "vue";
import { phone } from "../../phone/phone.ts";
import type { Ticket } from "../../protocol/platform/gen/installation_pb.ts";
import { useOnTop } from "../../ui/useTask.ts";
import { refusalText, tell } from "../kit/outcome.ts";
import { getQueryMode } from "../platform/services.ts";
import { PrintLog } from "../storage/printLog.ts";
import { t } from "../texts.ts";
import { type Answer, toAnswers } from "./answers.ts";

export function openTicket(page: "see" | "update", ticket: Ticket): void {
  phone.pages.navigateTo(`/pagesC/views/workorder/${page}?dataList=${encodeURIComponent(JSON.stringify(ticket))}`);
}

/** Counts the tickets that were changed. Who left before the answer sees a list that is older than the change. */
export const changed = ref(0);

/** The ticket with which this page was opened. Its answers are undefined until its template has come. */
export function useTicket() {
  const ticket = ref<Partial<Ticket>>({});
  const answers = ref<Answer[]>();
  const isReading = ref(false);
  const isOnTop = useOnTop();

  async function getDetailsByUID() {
    isReading.value = true;
    const reply = await getQueryMode({ uid: ticket.value.templateUid }).catch((failure: unknown) =>
      PrintLog.warn("getQueryMode", failure),
    );
    isReading.value = false;
    if (reply?.fields) answers.value ??= toAnswers(reply.fields, ticket.value.setupTicketEntries);
    else if (isOnTop()) tell(reply?.code ? refusalText(reply.code) : t("errMsg.err4"));
  }

  phone.pages.onPage({
    load({ dataList = "" }) {
      try {
        ticket.value = { ...JSON.parse(dataList) };
        getDetailsByUID();
      } catch {
        PrintLog.warn("The page's address holds no ticket");
      }
    },
  });
  return { ticket, answers, isReading, getDetailsByUID };
}

/** What the auditor has filled in, by the name of its label. */
export const auditOf = ({ auditor }: Partial<Ticket>) =>
  (
    [
      { name: "auditor", value: auditor?.name },
      { name: "auditTime", value: auditor?.auditAt },
      { name: "auditMemo", value: auditor?.memo },
    ] as const
  ).filter(({ value }) => value);

export const confirmDelete = () =>
  phone.dialogs.modal({ title: t("workOrder.notice"), content: t("workOrder.confirmDelete") });
