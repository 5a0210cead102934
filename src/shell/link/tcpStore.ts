import { defineStore } from "pinia";
import { markRaw } from "vue";
import { type LinkEvent, type Off, phone, type RecordingQuery, type Zanthe } from "../../phone/phone.ts";
import { LINK_PORT } from "../../protocol/recorder/address.ts";
import { commandName } from "../../protocol/recorder/commandName.ts";
import { FragmentJoiner } from "../../protocol/recorder/fragments.ts";
import { FrameReader } from "../../protocol/recorder/frame.ts";
import { stringToHexArray } from "../../protocol/recorder/hex.ts";
import { Ledger, LOST } from "../../protocol/recorder/ledger.ts";
import { type DeviceReply, decode } from "../../protocol/recorder/reply.ts";
import { MessageId } from "../../protocol/recorder/requests.ts";
import { APP_TYPE } from "../edition/constants.ts";
import { appType } from "../edition/edition.ts";
import { PrintLog } from "../storage/printLog.ts";
import { t } from "../texts.ts";
import { createBridge } from "./bridge.ts";
import { CalibrationEnds } from "./calibrationEnds.ts";
import { serialNumber, startList } from "./functionList.ts";
import { readFunctions } from "./functionReading.ts";
import { functionActions, noFunctions } from "./functionStore.ts";
import { KnownRecorder, meetRecorder } from "./knownRecorder.ts";
import { NO_LINK, noWifi, wifiActions } from "./wifiWatch.ts";

/** How long the mask of a new link waits for the first reply, and then for the last. */
const FIRST_REPLY = 3000;
const LAST_REPLY = 12_000;
/** How often a recorder that answers other questions is asked who it is: for a minute, as one may have started anew. */
const MOST_TRIES = 15;

interface Command {
  /** A message id of the recorder's protocol. */
  code: number;
  text: string | string[] | RecordingQuery;
}

