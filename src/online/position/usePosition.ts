import { onBeforeUnmount, onMounted, shallowRef, watch } from "vue";
import type { DevicesAttributeInfo } from "../../protocol/platform/gen/platform_pb.ts";
import { useOnlineCarStore } from "../host/carStore.ts";
import { useOnlineUserStore } from "../host/userStore.ts";
import { closeToast, showLongLoading, showProgress } from "../kit/toasts.ts";
import { getDeviceLastGpsCache, getDevicesAttribute } from "../map/gpsApi.ts";
import { decodeGpsRecord } from "../map/record/decode.ts";
import type { DecodedRecord } from "../map/record/gpsRecord.ts";
import { t } from "../texts/catalogue.ts";

export const REFRESH_SECONDS = 10;

/** Follows the chosen vehicle for as long as the page is shown. */
export function usePosition(onFetched: () => void) {
  const car = useOnlineCarStore();
  const user = useOnlineUserStore();
  const attributes = shallowRef<Partial<DevicesAttributeInfo>>({});
  const record = shallowRef<DecodedRecord>();
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** Counts the loads; the answers to an earlier one are dropped. */
  let chain = 0;

  function endChain() {
    clearTimeout(timer);
    return ++chain;
  }

  async function loadDevice() {
    const { deviceId } = car.deviceData;
    if (!deviceId) return;
    const own = endChain();
    showLongLoading(t("rtl.loading"));
    const { deviceLists } = await getDevicesAttribute({ deviceId: [deviceId] });
    if (own !== chain) return;
    attributes.value = deviceLists?.[0] ?? attributes.value;
    showProgress(t("rtl.loading"), 0);
    await pollPosition(deviceId, own);
    if (own === chain) closeToast();
  }

  async function pollPosition(deviceId: string, own: number) {
    const { gpsInfo } = await getDeviceLastGpsCache({ deviceId: [deviceId] });
    if (own !== chain) return;
    onFetched();
    timer = setTimeout(() => pollPosition(deviceId, own), REFRESH_SECONDS * 1000);
    record.value = gpsInfo?.[0] && decodeGpsRecord(gpsInfo[0]);
  }

  onMounted(loadDevice);
  watch(
    () => car.deviceData.deviceId,
    () => {
      attributes.value = {};
      record.value = undefined;
    },
  );
  watch(() => car.deviceData, loadDevice, { deep: true });
  watch(
    () => user.serverList,
    (servers) => servers.length > 0 && loadDevice(),
  );
  onBeforeUnmount(() => {
    endChain();
    closeToast();
  });

  return { attributes, record };
}
