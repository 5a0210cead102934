import type { RoutePath } from "../../protocol/host.ts";
import { type Title, titled } from "./titles.ts";

export interface MenuEntry {
  /** The name of a picture in ../kit/pictures/menu. */
  icon: string;
  title: string;
  /** The function that the recorder must report, compared as text. */
  funcId: string;
  path: RoutePath;
  /** The page belongs to the online web application; else to the device tool. */
  type?: "pageG";
  /** Offered in this language only. */
  locale?: string;
  /** 2: the picture stands on a square of `color`. */
  imageType?: 2;
  color?: string;
}

export interface MenuGroup {
  title: string;
  children: MenuEntry[];
}

type More = Pick<MenuEntry, "type" | "locale" | "color">;

const entry = (icon: string, title: Title, funcId: string, path: RoutePath, more: More = {}): MenuEntry =>
  titled(title, { icon, funcId, path, ...(more.color && { imageType: 2 as const }), ...more });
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
  entry("live", "router.realVideo", "02", "realVideo", { type: "pageG" }),
  entry("position", "router.realLocation", "03", "rtl", { type: "pageG" }),
  entry("track", "router.trickPlay", "04", "trackPlay", { type: "pageG" }),
  entry("playback", "router.historyPlay", "05", "videoReplay", { type: "pageG" }),
  entry("driving-record", "router.record", "403", "driverEcordinfo@$DRIVERECORDINFO", { locale: "zh-Hans" }),
];

