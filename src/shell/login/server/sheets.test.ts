// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { nextTick } from "vue";
import { useFakePhone } from "../../../../test/fakePhone.ts";
import { mounted } from "../../../../test/mounted.ts";
import { loadTexts, t } from "../../texts.ts";
import LPopup from "./LPopup.vue";
import WoPopSelector from "./WoPopSelector.vue";

let phone: ReturnType<typeof useFakePhone>;
beforeEach(async () => {
  phone = useFakePhone();
  await loadTexts("en");
});

// The confirm button hands out the address and port only when both are filled. After a refusal the
// sheet emits nothing, so the person can correct the input in place.
test("The server sheet refuses an empty address or port and stays open with its input", async () => {
  const events: unknown[] = [];
  const sheet = "#src-components-l-popup-";
  const { tap, type } = mounted(LPopup, {
    open: true,
    ip: "192.168.161.1",
    listData: [{ ip: "10.0.0.1", port: "8337", value: "10.0.0.1:8337" }],
    "onUpdate:open": (open: boolean) => events.push(open),
    onConfirm: (server: object) => events.push(server),
    onCancel: () => events.push("cancel"),
  });
  await tap(`${sheet}btn-confirm`);
  // The port is still missing here as well, yet this tap adds just `popup.msg1`: the address is
  // checked first, and a lone blank counts as empty.
  await type(`${sheet}input-ip`, " ");
  await tap(`${sheet}btn-confirm`);
  expect(phone.toasts).toEqual([t("popup.msg2"), t("popup.msg1")]);
  expect(events).toEqual([]);

  await tap("#pages-components-wo-pop-selector-btn-trigger");
  await tap("#pages-components-wo-pop-selector-btn-item-0");
  await type(`${sheet}input-port`, "9337");
  await tap(`${sheet}btn-confirm`);
  await tap(`${sheet}btn-cancel`);
  // The chosen list entry fills both fields, and the port typed afterwards replaces 8337. Closing
  // is reported before the server or the cancel. The handler merely records `false`, so the sheet
  // stays mounted for the second button.
  expect(events).toEqual([false, { ip: "10.0.0.1", port: "9337" }, false, "cancel"]);
});

test("Only a choice or the trigger closes the selector, and a disabled option is none", async () => {
  const onChange = vi.fn();
  const selector = "#pages-components-wo-pop-selector-";
  // Two options share the value "b", so a choice needs its index as well: tapping the last one
  // reports 2.
  const options = [{ value: "a", disabled: true }, { value: "b" }, { value: "b" }];
  const { tap, find, texts, props } = mounted(WoPopSelector, { selectOptions: options, onChange });
  await tap(`${selector}btn-trigger`);
  await nextTick();
  // The focus skips the disabled option 0 and lands on option 1.
  expect(document.activeElement).toBe(find(`${selector}btn-item-1`));
  await tap(`${selector}btn-item-0`);
  expect(onChange).not.toHaveBeenCalled();
  await tap(`${selector}btn-item-2`);
  expect(onChange).toHaveBeenCalledExactlyOnceWith({ value: "b" }, 2);
  expect(() => find(`${selector}btn-panel`)).toThrow();

  await tap(`${selector}btn-trigger`);
  props.selectOptions = [{ value: "c" }, ...options];
  await nextTick();
  // The tick goes by value and not by position, so both "b" options keep it after "c" has moved
  // them down.
  expect(texts(".option")).toEqual(["c", "a", "b✓", "b✓"]);
});
