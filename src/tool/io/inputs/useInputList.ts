/*
 * Keeps a list of inputs in step with the recorder's state reports. After mount it asks for those
 * reports. Each one that carries a state stores it and sends both queries again. The reply to the
 * records query then refills the list and works out the active events from the state stored last.
 */
import { onMounted, onUnmounted, ref } from "vue";
import { postAN } from "../../host/postAN.ts";
import { type Queries, useDevicePage } from "../../kit/useDevicePage.ts";
import { useCarStore } from "../../stores.ts";
import { activeEvents, type InputCommands, type IoInputRecord, readInputs } from "./record.ts";

/** A platform passes on no reports that nobody asked for. */
const pollTime = 5000;

/** The talk of a list of inputs: their records, read anew after each state report, and the events that are active. */
export function useInputList(commands: InputCommands, waits: { records: number; switches: number }) {
  const { launchVersion, appType } = useCarStore();
  // With an empty launch version or "1", neither the start nor the stop of reports is sent.
  const isLive = launchVersion !== "" && launchVersion !== "1";

  const records = ref<IoInputRecord[]>();
  const alarmItem = ref<string[]>([]);
  let startType = "0";

  const load = (): Queries => [
    [commands.records, waits.records],
    ["$SWITCHCHN", waits.switches],
  ];

  const page = useDevicePage({
    queries: load,
    replies: {
      [commands.records]: (fields) => {
        records.value = readInputs(fields, commands.separator).records;
        alarmItem.value = activeEvents(records.value, startType);
      },
      // A reply without a state keeps the previous one and triggers no queries.
      [commands.state]: ([state]) => {
        startType = state ?? startType;
        if (state) page.sendAll(load());
      },
    },
    optional: [commands.state],
  });

  const startReports = () => postAN.ANSend(`${commands.state},1`);
  function stopReports() {
    if (isLive) postAN.ANSend(`${commands.state},0`);
  }

  onMounted(() => {
    if (!isLive) return;
    startReports();
    if (appType === "3") page.every(pollTime, startReports);
  });
  // The caller also gets this function, so the reports can be stopped before unmount.
  onUnmounted(stopReports);

  return { page, records, alarmItem, isLive, stopReports };
}
