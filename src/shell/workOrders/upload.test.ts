/*
 * Checks the record built for a picked picture against a three-byte file held by the fake phone.
 */
import { expect, test } from "vitest";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { uploadRecord } from "./upload.ts";

test("An upload is known by the digest of the picture's bytes", async () => {
  const phone = useFakePhone();
  const file = { path: "_doc/a.jpg", size: 3 };
  phone.files.set(file.path, new TextEncoder().encode("abc"));
  // The hash is the MD5 of the bytes "abc", so neither the path nor the size goes into it.
  expect(await uploadRecord(file)).toEqual({
    hash: "900150983cd24fb0d6963f7d28e17f72",
    name: "_doc/a.jpg",
    url: "_doc/a.jpg",
    file: { path: "_doc/a.jpg", size: 3, url: "_doc/a.jpg" },
    seq: "1",
  });
});
