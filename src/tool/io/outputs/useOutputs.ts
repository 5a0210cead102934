/*
 * Loads a page's outputs from the reply to one command, and writes the edited rows back under the
 * same command name.
 */
import { ref } from "vue";
import { useDevicePage } from "../../kit/useDevicePage.ts";
import { type AlarmOutputRow, outputsSetting, readOutputs } from "./outputs.ts";

/** The talk of a page of outputs, which asks after `atMs`. */
export function useOutputs(command: string, atMs = 0) {
  const alarmList = ref<AlarmOutputRow[]>();
  const page = useDevicePage({
    queries: () => [[command, atMs]],
    replies: {
      [command]: (fields) => {
        const outputs = readOutputs(fields);
        // An unreadable reply leaves the list as it was.
        if (!outputs) return false;
        alarmList.value = outputs;
      },
    },
    // Until a list has been read there is no setting to send.
    save: () => (alarmList.value ? outputsSetting(command, alarmList.value) : null),
  });
  return { page, alarmList };
}
