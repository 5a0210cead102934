import { showToast } from "vant";
import { reactive } from "vue";
import { t } from "../../texts.ts";
import { panelForm } from "./panelForm.ts";
import type { CalibFrame } from "./useCalibFrame.ts";

export type Speed = ReturnType<typeof useSpeed>;

/** The speed in km/h that a standing vehicle's algorithms work with. `SpeedPanel.vue` edits it. */
export function useSpeed(frame: CalibFrame, command = "$GPSSIMUSPEED", showsFigure = () => frame.ready.value) {
  const speed = reactive({
    /** Whether the panel is open. */
    speedRight: false,
    /** In the panel's field. */
    speedNum: "",
    /** As last read or sent. */
    speedSave: "0",

    /** Takes the fields of the command's reply. */
    take([value = ""]: string[]) {
      if (/^\d/.test(value)) {
        fill({ speedNum: value });
        speed.speedSave = value;
      }
      // No later reply would end the mask that this one has opened.
      if (showsFigure()) frame.mask(false);
    },

    saveSpeed() {
      const value = Number.parseInt(speed.speedNum, 10);
      if (!(value >= 0 && value <= 120)) return void showToast(t("adas.msg[9]"));
      frame.mask(true);
      speed.speedSave = speed.speedNum;
      speed.speedRight = false;
      fill({ speedNum: speed.speedNum }); // as the recorder will tell it
      frame.change([`${command},${value}`]);
    },
  });
  const fill = panelForm(speed, () => speed.speedRight);
  return speed;
}
