import type { Store } from "../phone.ts";
import { localeKey } from "./locale.ts";
import { secrets } from "./secrets.ts";

/** The keys of the application. A browser that blocks storage reads as an empty one. */
export function storedKeys(): string[] {
  try {
    return Object.keys(localStorage).filter((key) => key !== localeKey);
  } catch {
    return [];
  }
}

export const store: Store = {
  get(key) {
    try {
      return localStorage.getItem(key) ?? "";
    } catch {
      return "";
    }
  },
  /** Throws when the storage is full. */
  set: (key, value) => localStorage.setItem(key, value),
  remove(key) {
    try {
      localStorage.removeItem(key);
    } catch {}
  },
  async clear() {
    for (const key of storedKeys()) localStorage.removeItem(key);
    await secrets.clear();
  },
  secret: secrets,
};
