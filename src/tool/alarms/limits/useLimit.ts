import { computed, ref, watch } from "vue";
import { useDevicePage } from "../../kit/useDevicePage.ts";
import { type Limit, type NightLimit, nightLimitSetting, noNightLimit, readLimit, readNightLimit } from "./limits.ts";

/** The talk of a page that reads a limit and then its night limit, and saves both. */
export function useLimit(
  command: string,
  nightCommand: string,
  limitSetting: (limit: Limit) => string[] | null,
  readFields = readLimit,
) {
  const limit = ref<Limit>();
  const nightLimit = ref<NightLimit>({ ...noNightLimit });
  /** Rows that were neither read nor changed would cancel the night limit that the recorder has. */
  const isNightKnown = ref(false);
  watch(
    nightLimit,
    () => {
      isNightKnown.value = true;
    },
    { deep: true, flush: "sync" },
  );

  function clearData() {
    limit.value = undefined;
    nightLimit.value = { ...noNightLimit };
    isNightKnown.value = false;
  }

  const page = useDevicePage({
    queries: () => {
      clearData();
      return [[command, 0]];
    },
    replies: {
      [command]: (fields) => {
        const read = readFields(fields);
        if (!read) return false;
        limit.value = read;
        page.sendAll([[nightCommand, 0]]);
      },
      [nightCommand]: (fields) => {
        const read = readNightLimit(fields);
        if (read && !isNightKnown.value) nightLimit.value = read;
      },
    },
    // It holds up nothing: its rows come with it.
    optional: [nightCommand],
    shown: [nightCommand],
    draft: () => limit.value && [limit.value, nightLimit.value],
    save: () => {
      const day = limit.value && limitSetting(limit.value);
      const night = isNightKnown.value ? nightLimitSetting(nightCommand, nightLimit.value) : [];
      return day && night ? [...day, ...night] : null;
    },
  });

  /** Until its reply has come, or stays out, there is nothing to show of the night. */
  const hasNight = computed(() => isNightKnown.value || page.isOverdue.value);

  return { page, limit, nightLimit, hasNight };
}
