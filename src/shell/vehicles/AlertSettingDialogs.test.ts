// @vitest-environment happy-dom

import { createPinia, setActivePinia } from "pinia";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { nextTick } from "vue";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { mounted } from "../../../test/mounted.ts";
import {
  type GeneralACKResultType,
  JTDeviceGeneralACKResponseSchema,
  SetTextIssuedRequestSchema,
} from "../../protocol/platform/gen/platform_pb.ts";
import { codes, decodeData, encodeData } from "../../protocol/platform/messages.ts";
import { useCarStore } from "../platform/carStore.ts";
import { useWebsocketStore } from "../platform/websocketStore.ts";
import { loadTexts, t } from "../texts.ts";
import AlertSettingDialogs from "./AlertSettingDialogs.vue";

let phone: ReturnType<typeof useFakePhone>;
const [onCloseAlert, onUpdateDevice] = [vi.fn(), vi.fn()];

// The order matters: Pinia must be active before a store is used, and the socket exists only after
// init. The mocks are shared by all tests, so their calls are cleared here.
beforeEach(async () => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  phone = useFakePhone();
  await loadTexts("en");
  setActivePinia(createPinia());
  useCarStore().setDeviceData({ deviceId: "70001" });
  useWebsocketStore().init({ url: "ws://fleet/ws", user: {} });
  phone.sockets[0]?.emit("open");
});
afterEach(() => useWebsocketStore().close());

/**
 * Mounts the dialog closed and then opens it, so that it goes through the change of openAlert.
 * Without minutes the field keeps its initial value, while an empty string clears it.
 */
async function save(minutes?: string) {
  const dialog = mounted(AlertSettingDialogs, { openAlert: false, onCloseAlert, onUpdateDevice });
  dialog.props.openAlert = true;
  await nextTick();
  if (minutes !== undefined) await dialog.type("input", minutes);
  await dialog.tap(".van-dialog__confirm");
}
/**
 * Replies as the platform would, for the same vehicle. Advancing by 0 ms lets the pending promises
 * run without moving the fake clock.
 */
const answer = async (result: GeneralACKResultType) => {
  const reply = encodeData(codes.setResult, { deviceId: "70001", result }, JTDeviceGeneralACKResponseSchema);
  phone.sockets[0]?.emit("message", reply);
  await vi.advanceTimersByTimeAsync(0);
};

// An untouched field sends 15. Typed values are held between 1 and 60, so 75 becomes 60, and an
// empty field counts as 1.
test.each([
  [undefined, 15],
  ["0", 1],
  ["75", 60],
  ["", 1],
])("%j minutes are sent as %i", async (typed, sent) => {
  await save(typed);
  expect(decodeData(phone.sockets[0]?.sent.at(-1) as Uint8Array, SetTextIssuedRequestSchema).body).toMatchObject({
    textIssuedCont: [{ deviceId: "70001", textMark: [3], textContent: `$WAKEUP${sent}` }],
  });
});

test("The wake time counts as set when the recorder has agreed", async () => {
  await save();
  await answer(0);
  expect(phone.toasts).toEqual([`${t("lowPower.setTimeTo")} 15 ${t("lowPower.minute")}`]);
  expect(onCloseAlert).toHaveBeenCalledExactlyOnceWith(false);
  expect(onUpdateDevice).not.toHaveBeenCalled();
  // Closing is immediate, but the update of the vehicle follows only within the next 2 seconds.
  vi.advanceTimersByTime(2000);
  expect(onUpdateDevice).toHaveBeenCalledOnce();
});

// Result 1 stands for the refusal here, and 10 seconds of silence must end the same way.
test.each([
  ["a refusal", () => answer(1)],
  ["no answer", () => vi.advanceTimersByTimeAsync(10_000)],
])("After %s the dialog says so and stays open", async (_, happens) => {
  await save();
  await happens();
  expect(phone.toasts).toEqual([t("lowPower.failed")]);
  // Waits as long as the update takes after a success, so that a late call would be caught too.
  await vi.advanceTimersByTimeAsync(2000);
  expect([onCloseAlert, onUpdateDevice].flatMap(({ mock }) => mock.calls)).toEqual([]);
});
