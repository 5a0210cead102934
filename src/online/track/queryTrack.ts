import dayjs from "dayjs";
import { useOnlineCarStore } from "../host/carStore.ts";
import type { Span } from "../kit/span.ts";
import { closeToast, showLongLoading, toast } from "../kit/toasts.ts";
import { useGpsApi } from "../map/gpsApi.ts";
import { t } from "../texts/catalogue.ts";
import { prepareTrack, type Track } from "./track.ts";

/** In whole days; what is left over doesn't count. */
const LONGEST_SPAN = 3;

/** Loads the chosen vehicle's track for the span that the form has left; without one it tells the user why. */
export async function queryTrack(visit: AbortSignal): Promise<Track | undefined> {
  const { startTime = "", endTime = "" }: Partial<Span> = JSON.parse(sessionStorage.getItem("formData") ?? "{}");
  if (dayjs(endTime).diff(startTime, "day") > LONGEST_SPAN) return void toast(t("trickPlay.notOverThreeDays"));

  showLongLoading(t("car.loading"));
  visit.onabort = () => closeToast();
  const reply = await useGpsApi().getTrickPlayInfo(useOnlineCarStore().deviceId, startTime, endTime);
  if (visit.aborted) return;
  visit.onabort = null;
  if (!reply.statuscode || !reply.gpsInfo?.length) return void toast(t("trickPlay.trickDataFail"));
  closeToast();
  return prepareTrack(reply.gpsInfo, reply.sensorConfig);
}
