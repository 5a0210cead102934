import { onScopeDispose, ref, shallowRef } from "vue";
import { lookupOf, toVehicle } from "../../protocol/platform/lookup.ts";
import type { ChosenVehicle } from "../host/carStore.ts";
import { toast } from "../kit/toasts.ts";
import { carApi } from "../platform/carApi.ts";
import { errorText, t } from "../texts/catalogue.ts";

const TIMEOUT = 15_000;

/** Finds vehicles by plate, serial number or device id. The newest query counts. */
export function useVehicleSearch() {
  const results = shallowRef<ChosenVehicle[]>([]);
  const isSearching = ref(false);
  /** Why the last query has found nothing. */
  const refusal = ref("");
  function notFound(reason = t("car.noSearchDevice")) {
    isSearching.value = false;
    refusal.value = reason;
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
    const own = setTimeout(notFound, TIMEOUT, t("car.timeout"));
    watchdog = own;
    isSearching.value = true;
    results.value = [];
    const { deviceNodeList = [], errCode = 0 } = (await carApi.getDeviceDetail(lookupOf(text))) || {};
    if (watchdog !== own) return;
    clearTimeout(own);
    isSearching.value = false;
    results.value = deviceNodeList.map(toVehicle);
    if (deviceNodeList.length === 0) notFound(errorText(errCode));
  }

  return { results, isSearching, refusal, query };
}
