import { safeStorage } from "electron";
import { keyFileSecrets } from "../hostFiles.ts";
import type { Secrets } from "../shell.ts";

const SEALED_BY_SYSTEM = "system:";

/** Seals with the system's key store, and under the key file on a system that has none. */
export function systemSecrets(dataDir: string): Secrets {
  const keyFile = keyFileSecrets(dataDir);
  return {
    seal: (text) =>
      safeStorage.isEncryptionAvailable()
        ? SEALED_BY_SYSTEM + safeStorage.encryptString(text).toString("base64")
        : keyFile.seal(text),
    open: (sealed) =>
      sealed.startsWith(SEALED_BY_SYSTEM)
        ? safeStorage.decryptString(Buffer.from(sealed.slice(SEALED_BY_SYSTEM.length), "base64"))
        : keyFile.open(sealed),
  };
}
