import { get, getMany, set, update } from "idb-keyval";
import { logError } from "../bridge.ts";
import { createRootReducer, createStore, type MountedSlice } from "./store.ts";

interface Sealed {
  iv: Uint8Array<ArrayBuffer>;
  cipher: ArrayBuffer;
}

const STATE_ENTRY = "root";
const KEY_ENTRY = "storageKey";
const RETRY_MS = 1000;
const ALGORITHM = "AES-GCM";

/** Tries until it succeeds, however long that takes: the disk may be slow or full, or a virus scanner hold the file. */
async function insist<Result>(work: () => Promise<Result>, onTrouble?: () => void): Promise<Result> {
  for (let isFirst = true; ; isFirst = false) {
    try {
      return await work();
    } catch (error) {
      if (isFirst) logError("The page's storage failed", error);
      if (isFirst) onTrouble?.();
      await new Promise((resolve) => setTimeout(resolve, RETRY_MS));
    }
  }
}

async function readEntries(): Promise<{ sealed?: Sealed; key?: CryptoKey }> {
  try {
    const [sealed, key] = await getMany([STATE_ENTRY, KEY_ENTRY]);
    return { sealed, key };
  } catch (error) {
    // With these errors the browser says that an entry is lost for good, or that it stores nothing for this page.
    if (error instanceof DOMException && /^(NotReadable|Security)Error$/.test(error.name)) return {};
    throw error;
  }
}

/**
 * The slices that were stored, each as a JSON text within the JSON of them all. Only what can never be opened again, such
 * as a state whose key is lost, counts as nothing: the next write replaces it.
 */
async function readState(onTrouble: () => void): Promise<Record<string, unknown>> {
  const { sealed, key } = await insist(readEntries, onTrouble);
  if (!sealed || !key) return {};
  try {
    const text = await crypto.subtle.decrypt({ name: ALGORITHM, iv: sealed.iv }, key, sealed.cipher);
    const slices: Record<string, string> = JSON.parse(new TextDecoder().decode(text));
    return Object.fromEntries(Object.entries(slices).map(([name, slice]) => [name, JSON.parse(slice)]));
  } catch (error) {
    logError("The stored sign-in cannot be opened", error);
    return {};
  }
}

/** A key that the browser keeps for this page and that no script can read out. */
async function storageKey(): Promise<CryptoKey> {
  const stored = await get<CryptoKey>(KEY_ENTRY);
  if (stored) return stored;
  let key = await crypto.subtle.generateKey({ name: ALGORITHM, length: 256 }, false, ["encrypt", "decrypt"]);
  await update<CryptoKey>(KEY_ENTRY, (madeMeanwhile) => (key = madeMeanwhile ?? key));
  return key;
}

/** The slices hold the server token and the PIN's hash, so they are stored encrypted. */
async function writeState(slices: Record<string, unknown>): Promise<void> {
  const texts = Object.entries(slices).map(([name, slice]) => [name, JSON.stringify(slice)]);
  const text = new TextEncoder().encode(JSON.stringify(Object.fromEntries(texts)));
  const iv = crypto.getRandomValues(new Uint8Array(12));
  const cipher = await crypto.subtle.encrypt({ name: ALGORITHM, iv }, await storageKey(), text);
  await set(STATE_ENTRY, { iv, cipher } satisfies Sealed);
}

/** Under way while the state has changes that a reload of the window would lose. */
let writing: Promise<void> | undefined;

export const whenStored = async () => writing;

/**
 * A store whose sign-in, settings and kept lists survive a restart. It exists only once these have been read, so that no
 * empty state is ever written over them. `onTrouble` hears that this takes more than one try.
 */
export async function createPersistedStore(slices: MountedSlice[], onTrouble: () => void) {
  const keptLists = slices.filter((slice) => slice.persisted).map((slice) => slice.reducerPath);
  const persisted = new Set(["auth", "initInstall", "getSetting", ...keptLists]);
  const persistedIn = (state: object) =>
    Object.fromEntries(Object.entries(state).filter(([name]) => persisted.has(name)));

  const store = createStore(createRootReducer(slices), persistedIn(await readState(onTrouble)));
  let stored = persistedIn(store.getState());
  const isStored = () => Object.entries(persistedIn(store.getState())).every(([name, slice]) => slice === stored[name]);

  /** One write at a time, each of the newest state, so that an older one never lands on it. */
  async function storeChanges() {
    while (!isStored()) {
      const current = persistedIn(store.getState());
      await insist(() => writeState(current));
      stored = current;
    }
    writing = undefined;
  }

  store.subscribe(() => {
    if (!writing && !isStored()) writing = storeChanges();
  });
  return store;
}
