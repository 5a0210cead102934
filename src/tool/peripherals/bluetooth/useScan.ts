import { onBeforeUnmount, ref } from "vue";
import { provideCallback } from "../../host/answers.ts";
import { postAN } from "../../host/postAN.ts";
import { useCarStore } from "../../stores.ts";

const SCAN_EVENT = 4;

function readDevices(report: unknown): string[] | undefined {
  try {
    const devices: unknown = typeof report === "string" ? JSON.parse(report) : report;
    return Array.isArray(devices) ? devices.map(String) : undefined;
  } catch {
    return undefined;
  }
}

/** The phone's Bluetooth scan. Once started, it runs until the page is left. */
export function useScan() {
  const store = useCarStore();
  const found = ref<string[]>([]);

  const withdraw = provideCallback("callJSResult_getBlueTooth", (code, report) => {
    const devices = code === 200 && readDevices(report);
    if (!devices) return;
    // A report without devices brings back those that were found last.
    if (devices.length > 0) store.macList = devices;
    found.value = store.macList;
  });

  onBeforeUnmount(() => {
    withdraw();
    postAN.ANSetOtherData({ type: 0 }, SCAN_EVENT);
  });

  return { found, start: () => postAN.ANSetOtherData({ type: 1 }, SCAN_EVENT) };
}
