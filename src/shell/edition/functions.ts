import { type Title, titled } from "./titles.ts";

/** A function of the menus with the permit under which the platform grants it. */
export interface FuncRow {
  title: string;
  /** Switched on in the permission editor. */
  checked: boolean;
  funcId: string;
  /** Absent where no permit gates the function. */
  permitId?: number;
}
export interface FuncGroup {
  title: string;
  children: FuncRow[];
}

const row = (title: Title, funcId: string, permitId?: number, checked = true): FuncRow =>
  titled(title, { checked, funcId, ...(permitId && { permitId }) });
const group = (title: Title, children: FuncRow[]): FuncGroup => titled(title, { children });

/** The search bar and the vehicle pages. */
export const commonFuncs: FuncRow[] = [
  row("permission.30002", "00", 30002),
  row("permission.30003", "01", 30003),
  row("permission.30068", "06", 30068),
  row("permission.30069", "07", 30069),
  row("permission.30070", "08", 30070),
];

/** The home menu. */
export const homeFuncs: FuncRow[] = [
  row("router.realVideo", "02", 30005),
  row("router.realLocation", "03", 30006),
  row("router.trickPlay", "04", 30007),
  row("router.historyPlay", "05", 30008),
  row("router.record", "403", 30009),
  row("router.installMentor", "09"),
  row("router.inAndexport", "010"),
];

/** The operations menu. */
export const matanceFuncs: FuncGroup[] = [
  group("router.basicSet", [
    row("router.carInfo", "23", 30012),
    row("router.dataInfo", "36", 30013),
    row("router.wifiInfo", "31", 30014),
    row("router.platSet", "62_1", 30015),
    row("router.cameraSet", "6", 30016),
    row("router.systemTime", "41", 30017),
    row("router.daylight", "42", 30018),
    row("router.preOver", "12", 30019),
    row("router.audio", "10", 30020),
    row("router.prePower", "13", 30021),
    row("router.terminal", "340", 30012),
    row("router.GNSS", "39", 30083),
  ]),
  group("router.installCalib", [
    row("ADAS", "117_2", 30023),
    row("DSM", "117_0", 30024),
    row("HOD", "117_1", 30025),
    row("BSD1", "117_3", 30026),
    row("BSD2", "117_4", 30027),
    row("BSD3", "117_5", 30028),
    row("BSD4", "117_6", 30029),
    row("PFC", "321", 30072),
    row("CMS", "341", 30012),
    row("OM", "343", 30012),
  ]),
  group("router.setStatus", [
    row("router.disk", "22", 30031),
    row("router.network", "19", 30032),
    row("router.platform", "62_2", 30033),
    row("router.device", "20", 30034),
  ]),
  group("router.videSet", [
    row("router.storeSet", "17", 30036),
    row("router.mainStream", "1", 30037),
    row("router.subStream", "3", 30038),
  ]),
  group("router.ioSet", [
    row("router.ioInput", "204", 30040),
    row("router.ioOutput", "209", 30041),
    row("router.reverseVideo", "45", 30071),
    row("router.warmSensation", "217", 30042),
    row("router.reversible", "220", 30043),
    row("router.lift", "206_24", 30044),
    row("router.topCap", "206_23", 30045),
  ]),
  group("router.iOComSettings", [
    row("router.comSettings", "211", 30047),
    row("router.comInfo", "211_49", 30048),
    row("router.toilLevel", "222", 30049),
    row("router.tyrepressure", "216", 30050),
    row("router.loadSettings", "214", 30051),
    row("router.PTZSettings", "212", 30052),
    row("router.cardReader", "211_50", 30053),
    row("router.icCard", "65", 30054),
    row("router.bluetooth", "332", 30055),
    row("MRD860", "334", 30056),
    row("MLK530", "335", 30057),
  ]),
  group("router.systemMaintance", [
    row("router.textSend", "58_1", 30059),
    row("router.overspeed", "49", 30060),
    row("router.fatigueDriving", "50", 30061),
    row("router.onoff", "58_2", 30063),
    row("router.powerSet", "43", 30064),
  ]),
  group("router.aiSensibility", [
    row("ADAS", "311_1", 30066),
    row("DSM", "311_2", 30067),
    row("router.analogTrigger", "202", 30062),
    row("router.positionCalib", "203", 30073),
    row("G-Sensor", "311_9", 30084, false),
  ]),
  group("MX740", [
    row("router.comSettings", "605", 30075),
    row("router.ioInput", "608", 30076),
    row("router.ioOutput", "609", 30077),
    row("router.warmSensation", "610", 30078),
    row("router.repair", "607", 30079),
  ]),
];
