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
  const { deviceId = "", deviceState } = vehicle;
  getFuncId(deviceId, command);
  dropRepeat();
  if (deviceState !== 0) repeatOnce(deviceId, command);
  if (getCarToUse(vehicle)) useTcpStore().expectFunctions();
}

/** For a recorder that leaves the question out. One that is offline would be refused again, and the user told so twice. */
function repeatOnce(deviceId: string, command: string) {
  const [tcp, car] = [useTcpStore(), useCarStore()];
  const { reading } = tcp;
  const timer = setTimeout(() => {
    dropRepeat();
    if (reading === tcp.reading && deviceId === car.deviceData.deviceId) getFuncId(deviceId, command);
  }, REPEAT);
  // The state that is known may be an old one: a refusal tells it too.
  const stop = useWebsocketStore().socketTask.on(codes.error, () => dropRepeat());
  dropRepeat = () => {
    clearTimeout(timer);
    stop();
  };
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
