import { ref } from "vue";
import { phone } from "../../../phone/phone.ts";
import { scanCode } from "../../kit/scanning/scanCode.ts";
import { plainKeys } from "../../storage/storage.ts";

/** Reads a company's join code for this page: its name, which may hold "_" too, then "_" and its id. */
export function useJoinCode() {
  const company = ref("");
  const companyID = ref("");

  function read(code: string) {
    const end = code.lastIndexOf("_");
    company.value = end < 0 ? "" : code.slice(0, end);
    if (end < 0) return;
    companyID.value = code.slice(end + 1);
    plainKeys.setText("companyID", companyID.value);
  }

  async function clickCode() {
    const scan = await scanCode().catch(() => undefined);
    if (scan) read(scan.result);
  }

  phone.pages.onPage({ h5Qrcode: ({ code }) => read(code) });
  return { company, companyID, clickCode };
}

/** 0 for a text that is no decimal number, or one that no request can carry. */
export const toCompanyId = (text: string) => (/^\s*\d+\s*$/.test(text) && Number(text) < 2 ** 32 ? Number(text) : 0);
