import { phone } from "../../phone/phone.ts";
import { codes } from "../../protocol/platform/messages.ts";
import { useAppStore } from "../edition/appStore.ts";
import { REPEAT } from "../link/functionReading.ts";
import { useTcpStore } from "../link/tcpStore.ts";
import { useCarStore, type Vehicle } from "./carStore.ts";
import { dropChoice } from "./choosing.ts";
import { getCarToUse } from "./vehicleState.ts";
import { useWebsocketStore } from "./websocketStore.ts";

/** Asks a vehicle's recorder through the platform. The platform socket takes the reply. */
export function getFuncId(deviceId: string, command: string): void {
  useWebsocketStore().recorder.query(command, deviceId);
}

let dropRepeat = () => {};

function readFunctions(vehicle: Partial<Vehicle>, command = "$SUPPORTFUNCTION") {
  const [tcp, car] = [useTcpStore(), useCarStore()];
  const { reading } = tcp;
  const { deviceId = "", deviceState } = vehicle;
  getFuncId(deviceId, command);
  dropRepeat();
  const repeat = setTimeout(() => {
    dropRepeat();
    const isWanted = reading === tcp.reading && deviceId === car.deviceData.deviceId;
    if (isWanted && deviceState !== 0) getFuncId(deviceId, command);
  }, REPEAT);
  // A vehicle that is offline would only be refused once more, and the user told so again. Its state may be an old one.
  const stop = useWebsocketStore().socketTask.on(codes.error, () => dropRepeat());
  dropRepeat = () => {
    clearTimeout(repeat);
    stop();
  };
  if (getCarToUse(vehicle)) tcp.expectFunctions();
}

/** After a new connection, as the last one has taken its questions with it. */
export function readMissingFunctions() {
  const { deviceData } = useCarStore();
  if (deviceData.deviceId && !useTcpStore().funcListMsg) readFunctions(deviceData);
}

let loadingEnd: ReturnType<typeof setTimeout> | undefined;

/** Makes the vehicle the chosen one and asks its recorder for its functions. */
export function setCarAndFuncInfo(vehicle: Partial<Vehicle>, command?: string): void {
  useCarStore().setDeviceData(vehicle);
  useTcpStore().CLEAR_FUNCTION_LIST();
  readFunctions(vehicle, command);
  if (!getCarToUse(vehicle)) return;
  useAppStore().SHOW_GLOBAL_LOADING();
  clearTimeout(loadingEnd);
  loadingEnd = setTimeout(() => useAppStore().HIDE_GLOBAL_LOADING(), 7000);
}

/** The choice on the search page, which closes it. */
export function chooseAndLeave(vehicle: Partial<Vehicle>): void {
  dropChoice();
  setCarAndFuncInfo(vehicle);
  phone.pages.navigateBack();
}
