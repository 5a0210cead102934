import { showFailToast } from "vant";
import { computed, reactive, ref } from "vue";
import { withNumber } from "../../../ui/catalogue.ts";
import { isOn, setting } from "../../kit/command.ts";
import { useHandOver } from "../../kit/handOver.ts";
import type { Choice } from "../../kit/rows/choices.ts";
import { type Queries, useDevicePage } from "../../kit/useDevicePage.ts";
import { t } from "../../texts.ts";
import { findInput, functionOf, seeksInput } from "./functions.ts";
import {
  type Input,
  type InputCommands,
  type IoInputRecord,
  inputOf,
  isEventName,
  isWhole,
  readInputs,
  recorderInputs,
  recordOf,
} from "./record.ts";

/** What the user can choose from. */
const choiceLists = ["$SWITCHCHN", "$IOTYPE"];

export type InputEditor = ReturnType<typeof useInputEditor>["editor"];

function readSwitch(entry: string): Choice {
  const [value = "", name = value] = entry.split("*");
  if (name === "No") return { value, text: t("alarmInfo.channelTitle") };
  return { value, text: name === "PollingMode" ? t("alarmInfo.channelColumns3") : name };
}

/**
 * The talk of an input's editor. It edits the input that a list handed over, else the first; the entry types of the
 * lift and the top cover find theirs by its function.
 */
export function useInputEditor(commands: InputCommands, queries: Queries, { entryType = "", isTicked = isOn } = {}) {
  const handed = useHandOver<{ item: IoInputRecord; allAlarm: IoInputRecord[]; index: number }>();
  const index = ref(handed.index ?? 0);
  const records = ref(handed.allAlarm ?? []);
  const functions = ref<string[]>();
  const polarityEntries = ref<string[]>();
  const switches = ref<Choice[]>([]);
  const alarmVideoChannel = ref(0);
  const isPicked = ref(false);
  /** Whether the index is more than a first guess. */
  const isSettled = computed(() => isPicked.value || functions.value !== undefined);
  const hasReply = ref(false);
  const hasRecords = ref(false);

  function formOf(record: IoInputRecord | undefined): Input | undefined {
    if (!isWhole(record, commands)) return undefined;
    const fields = inputOf(record);
    const flag = (code: string) => (isTicked(code) ? "1" : "0");
    return { ...fields, enable: flag(fields.enable), buzzer: flag(fields.buzzer) };
  }

  const input = ref(formOf(handed.item));
  const functionCode = ref("");

  /** A reply without the edited input leaves a filled form as it is, with all that its Save needs. */
  function takeRecords(fields: string[]) {
    hasRecords.value = true;
    const reply = readInputs(fields, commands.separator);
    const form = formOf(reply.records[index.value]);
    if (form || !input.value) {
      alarmVideoChannel.value = reply.alarmVideoChannel;
      records.value = reply.records;
      input.value = form;
    }
    return form !== undefined;
  }

  const entryOf = (entries: string[] | undefined, position: number) =>
    entries?.[position]?.includes("*") ? entries[position] : undefined;
  /** Without an entry the input can be given no function. */
  const functionEntry = computed(() => entryOf(functions.value, index.value));

  function takeFunction() {
    functionCode.value = functionOf(functionEntry.value);
  }

  /** The form changes with the index, or Save would write one input's values over another's. */
  function moveTo(position: number) {
    if (position === index.value) return;
    index.value = position;
    input.value = formOf(records.value[position]);
    takeFunction();
  }

  function takeFunctions(entries: string[]) {
    const found = seeksInput(entryType) && !isPicked.value && findInput(entries, entryType);
    if ((found || functionEntry.value) && !entryOf(entries, found ? found.index : index.value)) return false;
    functions.value = entries;
    if (found) {
      if (!found.isFound) showFailToast(withNumber(t("AlarmInfoTwo.toast[0]"), found.index + 1));
      moveTo(found.index);
    }
    takeFunction();
  }

  const isNameRefused = computed(() => {
    const name = input.value?.eventName ?? "";
    return !isEventName(name) && name !== inputOf(records.value[index.value] ?? []).eventName;
  });

  function save() {
    const received = records.value[index.value];
    const isGuess = seeksInput(entryType) && !isSettled.value;
    if (!input.value || !isWhole(received, commands) || isGuess || isNameRefused.value) return null;
    const allRecords = records.value.with(index.value, recordOf(input.value, received, switches.value));
    const allFunctions =
      functionEntry.value && functionCode.value
        ? functions.value?.with(index.value, `${index.value + 1}*${functionCode.value}`)
        : functions.value;
    const first = setting(commands.records, allRecords, commands.separator);
    const second = functionEntry.value && allFunctions ? setting(commands.functions, allFunctions) : [];
    if (!first || !second) return null;
    // Nothing is read back, and the Save of another input carries this one again.
    records.value = allRecords;
    functions.value = allFunctions;
    return [...first, ...second];
  }

  const heard = (take: (fields: string[]) => unknown) => (fields: string[]) => {
    hasReply.value = true;
    return take(fields);
  };

  const page = useDevicePage({
    queries: () => queries,
    replies: {
      [commands.functions]: heard(takeFunctions),
      [commands.records]: heard(takeRecords),
      $SWITCHCHN: heard((fields) => {
        switches.value = fields.filter(Boolean).map(readSwitch);
      }),
      $IOTYPE: heard((fields) => {
        polarityEntries.value = fields;
      }),
    },
    optional: choiceLists,
    shown: choiceLists,
    draft: () => [input.value, functionCode.value],
    save,
  });

  async function pickInput(position: number) {
    if (!(await page.mayLeave())) return;
    isPicked.value = true;
    moveTo(position);
    page.keepDraft();
    page.sendAll(queries);
  }

  const editor = reactive({
    index,
    input,
    functionCode,
    records,
    switches,
    alarmVideoChannel,
    hasReply,
    hasRecords,
    isNameRefused,
    functionEntry,
    isSettled,
    /** The polarities that the input supports, once the recorder has told them. */
    polarities: computed(() => polarityEntries.value && (polarityEntries.value[index.value] ?? "").split("*").slice(1)),
    pickInput,
  });
  return { page, editor };
}

/** The recorder's editor, as a page and in the pin map's sheet. */
export const useRecorderEditor = (entryType: string) =>
  useInputEditor(
    recorderInputs,
    [
      ["$IOSIGNALTYPEV3", 0],
      ["$SWITCHCHN", 0],
      ["$IOTYPE", 0],
      ["$IOINFO", 500],
    ],
    { entryType, isTicked: (code) => code === "1" },
  );
