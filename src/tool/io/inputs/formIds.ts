/** The element ids of the input form's rows, as the rows take them. Each page that holds the form has its own. */
export interface FormIds {
  function: Ids;
  /**
   * The sheet's set leaves out this and the buzzer.
   */
  enable?: Ids;
  buzzer?: Ids;
  eventName?: Ids;
  /**
   * Each set here gives two ids, one for each option.
   */
  type: Ids & { optionIds: string[] };
  logical: Ids & { optionIds: string[] };
  screenChannel: Ids;
  /**
   * The unit's set names the text of the unit of time instead of the field.
   */
  delay: Ids & { unitId?: string };
  reportType: Ids;
  captureMode: Ids;
  shotCount: Ids;
  shotInterval: Ids;
  /**
   * The lift's set leaves out all three masks.
   */
  recordMask?: TickIds;
  captureMask?: TickIds;
  outputMask?: TickIds;
  /** By kind: 1 report type, 2 capture mode, 3 screen switch, 4 function. */
  picker(kind: number): { pickerId: string; popupId?: string };
}

/**
 * Everything is optional, as the sets differ in which elements of a row they name.
 */
interface Ids {
  id?: string;
  cellId?: string;
  labelId?: string;
  name?: string;
}
/**
 * Bits count from 0: ticking "alarmInfo-chn-checkbox9" adds 512, which is 2 to the 9th, to the
 * mask.
 */
type TickIds = Ids & { tickId(bit: number): string };

/**
 * Nothing is put between the two parts, so a start has to bring its own separator:
 * "-btn-capture-channel_" and bit 3 give "-btn-capture-channel_3".
 */
const ticks = (start: string) => ({ tickId: (bit: number) => start + bit });

/** What the recorder's editor has both as a page and in the pin map's sheet. */
const shared = {
  type: { optionIds: ["alarmInfo-radio1", "alarmInfo-radio2"] },
  logical: { optionIds: ["alarmInfo-radio3", "alarmInfo-radio4"] },
  recordMask: ticks("alarmInfo-chn-checkbox"),
  captureMask: ticks("alarmInfo-catchChn-checkbox"),
  outputMask: ticks("alarmInfo-output-checkbox"),
  // Kind 3, the screen switch, gives "alarmInfo-picker3".
  picker: (kind: number) => ({ pickerId: `alarmInfo-picker${kind}` }),
};

/**
 * Takes the shared parts one by one to add a cell id to each, so a part added to the shared ones
 * has to be entered here too.
 */
export const pageIds: FormIds = {
  function: { id: "-btn-function" },
  enable: { name: "enable" },
  buzzer: { name: "buzzer" },
  eventName: { id: "-field-eventName" },
  type: { ...shared.type, cellId: "-cell-type" },
  logical: { ...shared.logical, cellId: "-cell-logical" },
  screenChannel: { id: "-btn-screenChannel" },
  delay: { id: "-field-delay" },
  reportType: { id: "-btn-reportType" },
  captureMode: { id: "-btn-captureMode" },
  shotCount: { id: "-field-captureCount" },
  shotInterval: { id: "-field-captureInterval" },
  recordMask: { ...shared.recordMask, cellId: "-cell-videoChannel" },
  captureMask: { ...shared.captureMask, cellId: "-cell-catchChannel" },
  outputMask: { ...shared.outputMask, cellId: "-cell-alarmOutput" },
  picker: shared.picker,
};

/**
 * The shared parts are spread first, so an entry below would win over a shared one of the same
 * name.
 */
export const sheetIds: FormIds = {
  ...shared,
  function: { id: "-btn-function" },
  eventName: { id: "-btn-event-name" },
  screenChannel: { id: "-btn-screen-channel" },
  delay: { id: "-btn-delay" },
  reportType: { id: "-btn-report-type" },
  captureMode: { id: "-btn-capture-mode" },
  shotCount: { id: "-btn-capture-count" },
  shotInterval: { id: "-btn-capture-interval" },
};

/**
 * Shares nothing with the recorder's other sets, as its ids have their own start.
 */
export const liftIds: FormIds = {
  function: { id: "-btn-function" },
  enable: { id: "alarmIoInfo-checkbox1" },
  buzzer: { id: "alarmIoInfo-checkbox2" },
  eventName: { id: "-btn-event-name-input" },
  type: { optionIds: ["alarmIoInfo-radio1", "alarmIoInfo-radio2"] },
  logical: { optionIds: ["alarmIoInfo-radio3", "alarmIoInfo-radio4"] },
  screenChannel: { id: "-btn-screenChannel" },
  delay: { id: "-btn-delay-input" },
  reportType: { id: "-btn-reportType" },
  captureMode: { id: "-btn-captureMode" },
  shotCount: { id: "-btn-capture-count-input" },
  shotInterval: { id: "-btn-capture-interval-input" },
  // The same id for each kind, so it doesn't tell which list is open.
  picker: () => ({ pickerId: "alarmIoInfo-picker" }),
};

/**
 * Has no event name, unlike the other three sets.
 */
export const unitIds: FormIds = {
  function: { id: "-btn-function" },
  enable: { name: "enable" },
  buzzer: { name: "buzzer" },
  type: { optionIds: ["-btn-mainType", "-btn-subType"] },
  logical: { optionIds: ["-btn-logical-normal", "-btn-logical-reverse"] },
  screenChannel: { id: "-btn-screen-channel" },
  delay: { unitId: "-lang-delay-unit" },
  reportType: { id: "-btn-report-type" },
  captureMode: { id: "-btn-capture-mode" },
  shotCount: { id: "-btn-capture-count" },
  shotInterval: { id: "-btn-capture-interval" },
  recordMask: ticks("-btn-alarm-video-channel_"),
  captureMask: ticks("-btn-capture-channel_"),
  outputMask: ticks("-btn-alarm-output_"),
  // Here the popup around the picker has an id as well, and again the kind makes no difference.
  picker: () => ({ pickerId: "-btn-picker", popupId: "-btn-picker-popup" }),
};
