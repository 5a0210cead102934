import { phone } from "../../phone/phone.ts";

/** Values kept as JSON texts under a prefix. Storage that is full, broken or refused never stops a caller. */
function keysWith(prefix: string) {
  return {
    set(key: string, value: unknown): boolean {
      const stored = this.setText(key, JSON.stringify(value) ?? "null");
      if (stored) console.debug(`Stored ${prefix + key}`);
      return stored;
    },
    setText(key: string, text: string): boolean {
      try {
        phone.store.set(prefix + key, text);
        return true;
      } catch (failure) {
        console.error(`Storing ${prefix + key} failed`, failure);
        return false;
      }
    },
    /** The stored text; empty when the key was never written, false when the storage fails. */
    get(key: string): string | false {
      try {
        return phone.store.get(prefix + key);
      } catch (failure) {
        console.error(`Reading ${prefix + key} failed`, failure);
        return false;
      }
    },
    /** The stored value, or null when there is none that can be read. */
    read<T>(key: string): T | null {
      try {
        return JSON.parse(this.get(key) || "null");
      } catch {
        console.error(`${prefix + key} holds no JSON`);
        return null;
      }
    },
    /** The entries of the stored list; none when there is no list that can be read. */
    list<T>(key: string): T[] {
      const stored = this.read<T[]>(key);
      return Array.isArray(stored) ? stored.filter(Boolean) : [];
    },
    remove(key: string): void {
      try {
        phone.store.remove(prefix + key);
      } catch (failure) {
        console.error(`Removing ${prefix + key} failed`, failure);
      }
    },
  };
}

export const session = keysWith("storage_");

/** Keys without the prefix: `collectInfo`, `allTreeNode`, `deviceNode`, `companyNode`, `ipLocal`, `hapticEnabled`. */
export const plainKeys = keysWith("");
