import { expect, inject, test } from "vitest";
import { openPage } from "../../../test/browser.ts";

test("a request reaches the sample platform, and every attempt leaves its own result", async () => {
  const page = await openPage(`${inject("url")}tool.html?hash=decodeProto&la=en`);
  const field = (name: string) => page.locator(`#src-views-decode-decodeProto-btn-${name}`);
  const submit = async (name: string, text: string, result: RegExp) => {
    await field(name).fill(text);
    await field("submit").click();
    await expect.poll(() => field("response-data").inputValue()).toMatch(result);
  };
  const service = await field("api-input").inputValue();

  await submit("api-input", service, /^Status code: 200\nResponse data: {"userName":"superman","userGuid":".{36}"}$/);
  await submit("response-structure", '{"name":{"n":1}}', /^The attempt failed: /);
  await submit("request-data", '{"userName":"nobody"}', /^Status code: 500\nResponse data: {.*"errCode":401}$/);
  await submit("request-data", '{"type":-1}', /"type"/);
  await submit("request-data", "{type:1}", /^The attempt failed: .*JSON/);
  await submit("request-data", "[]", /must be JSON objects/);

  await page.route(service, (route) => route.fulfill({ status: 204 }));
  await submit("request-data", "{}", /^Status code: 204\nResponse data: {}$/);
  await page.route(service, (route) => route.abort());
  await submit("request-data", "{}", /^No answer/);

  await submit("response-structure", "", /^No answer/);
  await page.getByText("Data structure cannot be empty").waitFor();
  await submit("request-data", "", /^No answer/);
  await page.getByText("Send data cannot be empty").waitFor();
});
