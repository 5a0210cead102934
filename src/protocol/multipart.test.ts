import { expect, test } from "vitest";
import { packForm } from "./multipart.ts";

test.each([
  ["a plain name", "seq"],
  ["other scripts", "имя 照片"],
  ["quotes", 'a"; filename="b'],
  ["a header of its own", "a\r\nX-Token: 1\r\n\r\nb"],
  ["all line breaks", "a\nb\rc\r\n\n\r"],
  ["what looks escaped", "a%22b\\"],
])("a form is written as the standard has it, but for the mark: %s", async (_, text) => {
  const form = new FormData();
  form.append(text, text);
  form.append("image", new File([Uint8Array.of(0, 13, 45, 45, 10, 255)], text, { type: "image/jpeg" }));
  form.append(text, new Blob([]));
  const standard = new Response(form);
  const mark = (type?: string | null) => type?.split("boundary=")[1] ?? "";
  const expected = Buffer.from(await standard.arrayBuffer()).toString("latin1");

  const { header, data } = await packForm(form);
  const ofStandard = mark(standard.headers.get("Content-Type"));
  expect(Buffer.from(data).toString("latin1")).toBe(expected.replaceAll(ofStandard, mark(header["Content-Type"])));
});
