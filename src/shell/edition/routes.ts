/*
 * Lays out three menus as tables that are built once, when the module loads, and then shared by
 * whoever imports them. Small builders turn each line of arguments into an entry or a group, and
 * the titles stay unread until someone asks, because the texts arrive after the tables. The tables
 * filter nothing themselves: function id, permit, language and application are data for the code
 * that shows a menu. One function can stand in two tables with different pages, as 02 leads to
 * newWifiRealPlay over Wi-Fi and to realVideo through the platform.
 */
import type { RoutePath } from "../../protocol/startQuery.ts";
import { type Title, titled } from "./titles.ts";

/**
 * The function id and the permit id are separate keys. A function id is text, so 010 keeps its
 * zero, and 62_1 and 62_2 stay two functions. Several entries may share one permit: 30012 stands
 * on 23, 340, 341 and 343, so a look-up by permit must expect more than one entry. The Wi-Fi
 * entries have no permit at all.
 */
export interface MenuEntry {
  /** The name of a picture in ../kit/pictures/menu. */
  icon: string;
  /**
   * Declared as a plain string, but the builders make it a getter, so reading it gives the text of
   * that moment. Spreading an entry into a new object reads it once and fixes the text. It is no
   * key either: functions 117_2 and 311_1 are both titled ADAS.
   */
  title: string;
  /** The function that the recorder must report, compared as text. */
  funcId: string;
  /** Under which the platform grants an entry. */
  permitId?: number;
  path: RoutePath;
  /** The page belongs to the online web application; else to the device tool. */
  type?: "pageG";
  /** Offered in this language only. */
  locale?: string;
  /** 2: the picture stands on a square of `color`. */
  imageType?: 2;
  /**
   * The tables give no imageType beside it, since the entry builder derives that from the colour.
   * The daylight row with #00d4a4 gets both fields; the clock row before it gets neither.
   */
  color?: string;
}

/**
 * Groups hold entries and never further groups, so one flatMap over the children reaches the whole
 * menu.
 */
export interface MenuGroup {
  title: string;
  children: MenuEntry[];
}

/**
 * Leaves out imageType, which follows from the colour, and the fields that have arguments of their
 * own. These extras are spread last into an entry, so a key added here that the builder also sets
 * would win over the argument.
 */
type More = Pick<MenuEntry, "type" | "locale" | "color">;

/**
 * Without a colour the && gives undefined, and spreading undefined adds nothing, so imageType is
 * then absent from the entry. The title goes to titled as a key, not as a text, and is looked up
 * on reading.
 */
const entry = (icon: string, title: Title, funcId: string, path: RoutePath, more: More = {}): MenuEntry =>
  titled(title, { icon, funcId, path, ...(more.color && { imageType: 2 as const }), ...more });
/**
 * Adds the permit with Object.assign because that writes onto the entry itself and leaves its
 * title getter in place. Spreading the entry into a new object would read the title while the
 * tables are being built, before the texts are loaded, and keep that result for good. An omitted
 * last argument arrives in entry as undefined, so its empty default applies.
 */
const row = (icon: string, title: Title, funcId: string, permitId: number, path: RoutePath, more?: More) =>
  Object.assign(entry(icon, title, funcId, path, more), { permitId });
/**
 * The heading is a getter like the titles of the entries, so groups too can be built before the
 * texts are there.
 */
const group = (title: Title, children: MenuEntry[]): MenuGroup => titled(title, { children });

/** The home menu over the recorder's Wi-Fi. */
export const wifiArray: MenuEntry[] = [
  entry("guide", "router.installMentor", "09", "CarInfo@$BUS@0@2@carinfo@8@treeDemo_29@10001@remote"),
  entry("live", "router.realVideo", "02", "newWifiRealPlay@remote"),
  entry("playback", "router.historyPlay", "05", "wifiVideoPlay@remote"),
  entry("transfer", "router.inAndexport", "010", "wifiInAndOut"),
];

/** The home menu through the platform. */
export const routerInstall: MenuEntry[] = [
  row("live", "router.realVideo", "02", 30005, "realVideo", { type: "pageG" }),
  row("position", "router.realLocation", "03", 30006, "rtl", { type: "pageG" }),
  row("track", "router.trickPlay", "04", 30007, "trackPlay", { type: "pageG" }),
  row("playback", "router.historyPlay", "05", 30008, "videoReplay", { type: "pageG" }),
  row("driving-record", "router.record", "403", 30009, "driverEcordinfo@$DRIVERECORDINFO", { locale: "zh-Hans" }),
];

