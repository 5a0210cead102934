/*
 * Gathers what the cards show of one vehicle into a single reactive object. A watcher blanks it
 * when the vehicle or the number of servers changes, ends the former follower and starts a new
 * one. That follower asks for the attributes until it has them and for the position in a loop, and
 * turns each decoded record into status, driver and coordinates. The same small functions give the
 * blank values when they are called without a record.
 */
import dayjs from "dayjs";
import { reactive, watch } from "vue";
import type { DevicesAttributeInfo } from "../../../protocol/platform/gen/platform_pb.ts";
import { DATE_TIME } from "../../../protocol/platform/time.ts";
import { useOnlineUserStore } from "../../host/userStore.ts";
import { formatDuration } from "../../kit/dates.ts";
import { getDeviceLastGpsCache, getDevicesAttribute } from "../../map/gpsApi.ts";
import { decodeGpsRecord } from "../../map/record/decode.ts";
import { type DecodedRecord, isSet } from "../../map/record/gpsRecord.ts";
import { reverseGeocode } from "../../map/reverseGeocode.ts";

export const MISSING = "--";
const STATUS_KEYS = ["acc", "gps", "net", "record"] as const;

const POLL = 10_000;
const NETWORK_ITEM = 48;

/**
 * Without a record every item of `list` is ok, so nothing looks faulty before the first position
 * arrives.
 */
export function statusOf(record?: DecodedRecord) {
  const { alarm = "", alarmVideo = "", alarmDisk = "" } = record ?? {};
  // The first text that isn't blank wins: with " ", "Lens covered" and "Disk full" it is "Lens
  // covered".
  const alarmText = [alarm, alarmVideo, alarmDisk].find((text) => text.trim()) ?? "";
  // A missing item and an empty content both give 0, which counts as no network.
  const [network = 0] = record?.additionInfo?.find((item) => item.gpsAdditionId === NETWORK_ITEM)?.gpsAdditionCtn ?? [];
  const ok = {
    acc: record?.accStatus === 1,
    gps: isSet(record?.deviceIsLocated),
    net: network > 0,
    record: !alarmVideo,
  };
  return {
    online: isSet(record?.deviceState),
    icon: record?.icon ?? "",
    hasAlarm: alarmText !== "",
    alarmText,
    alarms: { alarm, alarmVideo, alarmDisk },
    list: STATUS_KEYS.map((key) => ({ key, ok: !record || ok[key] })),
  };
}

/**
 * `||` rather than `??`, since an empty text must show as missing too.
 */
const deviceOf = (attribute: Partial<DevicesAttributeInfo> = {}) => ({
  terminalId: attribute.deviceId || MISSING,
  terminalModel: attribute.deviceModel || MISSING,
  sn: attribute.deviceSn || MISSING,
  imei: attribute.imei || MISSING,
  sfVersion: attribute.sfVersion || MISSING,
});

const driverOf = ({ driverName, driverCardTime, driverOperationDuration }: Partial<DecodedRecord> = {}) => ({
  name: driverName || MISSING,
  checkinTime: driverCardTime ? dayjs.unix(driverCardTime).format(DATE_TIME) : MISSING,
  workTime: driverOperationDuration ? formatDuration(driverOperationDuration) : MISSING,
});

const degrees = (value?: number) => (value ? value.toFixed(6) : MISSING);

/**
 * Makes new objects at each call, because the result is written to: a shared `location` would keep
 * the former vehicle's address.
 */
const noData = () => ({
  device: deviceOf(),
  attribute: {} as Partial<DevicesAttributeInfo>,
  status: statusOf(),
  location: { address: MISSING, lat: MISSING, lng: MISSING },
  driver: driverOf(),
});

/** What the cards show of a vehicle: its attributes, read once, and its last position, read again and again. */
export function useDeviceCardData(deviceId: () => string) {
  const user = useOnlineUserStore();
  const data = reactive(noData());

  // Vue runs the cleanup before the next change is handled and when the watcher stops, so two
  // followers never write to `data` in turn.
  watch(
    [deviceId, () => user.serverList.length],
    ([id, servers], _, onCleanup) => {
      Object.assign(data, noData());
      if (id && servers > 0) onCleanup(follow(id));
    },
    { immediate: true },
  );

  /** Until the returned function is called. */
  function follow(id: string) {
    const request = { deviceId: [id] };
    let isCurrent = true;
    let wantsAttributes = true;
    let isLookingUp = false;
    let lookedUp = "";
    let timer: ReturnType<typeof setTimeout> | undefined;

    async function loadAttributes() {
      if (!wantsAttributes) return;
      // Cleared before the request, so that a poll meanwhile doesn't ask twice; an empty answer
      // sets it again for the next poll.
      wantsAttributes = false;
      const [attribute] = (await getDevicesAttribute(request)).deviceLists ?? [];
      if (attribute && isCurrent) Object.assign(data, { attribute, device: deviceOf(attribute) });
      else wantsAttributes = true;
    }

    async function lookUp({ lon, lat }: DecodedRecord) {
      // A place counts as looked up even if it gave no address, so a parked vehicle isn't asked
      // about at every poll.
      if (!lon || !lat || isLookingUp || lookedUp === `${lon},${lat}`) return;
      isLookingUp = true;
      const address = await reverseGeocode(lon, lat);
      isLookingUp = false;
      lookedUp = `${lon},${lat}`;
      if (address && isCurrent) data.location.address = address;
    }

    async function poll() {
      const [position] = (await getDeviceLastGpsCache(request)).gpsInfo ?? [];
      if (!isCurrent) return;
      // Set after the answer, so that polls don't overlap, and before the decoding, so that a
      // record that throws doesn't end them.
      timer = setTimeout(poll, POLL);
      loadAttributes();
      if (!position) return;
      const record = decodeGpsRecord(position);
      Object.assign(data, { status: statusOf(record), driver: driverOf(record) });
      Object.assign(data.location, { lat: degrees(record.lat2), lng: degrees(record.lon2) });
      lookUp(record);
    }

    loadAttributes();
    poll();
    return () => {
      // Clearing the timer isn't enough: a request under way would set a new one when its answer
      // comes.
      isCurrent = false;
      clearTimeout(timer);
    };
  }

  return data;
}