/** The operations menu. */
export const router: MenuGroup[] = [
  group("router.basicSet", [
    entry("vehicle", "router.carInfo", "23", "CarInfo@$BUS@0@2@carinfo@8@treeDemo_29#icon_home_4"),
    entry("mobile-data", "router.dataInfo", "36", "3G4G@$DIAL@0@25@3g4g@8@treeDemo_44#icon_home_5"),
    entry("wifi", "router.wifiInfo", "31", "WifiSettings@$WIFILIST@0@401@WIFI设置@8@treeDemo_51#icon_home_6"),
    entry("platforms", "router.platSet", "62_1", "PlatformSettings@$JTSVR@0@40@平台状态@8@treeDemo_6#icon_home_7"),
    entry(
      "camera",
      "router.cameraSet",
      "6",
      "CameraSettings@$CAMERAMODE@0@5@摄像头设置@8@treeDemo_52#icon_home_8@remote",
    ),
    entry("clock", "router.systemTime", "41", "SystemTime@$TXTGET@0@2@系统时间@8@treeDemo_17@2"),
    entry("daylight", "router.daylight", "42", "Dst@$TXTGET@0@2@夏令时@8@treeDemo_17@2", {
      color: "#00d4a4",
    }),
    entry("overlay", "router.preOver", "12", "PreviewOverlay@预览叠加"),
    entry("audio", "router.audio", "10", "AudioFrequency@音频设置"),
    entry("startup-preview", "router.prePower", "13", "BootPreview@开机预览"),
    entry("gnss", "router.GNSS", "39", "GNSSBasicSettings@GNSS"),
  ]),
  group("router.installCalib", [
    entry("adas", "ADAS", "117_2", "adas@$ADASCALIBRATION@0@5@ADAS@8@treeDemo 52#icon_home_8@10001@remote"),
    entry("dsm", "DSM", "117_0", "DSM1Canvas@dsm1@remote"),
    entry("hod", "HOD", "117_1", "HODCanvas@dsm2@remote"),
    entry("bsd1", "BSD1", "117_3", "BSDCanvas@bsd1@remote"),
    entry("bsd2", "BSD2", "117_4", "BSDCanvas@bsd2@remote"),
    entry("bsd3", "BSD3", "117_5", "BSDCanvas@bsd3@remote"),
    entry("bsd4", "BSD4", "117_6", "BSDCanvas@bsd4@remote", { color: "#bd92ff" }),
    entry("pfs", "PFS", "321", "PFSCanvas@pfs@remote", { color: "#4291fe" }),
    entry("cms", "CMS", "341", "CMSCanvas@cms@remote", { color: "#1296db" }),
    entry("om", "OM", "343", "OMCanvas@om@remote", { color: "#fc6d41" }),
  ]),
  group("router.setStatus", [
    entry("disk", "router.disk", "22", "DiskStatus@$DISKMANAGE@0@39@磁盘状态@8@treeDemo_5#icon_home_14"),
    entry("network", "router.network", "19", "Network@$NETSTATE@0@39@磁盘状态@8@treeDemo_5#icon_home_15"),
    entry(
      "platform-status",
      "router.platform",
      "62_2",
      "PlatformStatus@$JTSVR@0@40@平台状态@8@treeDemo_6#icon_home_17",
    ),
    entry("system", "router.device", "20", "SystemInfo@$SYSTEMINFO@0@38@基本信息@8@treeDemo_4@1#icon_home_18"),
  ]),
  group("router.videSet", [
    entry("storage", "router.storeSet", "17", "SessionSettings@$STORAGE@0@2@存储位置@8@treeDemo_17"),
    entry("main-stream", "router.mainStream", "1", "CodeStream@$MAINRECORDV3@0@2@主码流@8@treeDemo_17@1"),
    entry("sub-stream", "router.subStream", "3", "CodeStream@$MAINRECORDV3@0@2@主码流@8@treeDemo_17@2"),
  ]),
  group("router.ioSet", [
    entry("input", "router.ioInput", "204", "Alarm@$IOINFO@0@2@IO输入@8@treeDemo_17"),
    entry("output", "router.ioOutput", "209", "AlarmOutput@$ALARMOUT@0@2@IO输出@8@treeDemo_17"),
    entry("reversing", "router.reverseVideo", "45", "ReversingCamera@$REARCAMERA@0@2@倒车影像@8@treeDemo_17@remote"),
    entry("temperature", "router.warmSensation", "217", "TemperatureSensingState@$ONEWIRETABLE@0@2@温感@8@treeDemo_17"),
    entry(
      "rotation",
      "router.reversible",
      "220",
      "RotaTestNsor@$ROTATESENSOR,@0@523@正反转传感器@8@treeDemo_66#icon_home_2",
    ),
    entry("lift", "router.lift", "206_24", "AlarmIoInfo@$IOSIGNALTYPEV3@0@2@举升@8@treeDemo_17@1"),
    entry("cover", "router.topCap", "206_23", "AlarmIoInfo@$IOSIGNALTYPEV3@0@2@顶盖@8@treeDemo_17@2"),
  ]),
  group("router.iOComSettings", [
    entry("serial", "router.comSettings", "211", "ComSettings@$UARTSET,@0@523@串口@8@treeDemo_66#icon_home_2"),
    entry("siren", "router.comInfo", "211_49", "ComInfo@$UARTSET@0@2@声光报警器@8@treeDemo_17@1"),
    entry("fuel", "router.toilLevel", "222", "ToilLevel@$ILPARAM@0@44@油位@8@treeDemo_10#icon_home_3"),
    entry("tyre", "router.tyrepressure", "216", "Tyrepressure@$IOINFO@0@2@胎压@ @treeDemo_17"),
    entry("load", "router.loadSettings", "214", "LoadSettings@$ @0@44@载重@8@treeDemo_10#icon_home_3"),
    entry("ptz", "router.PTZSettings", "212", "PTZSettings@$PREWEIGHT@0@44@云台@8@treeDemo_10#icon_home_3"),
    entry("card-reader", "router.cardReader", "211_50", "ComInfo@$UARTSET@0@2@刷卡器@8@treeDemo_17@2"),
    entry("ic-card", "router.icCard", "65", "icCard@$TXTGET@0@2@IC卡@8@treeDemo_17@2"),
    entry("bluetooth", "router.bluetooth", "332", "bleSettings@$BLUETOOTHINFO@蓝牙@8@treeDemo_17@2", {
      color: "#4291fe",
    }),
    entry("mrd860", "MRD860", "334", "MRD860@$MRD860", { color: "#ffb200" }),
    entry("mlk530", "MLK530", "335", "MLK530@$MLK530", { color: "#02d4a4" }),
  ]),
  group("MX740", [
    entry(
      "serial",
      "router.comSettings",
      "605",
      "MX740ComSettings@$MX740UARTSET,@0@523@串口@8@treeDemo_66#icon_home_2",
    ),
    entry("input", "router.ioInput", "608", "MX740Alarm@$MX740IOINFO@0@2@IO输入@8@treeDemo_17"),
    entry("output", "router.ioOutput", "609", "MX740AlarmOutput@$MX740ALARMOUT@0@2@IO输出@8@treeDemo_17"),
    entry(
      "temperature",
      "router.warmSensation",
      "610",
      "MX740TemperatureSensingState@$MX740ONEWIRETABLE@0@2@温感@8@treeDemo_17",
    ),
    entry("unit", "router.repair", "607", "MX740Maintenance@$ONEWIRETABLE@0@2@温感@8@treeDemo_17"),
  ]),
  group("router.systemMaintance", [
    entry("text", "router.textSend", "58_1", "TextSend@$TXTGET@0@2@文本下发@8@treeDemo_17@2"),
    entry("speeding", "router.overspeed", "49", "overspeed@$OverSpeed@0@2@超速报警", {
      color: "#ff8a00",
    }),
    entry("fatigue", "router.fatigueDriving", "50", "fatigueDriving@FatigueDriving@0@2@疲劳驾驶", {
      color: "#4291fe",
    }),
    entry("power-switch", "router.onoff", "58_2", "ShutDown@开关机设置"),
    entry("power", "router.powerSet", "43", "PowerSettings@电源设置"),
    entry("cut-off", "router.terminal", "340", "Outage@终端控制", { color: "#e11921" }),
  ]),
  group("router.aiSensibility", [
    entry("adas-alarm", "ADAS", "311_1", "simpleAlarm@0", { color: "#bd92ff" }),
    entry("dsm-alarm", "DSM", "311_2", "simpleAlarm@1", { color: "#4291fe" }),
    entry("g-sensor", "G-Sensor", "311_9", "GSensorSettings@9", { color: "#ff8a00" }),
    entry("test-alarm", "router.analogTrigger", "202", "AnalogTrigger@@0@44@@8@treeDemo_10"),
    entry("position-calibration", "router.positionCalib", "203", "positionCalib", {
      type: "pageG",
      color: "#02d4a4",
    }),
  ]),
];
