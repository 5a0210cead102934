// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { nextTick } from "vue";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { mounted } from "../../../test/mounted.ts";
import { getCompanyList, getNoticePersonally } from "../platform/services.ts";
import { loadTexts, t } from "../texts.ts";
import CompanyOrderSheet from "./CompanyOrderSheet.vue";
import OptionSelector from "./OptionSelector.vue";
import ServerSheet from "./ServerSheet.vue";

// The factory stands in for the whole module, so just these two functions exist here. Each returns
// undefined until a test gives it an answer, which must happen before the tap that calls it.
vi.mock("../platform/services.ts", () => ({ getCompanyList: vi.fn(), getNoticePersonally: vi.fn() }));

let phone: ReturnType<typeof useFakePhone>;
beforeEach(async () => {
  phone = useFakePhone();
  await loadTexts("en");
});

test("The server sheet refuses an empty address or port and stays open with its input", async () => {
  // All three listeners write into one list, so the last expectation checks the order of the
  // events as well as their values.
  const events: unknown[] = [];
  const sheet = "#src-components-l-popup-";
  const { tap, type } = mounted(ServerSheet, {
    open: true,
    ip: "192.168.161.1",
    listData: [{ ip: "10.0.0.1", port: "8337", value: "10.0.0.1:8337" }],
    "onUpdate:open": (open: boolean) => events.push(open),
    onConfirm: (server: object) => events.push(server),
    onCancel: () => events.push("cancel"),
  });
  // The address is given but the port is still empty, so this confirm brings `popup.msg2`. After
  // the address becomes a blank, both are missing and `popup.msg1` appears, which shows that the
  // address is checked first and that a space counts as empty.
  await tap(`${sheet}btn-confirm`);
  await type(`${sheet}input-ip`, " ");
  await tap(`${sheet}btn-confirm`);
  expect(phone.toasts).toEqual([t("popup.msg2"), t("popup.msg1")]);
  expect(events).toEqual([]);

  await tap("#pages-components-wo-pop-selector-btn-trigger");
  await tap("#pages-components-wo-pop-selector-btn-item-0");
  await type(`${sheet}input-port`, "9337");
  await tap(`${sheet}btn-confirm`);
  await tap(`${sheet}btn-cancel`);
  expect(events).toEqual([false, { ip: "10.0.0.1", port: "9337" }, false, "cancel"]);
});

test("Only a choice or the trigger closes the selector, and a disabled option is none", async () => {
  const onChange = vi.fn();
  const selector = "#pages-components-wo-pop-selector-";
  // Two options share the value "b", so `onChange` needs the position as its second argument to
  // tell them apart.
  const options = [{ value: "a", disabled: true }, { value: "b" }, { value: "b" }];
  const { tap, find, texts, props } = mounted(OptionSelector, { selectOptions: options, onChange });
  await tap(`${selector}btn-trigger`);
  await nextTick();
  // Focus lands on item 1 because item 0 is disabled. It moves after the panel has been rendered,
  // hence the `nextTick` before it.
  expect(document.activeElement).toBe(find(`${selector}btn-item-1`));
  await tap(`${selector}btn-item-0`);
  expect(onChange).not.toHaveBeenCalled();
  await tap(`${selector}btn-item-2`);
  expect(onChange).toHaveBeenCalledExactlyOnceWith({ value: "b" }, 2);
  expect(() => find(`${selector}btn-panel`)).toThrow();

  await tap(`${selector}btn-trigger`);
  // The options change while the panel is open, and everything moves down by one. Both "b" rows
  // carry the mark, so it follows the chosen value; a remembered position 2 would mark one row
  // alone.
  props.selectOptions = [{ value: "c" }, ...options];
  await nextTick();
  expect(texts(".option")).toEqual(["c", "a", "b✓", "b✓"]);
});

test("The company sheet reports a company with one of its own orders", async () => {
  const onCheckPopupData = vi.fn();
  const popup = "#pages-components-Popup-";
  const companies = [
    { id: 1, name: "North" },
    { id: 2, name: "South" },
  ];
  // The uid equals the name, so the text of a row also tells which order it is.
  const order = (name: string) => ({ setupNoticeList: [{ uid: name, name, templateUid: "" }] });
  vi.mocked(getCompanyList).mockResolvedValue({ setupCompanyList: companies } as never);
  const { tap, find, texts, props } = mounted(CompanyOrderSheet, { popType: 1, clearKey: 0, onCheckPopupData });
  const settled = () => vi.waitFor(() => find(`${popup}btn-order-item-0`));

  await tap(`${popup}btn-open`);
  await tap(`${popup}btn-confirm`);
  expect(phone.toasts).toEqual([t("popup.chooseCompany")]);
  await tap(`${popup}btn-open`);
  await vi.waitFor(() => find(`${popup}btn-company-item-1`));

  // The first company's answer comes after the second was chosen.
  let answer = (_reply: object) => {};
  // The first request stays open until `answer` is called. Answers set with "Once" are used up in
  // the order of the calls, so each must be queued right before the tap that asks for it.
  vi.mocked(getNoticePersonally).mockReturnValueOnce(new Promise((resolve) => (answer = resolve as never)));
  await tap(`${popup}btn-company-item-0`);
  vi.mocked(getNoticePersonally).mockResolvedValueOnce(order("S-1") as never);
  await tap(`${popup}btn-company-item-1`);
  // The orders of North arrive after South was chosen and must be dropped. Otherwise the list
  // would offer N-1 under South.
  answer(order("N-1"));
  await settled();
  expect(texts(`${popup}btn-order-item-0 span`)).toEqual(["S-1"]);

  // An order is optional: the company alone is reported and shown as "South". With an order it
  // becomes "South/S-1", and the order travels inside the reported company.
  await tap(`${popup}btn-confirm`);
  expect(find(`${popup}lang-selected-value`).textContent).toBe("South");
  expect(onCheckPopupData).toHaveBeenLastCalledWith({ id: 2, name: "South" });
  await tap(`${popup}btn-order-item-0`);
  await tap(`${popup}btn-confirm`);
  expect(find(`${popup}lang-selected-value`).textContent).toBe("South/S-1");
  expect(onCheckPopupData.mock.lastCall).toMatchObject([{ id: 2, order: { uid: "S-1" } }]);

  // A failed request must leave the order list empty, or S-1 of South would remain on offer under
  // North.
  vi.mocked(getNoticePersonally).mockRejectedValueOnce(new Error("no network"));
  await tap(`${popup}btn-company-item-0`);
  expect(texts(`${popup}btn-order-item-0`)).toEqual([]);

  vi.mocked(getNoticePersonally).mockResolvedValueOnce(order("N-1") as never);
  await tap(`${popup}btn-company-item-0`);
  await settled();
  // A changed `clearKey` is the parent's signal to forget the choice. Tapping an order that is
  // still listed must not bring the old label back.
  props.clearKey = 1;
  await nextTick();
  await tap(`${popup}btn-order-item-0`);
  expect(phone.toasts).toHaveLength(2);
  expect(find(`${popup}lang-selected-value`).textContent).toBe("");
});
