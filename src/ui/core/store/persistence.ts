import { del, get, set, update } from "idb-keyval";
import { persistReducer, persistStore, type Storage } from "redux-persist";
import { createRootReducer, createStore, type MountedSlice } from "./store.ts";

interface Sealed {
  iv: Uint8Array<ArrayBuffer>;
  cipher: ArrayBuffer;
}

const KEY_ENTRY = "storageKey";

/** A key that the browser keeps for this page and that no script can read out. */
async function storageKey(): Promise<CryptoKey> {
  const stored = await get<CryptoKey>(KEY_ENTRY);
  if (stored) return stored;
  let key = await crypto.subtle.generateKey({ name: "AES-GCM", length: 256 }, false, ["encrypt", "decrypt"]);
  await update<CryptoKey>(KEY_ENTRY, (madeMeanwhile) => (key = madeMeanwhile ?? key));
  return key;
}

// Sealing is asynchronous; writes take turns so that an older state never lands on a newer one.
let lastWrite: Promise<unknown> = Promise.resolve();

/** The persisted slices hold the server token and the PIN's hash, so they are stored encrypted. */
const sealedStorage: Storage = {
  async getItem(name) {
    const sealed = await get<Sealed>(name);
    if (!sealed) return null;
    const text = await crypto.subtle.decrypt({ name: "AES-GCM", iv: sealed.iv }, await storageKey(), sealed.cipher);
    return new TextDecoder().decode(text);
  },
  setItem(name, text) {
    const write = async () => {
      const iv = crypto.getRandomValues(new Uint8Array(12));
      const cipher = await crypto.subtle.encrypt(
        { name: "AES-GCM", iv },
        await storageKey(),
        new TextEncoder().encode(text),
      );
      await set(name, { iv, cipher } satisfies Sealed);
    };
    lastWrite = lastWrite.then(write, write);
    return lastWrite;
  },
  removeItem: (name) => del(name),
};

export function createPersistedStore(slices: MountedSlice[]) {
  const keptLists = slices.filter((slice) => slice.persisted).map((slice) => slice.reducerPath);
  const whitelist = ["auth", "initInstall", "getSetting", ...keptLists];
  const settings = { key: "root", keyPrefix: "", storage: sealedStorage, whitelist };
  const store = createStore(persistReducer(settings, createRootReducer(slices)));
  return { store, persistor: persistStore(store) };
}
