import { showToast } from "vant";
import { reactive, ref, shallowRef } from "vue";
import { getProjectId } from "../../kit/functionIds.ts";
import { t } from "../../texts.ts";
import { panelForm } from "../frame/panelForm.ts";
import type { Shape } from "../frame/shapes.ts";
import { useCalibFrame } from "../frame/useCalibFrame.ts";
import { type DataType, readChannels, readZone, scaleZone, zoneQuery, zoneSetting } from "./commands.ts";
import { defaultFigure, moveHandle, pickHandle, type Zone, zoneShapes } from "./zone.ts";

const multipointFunction = "336";
/** From a Save to the next reading, and from the end of one camera's picture to the start of another's. */
const pause = 1000;

/** The canvas of the passenger counters and its talk with the recorder. Each counter has a camera and a zone. */
export function usePfsCanvas() {
  const dataType: DataType = getProjectId()?.includes(multipointFunction) ? "new" : "origin";
  const chnList = shallowRef<string[]>([]);
  /** As chosen in the panel; only a Save acts on it. */
  const option = reactive({ chn: "", direct: 0, mode: 2 });
  const settingShow = ref(false);
  const fill = panelForm(option, () => settingShow.value);
  /** Until the first Save, every reading starts with the first counter. */
  let isFirst = true;
  /** A zone reply names no camera: it counts only when the page has asked for the one that it shows. */
  let askedChannel: number | undefined;
  /** In canvas pixels. */
  const zone = shallowRef<Zone>();

  const frame = useCalibFrame({
    first: { delay: 500, run: reGetData },
    load: reGetData,
    retry: { every: 300, tries: 3, run: reGetData },
    leave: { delay: 100, back: false },
    replies: { $AJSPFSINFO: takeChannels, [`${zoneQuery[dataType]},`]: getCanvasData },
    draw: (): Shape[] => (zone.value && frame.ready.value ? zoneShapes(zone.value, frame.size.value) : []),
    drag(start) {
      const activeDrag = zone.value && pickHandle(zone.value, start);
      if (!activeDrag) return undefined;
      return (touch): void => {
        zone.value &&= moveHandle(zone.value, activeDrag, touch, frame.size.value);
      };
    },
  });

  const isOnScreen = (chn: string): boolean => Number(chn) === frame.currentChnnel.value + 1;
  const showChannel = (chn: string): void => frame.showChannel(Number(chn) - 1, pause);

  function reGetData() {
    frame.send("$AJSPFSINFO");
  }

  function takeChannels(fields: string[]) {
    chnList.value = readChannels(fields);
    const chn = (isFirst ? undefined : chnList.value.find(isOnScreen)) ?? chnList.value[0];
    if (!chn) return void showToast(t("PFC.msg1"));
    fill({ chn });
    showChannel(chn);
    askedChannel = frame.currentChnnel.value;
    frame.send(`${zoneQuery[dataType]},${chn}`);
  }

  function getCanvasData(fields: string[]) {
    const received = readZone(fields, dataType);
    if (!received || askedChannel !== frame.currentChnnel.value) return;
    frame.mask(false);
    frame.show(() => {
      zone.value = scaleZone(received, "small", frame.scaleObj.value);
      fill({ direct: received.direct, mode: received.originMode });
      frame.drag.end();
    });
  }

  /** False when nothing could be sent. */
  function saveZone(): boolean {
    const { chn, direct, mode } = option;
    if (!zone.value || !frame.holdsFigure()) {
      frame.change(null);
      return false;
    }
    const { quad, originMode } = zone.value;
    const line = Object.is(mode, originMode) ? zone.value.line : defaultFigure(quad, mode);
    if (!line) return false;
    const stored = scaleZone({ quad, line, originMode: mode, direct }, "large", frame.scaleObj.value);
    frame.save(() => zoneSetting(chn, stored, dataType));
    return true;
  }

  /** With another camera chosen it only goes over to that one: the zone on the canvas isn't its zone. */
  function saveOption() {
    if (!option.chn) return frame.change(null);
    isFirst = false;
    if (!isOnScreen(option.chn)) showChannel(option.chn);
    else if (!saveZone()) return;
    settingShow.value = false;
    frame.refreshLater(pause);
  }

  return { frame, dataType, chnList, option, settingShow, saveOption };
}
