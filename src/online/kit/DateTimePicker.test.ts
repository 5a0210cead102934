// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { mounted } from "../../../test/mounted.ts";
import DateTimePicker from "./DateTimePicker.vue";

// biome-ignore format: a case each
test.each([
  ["a leap day in another year", "YYYY-MM-DD HH:MM:SS", "2024-02-29 10:00:07", [1, 4], "2023-02-28 10:00:07"],
  ["the 31st in April", "YYYY-MM-DD HH:MM", "2025-01-31 08:02:00", [2, 4], "2025-04-30 08:02"],
  ["a day that the month lacks", "YYYY-MM-DD", "2025-02-30", [], "2025-02-01"],
  ["a year out of range, without a time", "YYYY-MM-DD HH:MM", "1999-09-10", [], "2020-09-10 00:00"],
])("%s", async (_, pickerType, pickerData, [column, entry], confirmed) => {
  const onPickerConfirm = vi.fn();
  // The range makes the year column begin at 2020, so its fourth entry is 2023, and it lifts 1999
  // to 2020.
  const props = { timePicker: true, pickerType, pickerData, yearRange: [2020, 2030], onPickerConfirm };
  const { tap } = mounted(DateTimePicker, props);
  // Rows with an empty pair confirm untouched, which tests how the given text alone is read.
  if (column) await tap(`.van-picker-column:nth-child(${column}) li:nth-child(${entry})`);
  await tap(".van-picker__confirm");
  // Retries until the handler has been called, as the confirmation may follow the tap late.
  await vi.waitFor(() => expect(onPickerConfirm).toHaveBeenCalledWith(confirmed));
});
