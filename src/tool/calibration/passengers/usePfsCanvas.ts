import { showToast } from "vant";
import { reactive, ref, shallowRef, watch } from "vue";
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

/** What the panel sets for a counter; null while the recorder hasn't told it and the user hasn't chosen it. */
type Choice = Record<"direct" | "mode", number | null>;
const unknown: Choice = { direct: null, mode: null };
/** What was chosen, and for the rest what the counter has. */
const inFull = ({ direct, mode }: Choice, zone: Zone) => ({
  direct: direct ?? zone.direct,
  mode: mode ?? zone.originMode,
});

/** The canvas of the passenger counters and its talk with the recorder. Each counter has a camera and a zone. */
export function usePfsCanvas() {
  const dataType: DataType = getProjectId()?.includes(multipointFunction) ? "new" : "origin";
  const chnList = shallowRef<string[]>([]);
  /** As chosen in the panel; only a Save acts on it. */
  const option = reactive({ chn: "", ...unknown });
  const settingShow = ref(false);
  const fill = panelForm(option, () => settingShow.value);
  /** Until the first Save, every reading starts with the first counter. */
  let isFirst = true;
  /** A zone reply names no camera: it counts only when the page has asked for the one that it shows. */
  let askedChannel: number | undefined;
  /** In canvas pixels; undefined until that of the shown camera has been read. */
  const zone = shallowRef<Zone>();
  /** What was saved before that: it goes to the recorder with the zone. */
  let due: typeof option | undefined;
  /** What was saved last. The panel shows it until it has been read back. */
  let saved: typeof option | undefined;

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

  /** What another camera has is known only once that is shown. */
  function fillChoice() {
    const { direct, mode } = saved?.chn === option.chn ? saved : unknown;
    fill(zone.value && isOnScreen(option.chn) ? inFull({ direct, mode }, zone.value) : { direct, mode });
  }
  watch(() => option.chn, fillChoice);

  function showChannel(chn: string) {
    if (isOnScreen(chn)) return;
    zone.value = undefined;
    frame.showChannel(Number(chn) - 1, pause);
  }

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
      if (!due) saved = undefined; // what is still due can't be in this zone
      fillChoice();
      frame.drag.end();
    });
    if (!due || !frame.holdsFigure()) return;
    const setting = isOnScreen(due.chn) ? setSendParam(due) : null;
    due = undefined;
    frame.save(() => setting);
    frame.refreshLater(pause);
  }

  /** The setting of the zone on the canvas; null where its outline has no place for the figure of another mode. */
  function setSendParam(choice: typeof option): string[] | null {
    if (!zone.value) return null;
    const { quad, line, originMode } = zone.value;
    const { direct, mode } = inFull(choice, zone.value);
    const figure = Object.is(mode, originMode) ? line : defaultFigure(quad, mode);
    if (!figure) return null;
    const stored = scaleZone({ quad, line: figure, originMode: mode, direct }, "large", frame.scaleObj.value);
    return zoneSetting(choice.chn, stored, dataType);
  }

  /** The next Save is for the shown camera again. The panel closes first, as an open one keeps what was chosen in it. */
  function stayOnChannel() {
    settingShow.value = false;
    fill({ chn: String(frame.currentChnnel.value + 1) });
  }

  /** The zone on the canvas is that of its own camera: what is chosen for another one waits for the zone of that. */
  async function saveOption() {
    const choice = { ...option };
    const { chn, direct, mode } = choice;
    if (!chn) return frame.change(null);
    const isOther = !isOnScreen(chn);
    if (isOther && !(await frame.mayLeave())) return stayOnChannel();
    isFirst = false;
    showChannel(chn);
    const hasChoice = (direct ?? mode) !== null;
    if (frame.holdsFigure()) {
      const setting = setSendParam(choice);
      if (!setting) return;
      frame.save(() => setting);
    } else if (!zone.value && (isOther || hasChoice)) {
      due = hasChoice ? choice : undefined;
      if (due) frame.edit();
    } else return frame.change(null);
    saved = choice;
    fill(choice); // and not for a camera that is chosen next
    settingShow.value = false;
    frame.refreshLater(pause);
  }

  return { frame, dataType, chnList, option, settingShow, saveOption };
}