/** The operations menu. */
export const router: MenuGroup[] = [
  group("router.basicSet", [
    row("vehicle", "router.carInfo", "23", 30012, "CarInfo@$BUS@0@2@carinfo@8@treeDemo_29#icon_home_4"),
    row("mobile-data", "router.dataInfo", "36", 30013, "3G4G@$DIAL@0@25@3g4g@8@treeDemo_44#icon_home_5"),
    row("wifi", "router.wifiInfo", "31", 30014, "WifiSettings@$WIFILIST@0@401@WIFI设置@8@treeDemo_51#icon_home_6"),
    row("platforms", "router.platSet", "62_1", 30015, "PlatformSettings@$JTSVR@0@40@平台状态@8@treeDemo_6#icon_home_7"),
    row(
      "camera",
      "router.cameraSet",
      "6",
      30016,
      "CameraSettings@$CAMERAMODE@0@5@摄像头设置@8@treeDemo_52#icon_home_8@remote",
    ),
    row("clock", "router.systemTime", "41", 30017, "SystemTime@$TXTGET@0@2@系统时间@8@treeDemo_17@2"),
    row("daylight", "router.daylight", "42", 30018, "Dst@$TXTGET@0@2@夏令时@8@treeDemo_17@2", {
      color: "#00d4a4",
    }),
    row("overlay", "router.preOver", "12", 30019, "PreviewOverlay@预览叠加"),
    row("audio", "router.audio", "10", 30020, "AudioFrequency@音频设置"),
    row("startup-preview", "router.prePower", "13", 30021, "BootPreview@开机预览"),
    row("gnss", "router.GNSS", "39", 30083, "GNSSBasicSettings@GNSS"),
  ]),
  group("router.installCalib", [
    row("adas", "ADAS", "117_2", 30023, "adas@$ADASCALIBRATION@0@5@ADAS@8@treeDemo 52#icon_home_8@10001@remote"),
    row("dsm", "DSM", "117_0", 30024, "DSM1Canvas@dsm1@remote"),
    row("hod", "HOD", "117_1", 30025, "HODCanvas@dsm2@remote"),
    row("bsd1", "BSD1", "117_3", 30026, "BSDCanvas@bsd1@remote"),
    row("bsd2", "BSD2", "117_4", 30027, "BSDCanvas@bsd2@remote"),
    row("bsd3", "BSD3", "117_5", 30028, "BSDCanvas@bsd3@remote"),
    row("bsd4", "BSD4", "117_6", 30029, "BSDCanvas@bsd4@remote", { color: "#bd92ff" }),
    row("pfs", "PFS", "321", 30072, "PFSCanvas@pfs@remote", { color: "#4291fe" }),
    row("cms", "CMS", "341", 30012, "CMSCanvas@cms@remote", { color: "#1296db" }),
    row("om", "OM", "343", 30012, "OMCanvas@om@remote", { color: "#fc6d41" }),
  ]),
  group("router.setStatus", [
    row("disk", "router.disk", "22", 30031, "DiskStatus@$DISKMANAGE@0@39@磁盘状态@8@treeDemo_5#icon_home_14"),
    row("network", "router.network", "19", 30032, "Network@$NETSTATE@0@39@磁盘状态@8@treeDemo_5#icon_home_15"),
    row(
      "platform-status",
      "router.platform",
      "62_2",
      30033,
      "PlatformStatus@$JTSVR@0@40@平台状态@8@treeDemo_6#icon_home_17",
    ),
    row("system", "router.device", "20", 30034, "SystemInfo@$SYSTEMINFO@0@38@基本信息@8@treeDemo_4@1#icon_home_18"),
  ]),
  group("router.videSet", [
    row("storage", "router.storeSet", "17", 30036, "SessionSettings@$STORAGE@0@2@存储位置@8@treeDemo_17"),
    row("main-stream", "router.mainStream", "1", 30037, "CodeStream@$MAINRECORDV3@0@2@主码流@8@treeDemo_17@1"),
    row("sub-stream", "router.subStream", "3", 30038, "CodeStream@$MAINRECORDV3@0@2@主码流@8@treeDemo_17@2"),
  ]),
  group("router.ioSet", [
    row("input", "router.ioInput", "204", 30040, "Alarm@$IOINFO@0@2@IO输入@8@treeDemo_17"),
    row("output", "router.ioOutput", "209", 30041, "AlarmOutput@$ALARMOUT@0@2@IO输出@8@treeDemo_17"),
    row(
      "reversing",
      "router.reverseVideo",
      "45",
      30071,
      "ReversingCamera@$REARCAMERA@0@2@倒车影像@8@treeDemo_17@remote",
    ),
    row(
      "temperature",
      "router.warmSensation",
      "217",
      30042,
      "TemperatureSensingState@$ONEWIRETABLE@0@2@温感@8@treeDemo_17",
    ),
    row(
      "rotation",
      "router.reversible",
      "220",
      30043,
      "RotaTestNsor@$ROTATESENSOR,@0@523@正反转传感器@8@treeDemo_66#icon_home_2",
    ),
    row("lift", "router.lift", "206_24", 30044, "AlarmIoInfo@$IOSIGNALTYPEV3@0@2@举升@8@treeDemo_17@1"),
    row("cover", "router.topCap", "206_23", 30045, "AlarmIoInfo@$IOSIGNALTYPEV3@0@2@顶盖@8@treeDemo_17@2"),
  ]),
  group("router.iOComSettings", [
    row("serial", "router.comSettings", "211", 30047, "ComSettings@$UARTSET,@0@523@串口@8@treeDemo_66#icon_home_2"),
    row("siren", "router.comInfo", "211_49", 30048, "ComInfo@$UARTSET@0@2@声光报警器@8@treeDemo_17@1"),
    row("fuel", "router.toilLevel", "222", 30049, "ToilLevel@$ILPARAM@0@44@油位@8@treeDemo_10#icon_home_3"),
    row("tyre", "router.tyrepressure", "216", 30050, "Tyrepressure@$IOINFO@0@2@胎压@ @treeDemo_17"),
    row("load", "router.loadSettings", "214", 30051, "LoadSettings@$ @0@44@载重@8@treeDemo_10#icon_home_3"),
    row("ptz", "router.PTZSettings", "212", 30052, "PTZSettings@$PREWEIGHT@0@44@云台@8@treeDemo_10#icon_home_3"),
    row("card-reader", "router.cardReader", "211_50", 30053, "ComInfo@$UARTSET@0@2@刷卡器@8@treeDemo_17@2"),
    row("ic-card", "router.icCard", "65", 30054, "icCard@$TXTGET@0@2@IC卡@8@treeDemo_17@2"),
    row("bluetooth", "router.bluetooth", "332", 30055, "bleSettings@$BLUETOOTHINFO@蓝牙@8@treeDemo_17@2", {
      color: "#4291fe",
    }),
    row("mrd860", "MRD860", "334", 30056, "MRD860@$MRD860", { color: "#ffb200" }),
    row("mlk530", "MLK530", "335", 30057, "MLK530@$MLK530", { color: "#02d4a4" }),
  ]),
  group("MX740", [
    row(
      "serial",
      "router.comSettings",
      "605",
      30075,
      "MX740ComSettings@$MX740UARTSET,@0@523@串口@8@treeDemo_66#icon_home_2",
    ),
    row("input", "router.ioInput", "608", 30076, "MX740Alarm@$MX740IOINFO@0@2@IO输入@8@treeDemo_17"),
    row("output", "router.ioOutput", "609", 30077, "MX740AlarmOutput@$MX740ALARMOUT@0@2@IO输出@8@treeDemo_17"),
    row(
      "temperature",
      "router.warmSensation",
      "610",
      30078,
      "MX740TemperatureSensingState@$MX740ONEWIRETABLE@0@2@温感@8@treeDemo_17",
    ),
    row("unit", "router.repair", "607", 30079, "MX740Maintenance@$ONEWIRETABLE@0@2@温感@8@treeDemo_17"),
  ]),
  group("router.systemMaintance", [
    row("text", "router.textSend", "58_1", 30059, "TextSend@$TXTGET@0@2@文本下发@8@treeDemo_17@2"),
    row("speeding", "router.overspeed", "49", 30060, "overspeed@$OverSpeed@0@2@超速报警", {
      color: "#ff8a00",
    }),
    row("fatigue", "router.fatigueDriving", "50", 30061, "fatigueDriving@FatigueDriving@0@2@疲劳驾驶", {
      color: "#4291fe",
    }),
    row("power-switch", "router.onoff", "58_2", 30063, "ShutDown@开关机设置"),
    row("power", "router.powerSet", "43", 30064, "PowerSettings@电源设置"),
    row("cut-off", "router.terminal", "340", 30012, "Outage@终端控制", { color: "#e11921" }),
  ]),
  group("router.aiSensibility", [
    row("adas-alarm", "ADAS", "311_1", 30066, "simpleAlarm@0", { color: "#bd92ff" }),
    row("dsm-alarm", "DSM", "311_2", 30067, "simpleAlarm@1", { color: "#4291fe" }),
    row("g-sensor", "G-Sensor", "311_9", 30084, "GSensorSettings@9", { color: "#ff8a00" }),
    row("test-alarm", "router.analogTrigger", "202", 30062, "AnalogTrigger@@0@44@@8@treeDemo_10"),
    row("position-calibration", "router.positionCalib", "203", 30073, "positionCalib", {
      type: "pageG",
      color: "#02d4a4",
    }),
  ]),
];
