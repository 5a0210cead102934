import { inject, vi } from "vitest";

// Vitest's waits give up after one second, too soon for a busy machine, and it has no setting for that.
const timeout = inject("patience");
const { waitFor, waitUntil } = vi;
const patient = (options: Parameters<typeof waitFor>[1]) =>
  typeof options === "number" ? options : { timeout, ...options };

vi.waitFor = (callback, options) => waitFor(callback, patient(options));
vi.waitUntil = (callback, options) => waitUntil(callback, patient(options));

declare module "vitest" {
  interface ProvidedContext {
    patience: number;
  }
}
