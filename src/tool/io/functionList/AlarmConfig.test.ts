// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { openDevicePage } from "../../../../test/devicePage.ts";
import AlarmConfig from "./AlarmConfig.vue";

test("the function list names the codes that it knows", async () => {
  // Input 3 carries code 24, the lift's. Input 4 has code 40 and x has no code at all, and both
  // fall back to the same text.
  const page = await openDevicePage(AlarmConfig, { commands: { $IOSIGNALTYPEV3: "$IOSIGNALTYPEV3,3*24,4*40,x;" } });
  const rows = ["3", "4", "x"].map((input) => page.row(`IO S/N  ${input}`).lastElementChild?.previousElementSibling);
  expect(rows.map((row) => row?.textContent)).toEqual([
    "Lift sensor signal",
    "Function not configured",
    "Function not configured",
  ]);
});
