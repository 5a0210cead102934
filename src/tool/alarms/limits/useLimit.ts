import { ref } from "vue";
import { useDevicePage } from "../../kit/useDevicePage.ts";
import { type Limit, type NightLimit, nightLimitSetting, noNightLimit, readLimit, readNightLimit } from "./limits.ts";

/** The talk of a page that reads a limit and then its night limit, and saves both. */
export function useLimit(command: string, nightCommand: string, limitSetting: (limit: Limit) => string[] | null) {
  const limit = ref<Limit>();
  const nightLimit = ref<NightLimit>({ ...noNightLimit });
  let isNightRead = false;

  function clearData() {
    limit.value = undefined;
    nightLimit.value = { ...noNightLimit };
    isNightRead = false;
  }

  /** Rows that were neither read nor changed would cancel the night limit that the recorder has. */
  function nightSetting() {
    const { enable, start, end } = nightLimit.value;
    const isChanged = enable || start !== noNightLimit.start || end !== noNightLimit.end;
    return isNightRead || isChanged ? nightLimitSetting(nightCommand, nightLimit.value) : [];
  }

  const page = useDevicePage({
    queries: () => {
      clearData();
      return [[command, 0]];
    },
    replies: {
      [command]: (fields) => {
        limit.value = readLimit(fields);
        if (!limit.value) return false;
        page.send(nightCommand);
      },
      [nightCommand]: (fields) => {
        const read = readNightLimit(fields);
        if (!read) return;
        nightLimit.value = read;
        isNightRead = true;
      },
    },
    optional: [nightCommand],
    save: () => {
      const day = limit.value && limitSetting(limit.value);
      const night = nightSetting();
      return day && night ? [...day, ...night] : null;
    },
  });

  return { page, limit, nightLimit };
}
