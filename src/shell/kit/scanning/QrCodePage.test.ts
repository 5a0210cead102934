// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { useFakePhone } from "../../../../test/fakePhone.ts";
import { mounted } from "../../../../test/mounted.ts";
import { loadTexts, t } from "../../texts.ts";
import QrCodePage from "./QrCodePage.vue";

// Vitest moves this call above the imports, so the page gets the stub instead of the real reader.
// The factory may still name the variable declared below it, because that is read only when a
// component is created.
vi.mock("../../../phone/browser/CodeReader.vue", () => ({
  default: {
    emits: ["success", "error"],
    render: () => null,
    // The event fires during creation, so the result has to be set before the page is mounted.
    created(this: { $emit(event: string, value: string): void }) {
      this.$emit(...reading);
    },
  },
}));
let reading: [event: string, value: string];

test("A code goes to the page below; without a camera the page closes after saying so", async () => {
  const phone = useFakePhone();
  await loadTexts("en");
  const codes: string[] = [];
  // Noting the number of moves at the time of the call proves the order: the page below gets the
  // code before the navigation back.
  phone.page.h5Qrcode = ({ code }) => codes.push(`${code} before ${phone.moves.length} moves`);
  reading = ["success", "Company_7"];
  mounted(QrCodePage);
  expect([codes, phone.moves]).toEqual([["Company_7 before 0 moves"], ["navigateBack 1"]]);

  reading = ["error", "auth deny"];
  mounted(QrCodePage);
  expect(phone.modals).toMatchObject([{ title: t("camera.refused"), showCancel: false }]);
  // The page closes asynchronously after the modal, hence the wait. The count of two includes the
  // move back from the first half.
  await vi.waitFor(() => expect(phone.moves).toHaveLength(2));
});
