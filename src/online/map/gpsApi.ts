import { services } from "../../protocol/platform/services.ts";
import { decodeSparse } from "../../protocol/platform/sparse.ts";
import { callService, http } from "../platform/http.ts";
import { decodeGpsRecord } from "./record/decode.ts";
import { fillSensorNames } from "./record/sensors.ts";

type Vehicles = { deviceId: string[] };

export const getDevicesAttribute = async (params: Vehicles) => (await callService("getDevicesAttribute", params)) || {};

export async function getDeviceLastGpsCache(params: Vehicles) {
  const reply = (await callService("getDeviceLastGpsCache", params)) || {};
  fillSensorNames(reply.sensorConfig, reply.gpsInfo);
  return reply;
}

/** The vehicle's last positions, decoded; nothing when the platform has none. */
async function getLastGps(deviceId: string) {
  const { gpsInfo } = await getDeviceLastGpsCache({ deviceId: [deviceId] });
  return gpsInfo?.length ? gpsInfo.map(decodeGpsRecord) : undefined;
}

async function getCarLastGpsInfo(deviceId: string, devMaxChn: number) {
  const [record] = (await getLastGps(deviceId)) ?? [];
  return { info: record && { ...record, devMaxChn } };
}

/** The last position of the vehicle that a piece of HTML names, preferably by digits, in one of its paragraphs. */
async function getDeviceInfo(html: string, devices: { deviceName?: string; deviceId?: string; devMaxChn?: number }[]) {
  const paragraphs = [...html.matchAll(/<p(?:\s[^>]*)?>(.*?)<\/p>/gs)].map(([, content = ""]) => content);
  const name = paragraphs.find((content) => /^\d+$/.test(content)) ?? paragraphs[0];
  if (name === undefined) return "";
  const { deviceId = "", devMaxChn = 0 } = devices.findLast(({ deviceName }) => deviceName === name) ?? {};
  return { ...(await getCarLastGpsInfo(deviceId, devMaxChn)), deviceId };
}

/** A vehicle's records between two local times, as the platform sends them. */
const getTrickPlayInfo = async (deviceid: string, startime: string, endtime: string) =>
  (await http.post({ ...services.searchDeviceFullGps, params: { deviceid, startime, endtime }, read: decodeSparse })) ||
  {};

export const useGpsApi = () => ({ getLastGps, getDeviceInfo, getCarLastGpsInfo, getTrickPlayInfo });
