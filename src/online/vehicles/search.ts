import { onScopeDispose, ref, shallowRef } from "vue";
import { getDeviceIdKind, toDeviceSearchKey } from "../../protocol/platform/serialNumber.ts";
import type { ChosenVehicle } from "../host/carStore.ts";
import { toast } from "../kit/toasts.ts";
import { carApi } from "../platform/carApi.ts";
import { errorText, t } from "../texts/catalogue.ts";

const TIMEOUT = 15_000;
const OLD_SERIAL_NUMBER = 3;

function requestFor(text: string) {
  const kind = getDeviceIdKind(text);
  if (kind === "old") return { identifier: text, identifierType: OLD_SERIAL_NUMBER };
  return { identifier: kind === "new" ? (toDeviceSearchKey(text) ?? undefined) : text };
}

/** Finds vehicles by plate, serial number or device id. The newest query counts. */
export function useVehicleSearch() {
  const results = shallowRef<ChosenVehicle[]>([]);
  const isSearching = ref(false);
  function notFound(reason = t("car.noSearchDevice")) {
    isSearching.value = false;
    toast(reason);
  }
  let watchdog: ReturnType<typeof setTimeout> | undefined;

  // Neither the wait nor a late reply may speak up on the page that comes next.
  onScopeDispose(() => {
    clearTimeout(watchdog);
    watchdog = undefined;
  });

  async function query(text: string) {
    clearTimeout(watchdog);
    const own = setTimeout(notFound, TIMEOUT);
    watchdog = own;
    isSearching.value = true;
    results.value = [];
    const { deviceNodeList = [], errCode = 0 } = (await carApi.getDeviceDetail(requestFor(text))) || {};
    if (watchdog !== own) return;
    clearTimeout(own);
    isSearching.value = false;
    results.value = deviceNodeList.map(({ $typeName, maxChn, current, ...namesAndStates }) => ({
      ...namesAndStates,
      devMaxChn: maxChn,
      deviceId: current?.nodeName,
      nodeId: current?.nodeId,
    }));
    if (deviceNodeList.length === 0) notFound(errorText(errCode));
  }

  return { results, isSearching, query };
}
