import { reactive } from "vue";
import { panelForm } from "../frame/panelForm.ts";
import { FISHEYE, type Options, ORDINARY, optionsSetting, readOptions, startOptions } from "./options.ts";

export type BsdOptions = ReturnType<typeof useOptions>;

/** The option form of a camera, and with it the mode in which its zones are drawn and dragged. */
export function useOptions(name: string) {
  /** The last reply's object, and the form as that has it. */
  let optionOriginObj: Record<string, unknown> = {};
  let stored: Options | undefined;

  const options = reactive({
    isOpen: false,
    optionObj: { ...startOptions },
    ordinaryDir: 0,
    /** The two advanced modes are the page's own; the recorder knows nothing of them. */
    isHighMode: false,
    isOrdinaryHighMode: false,
    /** The right-turn link as it was told or sent last, whatever its switch in the panel shows. */
    link: false,

    take(values: Record<string, unknown>) {
      optionOriginObj = values;
      stored = readOptions(values, options.optionObj);
      fill(stored);
      if (values.nAttachTurnRightLight !== undefined) options.link = stored.rightAttach;
      options.ordinaryDir = Number(values.nCarDirectionInImage);
      if (values.nBsdCameraType === ORDINARY) options.isHighMode = false;
      if (values.nBsdCameraType === FISHEYE) options.isOrdinaryHighMode = false;
    },

    /** The right-turn link comes with other replies too. */
    takeLink(rightAttach: boolean): void {
      options.link = rightAttach;
      fill({ rightAttach });
    },

    chooseType(cameraType: number) {
      if (cameraType === options.optionObj.cameraType) return;
      const cameraPosition = cameraType === stored?.cameraType ? stored.cameraPosition : 0;
      Object.assign(options.optionObj, { cameraType, cameraPosition });
    },

    setting: (): string | null => (stored ? optionsSetting(name, options.optionObj, stored, optionOriginObj) : null),
  });
  const fill = panelForm(options.optionObj, () => options.isOpen);
  return options;
}
