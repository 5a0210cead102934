import { expect, test } from "vitest";
import { createCatalogue } from "./catalogue.ts";

test("a catalogue finds texts, list elements and lists, fills named values, and shows a missing key as itself", () => {
  const model = {
    toast: ["asked", "saved"],
    page: { title: "{count} of {all}", days: ["Mo", "Tu"] },
    states: [["on", "off"], ["ok"]],
  };
  const { use, t, list } = createCatalogue<typeof model>();
  expect(t("page.title")).toBe("page.title");
  use(model);
  expect(t("toast[1]")).toBe("saved");
  expect(t("page.title", { count: 3 })).toBe("3 of {all}");
  expect(t("toast[7]")).toBe("toast[7]");
  expect(list("page.days")).toEqual(["Mo", "Tu"]);
  expect(list("states[0]")).toEqual(["on", "off"]);
  expect(t("states[1][0]")).toBe("ok");
});
