// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { nextTick } from "vue";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { mounted } from "../../../test/mounted.ts";
import { getCompanyList, getNoticePersonally } from "../platform/services.ts";
import { loadTexts, t } from "../texts.ts";
import PopupView from "./PopupView.vue";

vi.mock("../platform/services.ts", () => ({ getCompanyList: vi.fn(), getNoticePersonally: vi.fn() }));

let phone: ReturnType<typeof useFakePhone>;
beforeEach(async () => {
  phone = useFakePhone();
  await loadTexts("en");
});

test("The company sheet reports a company with one of its own orders", async () => {
  const onCheckPopupData = vi.fn();
  const popup = "#pages-components-Popup-";
  const companies = [
    { id: 1, name: "North" },
    { id: 2, name: "South" },
  ];
  const order = (name: string) => ({ setupNoticeList: [{ uid: name, name, templateUid: "" }] });
  vi.mocked(getCompanyList).mockResolvedValue({ setupCompanyList: companies } as never);
  const { tap, find, texts, props } = mounted(PopupView, { popType: 1, clearKey: 0, onCheckPopupData });
  const settled = () => vi.waitFor(() => find(`${popup}btn-order-item-0`));

  await tap(`${popup}btn-open`);
  await tap(`${popup}btn-confirm`);
  expect(phone.toasts).toEqual([t("popup.chooseCompany")]);
  await tap(`${popup}btn-open`);
  await vi.waitFor(() => find(`${popup}btn-company-item-1`));

  // The first company's answer comes after the second was chosen.
  let answer = (_reply: object) => {};
  vi.mocked(getNoticePersonally).mockReturnValueOnce(new Promise((resolve) => (answer = resolve as never)));
  await tap(`${popup}btn-company-item-0`);
  expect(texts(`${popup}lang-order-empty`)).toEqual([]); // while nobody knows yet
  vi.mocked(getNoticePersonally).mockResolvedValueOnce(order("S-1") as never);
  await tap(`${popup}btn-company-item-1`);
  answer(order("N-1"));
  await settled();
  expect(texts(`${popup}btn-order-item-0 span`)).toEqual(["S-1"]);

  await tap(`${popup}btn-confirm`);
  expect(find(`${popup}lang-selected-value`).textContent).toBe("South");
  expect(onCheckPopupData).toHaveBeenLastCalledWith({ id: 2, name: "South" });
  await tap(`${popup}btn-order-item-0`);
  await tap(`${popup}btn-confirm`);
  vi.mocked(getNoticePersonally).mockResolvedValueOnce(order("S-1") as never);
  await tap(`${popup}btn-company-item-1`); // once more, which drops nothing
  await tap(`${popup}btn-confirm`);
  expect(find(`${popup}lang-selected-value`).textContent).toBe("South/S-1");
  const isLastChoice = () => expect(onCheckPopupData.mock.lastCall).toMatchObject([{ id: 2, order: { uid: "S-1" } }]);
  isLastChoice();

  vi.mocked(getNoticePersonally).mockResolvedValue(order("S-1") as never);
  for (const button of ["open", "company-item-0", "cancel", "open", "confirm"]) await tap(`${popup}btn-${button}`);
  isLastChoice(); // as the other company was cancelled

  vi.mocked(getNoticePersonally).mockRejectedValueOnce(new Error("no network"));
  await tap(`${popup}btn-company-item-0`);
  expect(texts(`${popup}btn-order-item-0`)).toEqual([]);
  await vi.waitFor(() => expect(texts(`${popup}lang-order-empty`)).toEqual([t("errMsg.timeout")]));

  vi.mocked(getNoticePersonally).mockResolvedValueOnce(order("N-1") as never);
  await tap(`${popup}btn-company-item-0`);
  await settled();
  props.clearKey = 1;
  await nextTick();
  await tap(`${popup}btn-order-item-0`);
  expect(phone.toasts).toHaveLength(2);
  expect(find(`${popup}lang-selected-value`).textContent).toBe("");
});