/** The session with the recorder over Wi-Fi, and the functions that the recorder offers. */
export const useTcpStore = defineStore("tcp", {
  state: () => ({
    bridge: markRaw(createBridge()),
    received: markRaw(new FrameReader()),
    /** For the answers that may need several frames, by message id. */
    joiners: markRaw(
      new Map<number, FragmentJoiner>([
        [MessageId.TextReply, new FragmentJoiner()],
        [MessageId.ResourceList, new FragmentJoiner()],
        [MessageId.SnapshotReply, new FragmentJoiner()],
      ]),
    ),
    /** What the recorder still owes: to hosted pages, or to the shell itself, which reads all that comes. */
    ledger: markRaw(new Ledger<object>()),
    known: markRaw(new KnownRecorder()),
    calibrationEnds: markRaw(new CalibrationEnds()),
    /** Commands go through it; null while there is no link. */
    TCPSocket: null as Zanthe | null,
    /** 0 while the link is up. */
    status: NO_LINK,
    /** Another number for each link, 0 without one. */
    loginRom: 0,
    /** The last reply; `onReply` tells every one. */
    message: {} as DeviceReply | { code?: undefined },
    ...noWifi(),
    wifiInterval: null as number | null,
    /** Until the first tick of the first Wi-Fi watch. */
    isFirst: true,
    disconnectConfirmShown: false,
    /** The exported parameter text gathered so far. */
    shareText: "",
    /** Ends the mask of a new link. */
    timer: null as number | null,
    ...noFunctions(),
    functionsTimer: 0,
    /** Counts the readings of the function list: a new one ends the one before. */
    reading: 0,
    appType: appType as number,
  }),

  actions: {
    ...functionActions,
    ...wifiActions,
    SET_APP_TYPE(type: number) {
      this.appType = type;
    },
    SET_SHARE_TEXT(text: string) {
      this.shareText = text;
    },
    SET_TCP_LOGOUT() {
      Object.assign(this, noWifi());
      this.TCPSocket = null;
      this.loginRom = 0;
      this.message = {};
      this.status = NO_LINK;
    },
    SET_DISCONNECT_CONFIRM(shown: boolean) {
      this.disconnectConfirmShown = shown;
    },
    SET_TIMER(timer: number | null) {
      this.timer = timer;
    },
    /** `askers`: those whom the reply is for; without them it is for whoever listens. */
    TCP_MESSAGE(reply: DeviceReply, _askers?: object[]) {
      this.message = reply;
    },
    TCP_SOCkET(socket: Zanthe) {
      this.TCPSocket = socket;
      this.status = 0;
      this.loginRom = Math.random();
    },
    TCP_SEND(command: Command, asker?: object) {
      const text = String(command.text);
      // Fields can hold the passwords of networks, so only the command's name is logged.
      PrintLog.log("send", command.code, /^\$\w+/.exec(text)?.[0] ?? "");
      if (command.code === MessageId.ResourceListQuery) this.joiners.get(MessageId.ResourceList)?.reset();
      if (command.code === MessageId.TextQuery) this.ledger.query(text, asker, { reads: true });
      if (command.code === MessageId.TextSet) {
        this.ledger.set(text, asker);
        this.calibrationEnds.sent(text);
      }
      this.TCPSocket?.clientSend(command);
    },

    /** Opens the link; the login page sees by `loginRom` that it is up. */
    init() {
      if (this.appType !== APP_TYPE.WIFI_TARVIK) return PrintLog.warn("非WiFi版，不建立TCP连接");
      PrintLog.log("tcp", this.tcpIp);
      this.bridge.clientConnect({ ip: this.tcpIp, port: LINK_PORT }, (event) => this.takeLinkEvent(event));
    },
    /** What a page sends. It is meant for the recorder that the page shows. */
    send(command: Command, asker?: object) {
      const lost = () => {
        if (command.code === MessageId.TextSet && asker) this.TCP_MESSAGE({ code: "0300", data: 1 }, [asker]);
      };
      this.reach(() => this.TCP_SEND(command, asker), lost);
    },
    /** Does what a page wants of its recorder, once that is known to answer; `lost` hears that it never will. */
    reach(run: () => void, lost = () => {}) {
      if (this.status === 0) this.known.reach(run, lost);
      else lost();
    },
    closeTcp() {
      PrintLog.log("断开TCP");
      this.loseLink();
      this.bridge.clientClose();
    },

    takeLinkEvent({ code, data, msg, isKept }: LinkEvent) {
      switch (code) {
        case 0:
          return this.startSession(isKept);
        case 200:
          return this.takeData(data);
        case 201:
        case 202:
        case 401:
          return this.TCP_MESSAGE({ code: `${code}` });
        case 203:
        case 204:
        case 205:
          return this.TCP_MESSAGE({ code: `${code}`, data });
        case 400:
          return;
        case 500:
          return PrintLog.warn("连接错误", msg);
        case 600:
          this.loseLink();
          return PrintLog.log("重连状态", data);
        case 601:
          this.loseLink();
          return this.offerLogout();
        default:
          return PrintLog.log("TCP 断开连接");
      }
    },
    /** What the link still owes never comes: nobody will know whether its settings were taken. */
    loseLink() {
      this.status = NO_LINK;
      this.received.reset();
      for (const joiner of this.joiners.values()) joiner.reset();
      for (const asker of this.ledger.end()) this.TCP_MESSAGE({ code: "0300", data: LOST }, [asker]);
      this.known.lose();
      this.known.doubt();
    },
    startSession(isKept = false) {
      if (!isKept) this.loseLink();
      if (!this.disconnectConfirmShown) {
        phone.dialogs.showLoading({ mask: true });
        this.endMaskAfter(FIRST_REPLY);
      }
      const isFirst = this.loginRom === 0;
      this.TCP_SOCkET(this.bridge);
      this.ask("$IOSTATE,0");
      this.ask("$WEB3VERSION");
      let tries = 0;
      const who = () => {
        if (this.known.isHeard && ++tries > MOST_TRIES) meetRecorder(this);
        else this.ask("$SYSTEMINFO", this.known);
      };
      // The list of the functions asks the first recorder of a login, which may leave that out.
      if (isFirst) this.known.askLater(who, LAST_REPLY);
      else if (!isKept) this.known.ask(who);
      this.askFunctions();
    },
    askFunctions() {
      this.expectFunctions();
      clearTimeout(this.functionsTimer);
      this.functionsTimer = Number(setTimeout(() => this.ask("$SUPPORTFUNCTION"), 1000));
    },
    /** Nothing that was read from a recorder stays for the next one. */
    forgetRecorder() {
      this.CLEAR_FUNCTION_LIST();
      this.SET_SHARE_TEXT("");
    },
    takeData(data: string | DeviceReply) {
      if (typeof data !== "string") return this.TCP_MESSAGE(data); // the LAN test server decodes by itself
      for (const frame of this.received.feed(stringToHexArray(data))) {
        const joiner = this.joiners.get(frame.messageID);
        const messageBody = joiner ? joiner.add(frame) : frame.messageBody;
        if (!messageBody) continue;
        const reply = decode({ ...frame, messageBody });
        if (!reply.code) continue;
        const askers = this.askersOf(reply);
        this.TCP_MESSAGE(reply, askers);
        this.known.isHeard = true;
        if (reply.code !== "0f04") continue;
        if (commandName(reply.data) === "$SYSTEMINFO") meetRecorder(this, serialNumber(reply.data));
        if (!askers?.includes(this.known)) this.getFuncId(reply);
      }
    },
    askersOf(reply: DeviceReply): object[] | undefined {
      if (reply.code === "0f04") return this.ledger.reply(reply.data);
      if (reply.code !== "0300") return;
      const setting = this.ledger.result();
      if (setting) this.calibrationEnds.answered(setting.text);
      return setting?.asker ? [setting.asker] : [];
    },
    query(text: string, asker?: object) {
      this.send({ code: MessageId.TextQuery, text }, asker);
    },
    /** The shell's own question, for whichever recorder the link leads to. */
    ask(text: string, asker?: object) {
      this.TCP_SEND({ code: MessageId.TextQuery, text }, asker);
    },
    endCalibration(settings?: string[]) {
      for (const text of settings ?? this.calibrationEnds.left()) this.send({ code: MessageId.TextSet, text });
    },
    endMaskAfter(ms: number) {
      clearTimeout(this.timer ?? undefined);
      this.SET_TIMER(Number(setTimeout(() => this.endMask(), ms)));
    },
    endMask() {
      clearTimeout(this.timer ?? undefined);
      this.SET_TIMER(null);
      phone.dialogs.hideLoading();
    },
    /** The plug-in has given up reconnecting. The Wi-Fi watch tries anew, also while the user is asked. */
    async offerLogout() {
      PrintLog.log("TCP 重连失败，已超过4次");
      if (!this.loginRom) return;
      this.SET_TCP_INDEX(0);
      if (this.disconnectConfirmShown) return;
      this.SET_DISCONNECT_CONFIRM(true);
      this.endMask(); // under it nobody could answer
      // Only an answer shows that the recorder is back: it may take each connection and drop it at once.
      const back = new AbortController();
      const off = onReply(({ code }) => code === "0f04" && back.abort());
      const confirmed = await phone.dialogs.modal({
        title: t("common.prompt"),
        content: t("common.disconnectLogout"),
        confirmText: t("common.confirm"),
        cancelText: t("common.cancel"),
        signal: back.signal,
      });
      off();
      this.SET_DISCONNECT_CONFIRM(false);
      if (!confirmed) {
        // Who stays isn't asked again before as many tries as the first time.
        if (this.status !== 0) this.SET_TCP_INDEX(0);
        return;
      }
      this.leaveRecorder();
      phone.pages.reLaunch("/pages/login/index");
    },
    leaveRecorder() {
      this.SET_TCP_LOGOUT();
      this.closeWifiInterval();
      this.closeTcp();
    },

    getFuncId({ data }: DeviceReply) {
      if (typeof data !== "string") return;
      if (data.includes("$SUPPORTFUNCTION")) {
        const { functionListStr } = startList(data, this.appType);
        // A list whose reading was cut short is read again, also when it begins the same.
        if (functionListStr === this.functionListStr && this.funcListMsg) {
          PrintLog.warn("相同功能ID，不重复请求");
          return this.endMask();
        }
        if (this.timer !== null) this.endMaskAfter(LAST_REPLY);
      }
      readFunctions(this, data, {
        ask: (query) => this.ask(query),
        lastQuestion: 1000,
        ended: this.endMask,
      });
    },
  },
});

/**
 * Tells every reply and link event, once each: a watch on `message` would miss the first of two in one data event. With
 * those whom it is for, where somebody has asked for it.
 */
export function onReply(handler: (reply: DeviceReply, askers?: object[]) => void): Off {
  return useTcpStore().$onAction(({ name, args, after }) => {
    if (name === "TCP_MESSAGE") after(() => handler(...(args as Parameters<typeof handler>)));
  });
}

/** Tells of each new link: no answer comes to what was asked before. */
export function onNewLink(handler: () => void): Off {
  return useTcpStore().$onAction(({ name, args: [isKept], after }) => {
    if (name === "startSession" && !isKept) after(handler);
  });
}
