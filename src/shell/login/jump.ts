import { phone } from "../../phone/phone.ts";
import { APP_TYPE } from "../edition/constants.ts";
import { errorMsg, UNANSWERED } from "../kit/errorTexts.ts";
import { openMask } from "../kit/masked.ts";
import { tell } from "../kit/outcome.ts";
import { applyAppType, switchAppType } from "../platform/appType.ts";
import { getDeviceLastGpsCache, getTokenPwd } from "../platform/services.ts";
import { useUserStore } from "../platform/userStore.ts";
import { setCarAndFuncInfo } from "../platform/vehicleChoice.ts";
import { PrintLog } from "../storage/printLog.ts";
import { type ShellText, t } from "../texts.ts";
import { findVehicle } from "../vehicles/findVehicle.ts";
import { queryDeviceData } from "../vehicles/refresh.ts";
import { loadRootNode, toastFailure } from "./platformLogin.ts";

/** What a link to the application holds: a login token and the name of a vehicle. */
interface JumpRecord {
  code: string;
  deviceId?: string;
}

const HOME = "/pages/home/index";
const LOGIN = "/pages/login/index";
const LONGEST_WAIT = 15_000;

const errors: Record<number, ShellText> = {
  10000: "jump.errMsg1",
  10001: "jump.errMsg2",
  10002: "jump.errMsg3",
  10005: "jump.errMsg4",
  10006: "jump.errMsg5",
  20010: "jump.errMsg6",
  20011: "jump.errMsg7",
};

function tellFailure(errCode: number) {
  const text = errors[errCode];
  if (text) tell(t(text));
  else if (UNANSWERED.includes(errCode)) tell(errorMsg(errCode));
}

/**
 * Logs in with a link's token and opens the home page, or the operations page with the link's vehicle. The loading mask
 * stays meanwhile, never longer than 15 s with the page on show. `end` ends it all when the user leaves the page, or a
 * later link opens over it.
 */
export function startJump(key: string) {
  const user = useUserStore();
  let isOver = false;
  let isLoggedIn = false;
  let coming: typeof user.coming;
  let watchdog: ReturnType<typeof setTimeout> | undefined;
  let closeMask = () => {};

  function show() {
    // The user has gone back from a later link.
    if (isOver) return phone.pages.reLaunch(user.account ? HOME : LOGIN);
    hide();
    closeMask = openMask({ timeout: LONGEST_WAIT, timedOut: "" });
    watchdog = setTimeout(() => {
      tell(errorMsg(996));
      leaveFor();
    }, LONGEST_WAIT);
  }
  const hide = () => clearTimeout(watchdog);

  function end() {
    if (coming && coming === user.coming) user.SET_ACCOUNT(null);
    isOver = true;
    hide();
    closeMask();
  }
  function leaveFor(page = isLoggedIn ? HOME : LOGIN) {
    if (isOver) return;
    end();
    // Whoever has used the application before, the link was for somebody else.
    if (!isLoggedIn) user.SET_ACCOUNT(null);
    // The link is the platform's, and so is the login page that opens after a failure.
    applyAppType(APP_TYPE.NETWORK_TARVIK);
    phone.pages.reLaunch(page);
  }

  /** The phone's back key. Once the link's user is being logged in, the pages below are nobody's any more. */
  function back(): boolean {
    if (!coming) return false;
    leaveFor();
    return true;
  }

  function giveUp(sayWhy: () => void) {
    if (isOver) return;
    hide();
    sayWhy();
    setTimeout(() => leaveFor(), 3000);
  }

  async function init(record: JumpRecord) {
    const reply = await getTokenPwd({ token: record.code });
    if (isOver) return;
    if (reply.username) {
      const data = { ...record, ...reply };
      // The menus that open next belong to the platform.
      switchAppType(APP_TYPE.NETWORK_TARVIK);
      const answer = user.codeLogin({ data });
      coming = user.coming;
      const result = await answer;
      if (isOver) return;
      if (result !== true) return giveUp(() => toastFailure(result));
      isLoggedIn = true;
      loadRootNode();
      if (record.deviceId) setTimeout(selectCar, 1000, record.deviceId);
      else leaveFor();
    } else if (reply.errCode) {
      const { errCode } = reply;
      giveUp(() => tellFailure(errCode));
    }
  }

  async function selectCar(deviceName: string) {
    const vehicle = await findVehicle({ deviceName });
    const position = vehicle && (await searchDeviceState(vehicle.deviceId));
    if (isOver) return;
    if (!position) {
      closeMask();
      return giveUp(() => tell(t(vehicle ? "query.offline" : "car.noSearchDevice")));
    }
    setCarAndFuncInfo({ ...vehicle, deviceState: position.deviceState || vehicle.deviceState });
    // Only this tells whether it sleeps.
    queryDeviceData();
    leaveFor("/pages/operations/index");
  }

  async function searchDeviceState(deviceId: string) {
    try {
      const { gpsInfo } = await getDeviceLastGpsCache({ deviceId: [deviceId], httpUser: user.httpUserInfo });
      return gpsInfo?.[0];
    } catch (failure) {
      PrintLog.warn("getDeviceLastGpsCache", failure);
    }
  }

  try {
    init(JSON.parse(key)).catch((failure) => {
      PrintLog.error("jump login", failure);
      giveUp(() => tellFailure(998));
    });
  } catch {
    leaveFor();
  }
  return { show, hide, back, end };
}
