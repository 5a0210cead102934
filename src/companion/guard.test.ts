/*
 * Checks who may frame three paths once an embedding origin is set; headersFor reads the setting
 * at each call, so stubbing it after the import works.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { headersFor } from "./guard.ts";

test("the embedding site may frame the online application and no other page", () => {
  vi.stubEnv("VITE_EMBEDDING_ORIGIN", "https://fleet.example");
  onTestFinished(() => void vi.unstubAllEnvs());
  // The directive stands last in the policy, so the rest is its sources alone.
  const framers = (path: string) => headersFor(path)["Content-Security-Policy"]?.split("frame-ancestors ")[1];
  expect(["/online.html", "/tool.html", "/"].map(framers)).toEqual([
    "'self' https://fleet.example",
    "'self'",
    "'self'",
  ]);
});
