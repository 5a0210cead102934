/** Credentials, encrypted with a key that no script can read out of the browser. */
interface Secret {
  /**
   * Kept beside the data, as decryption needs the same value again.
   */
  iv: Uint8Array<ArrayBuffer>;
  data: ArrayBuffer;
}

const result = <T>(request: IDBRequest<T>) =>
  new Promise<T>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject({ errMsg: `secret:fail ${request.error?.message}` });
  });

const database = () => {
  const opening = indexedDB.open("credentials", 1);
  // Runs only where version 1 doesn't exist yet; another table needs a higher version number.
  opening.onupgradeneeded = () => {
    opening.result.createObjectStore("keys");
    opening.result.createObjectStore("secrets");
  };
  return result(opening);
};

let opened: Promise<IDBDatabase> | undefined;
async function table(name: "keys" | "secrets") {
  opened ??= database();
  return (await opened).transaction(name, "readwrite").objectStore(name);
}

async function encryptionKey(): Promise<CryptoKey> {
  // Made before the transaction opens, even when a kept key makes it needless: IndexedDB ends a
  // transaction that has no request waiting, as would happen during crypto work.
  const made = await crypto.subtle.generateKey({ name: "AES-GCM", length: 256 }, false, ["encrypt", "decrypt"]);
  // One transaction, so that two pages that start together agree on one key.
  const keys = await table("keys");
  const kept: CryptoKey | undefined = await result(keys.get("AES-GCM"));
  if (!kept) await result(keys.put(made, "AES-GCM"));
  return kept ?? made;
}

/**
 * Holds the promise, not the key, so calls that overlap share one creation.
 */
let key: Promise<CryptoKey> | undefined;
const useKey = () => {
  key ??= encryptionKey();
  return key;
};

export const secrets = {
  async get(name: string): Promise<string> {
    const secret: Secret | undefined = await result((await table("secrets")).get(name));
    if (!secret) return "";
    const plain = await crypto.subtle.decrypt({ name: "AES-GCM", iv: secret.iv }, await useKey(), secret.data);
    return new TextDecoder().decode(plain);
  },
  async set(name: string, value: string): Promise<void> {
    // AES-GCM must not meet the same iv twice under one key, so each write draws a new one.
    const iv = crypto.getRandomValues(new Uint8Array(12));
    const data = await crypto.subtle.encrypt({ name: "AES-GCM", iv }, await useKey(), new TextEncoder().encode(value));
    // Opened only now that the encryption is done, for the same reason as in `encryptionKey`.
    await result((await table("secrets")).put({ iv, data } satisfies Secret, name));
  },
  async remove(name: string): Promise<void> {
    await result((await table("secrets")).delete(name));
  },
  async clear(): Promise<void> {
    // The key stays in its table, so the one held in `key` still fits what is written next.
    await result((await table("secrets")).clear());
  },
};
