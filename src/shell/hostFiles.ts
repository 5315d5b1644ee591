import { createCipheriv, createDecipheriv, randomBytes } from "node:crypto";
import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Secrets } from "./shell.ts";

/** The path of one of the host's own files, in a folder that only the user can enter. */
export function hostFile(dataDir: string, name: string): string {
  const folder = join(dataDir, "host");
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  return join(folder, name);
}

/** Listens on the port of the last launch, because the page's storage is tied to its address; on a free one if that is taken. */
export async function listenOnRememberedPort<Listening extends { url: string }>(
  file: string,
  listen: (port: number) => Promise<Listening>,
): Promise<Listening> {
  const remembered = (existsSync(file) && Number(readFileSync(file, "utf8"))) || 0;
  const listening = await listen(remembered).catch((error: NodeJS.ErrnoException) => {
    if (error.code !== "EADDRINUSE" && error.code !== "EACCES") throw error;
    return listen(0);
  });
  const { port } = new URL(listening.url);
  if (Number(port) !== remembered) writeFileSync(file, port, { flush: true });
  return listening;
}

const CIPHER = "aes-256-gcm";
const NONCE_BYTES = 12;
const TAG_BYTES = 16;

/** Seals secrets under a key file that only the user can read. */
export function keyFileSecrets(dataDir: string): Secrets {
  function key(): Buffer {
    const file = hostFile(dataDir, "secrets.key");
    if (!existsSync(file)) writeFileSync(file, randomBytes(32), { mode: 0o600, flush: true });
    return readFileSync(file);
  }

  return {
    seal(text) {
      const nonce = randomBytes(NONCE_BYTES);
      const cipher = createCipheriv(CIPHER, key(), nonce);
      return Buffer.concat([nonce, cipher.update(text, "utf8"), cipher.final(), cipher.getAuthTag()]).toString(
        "base64",
      );
    },
    open(sealed) {
      const bytes = Buffer.from(sealed, "base64");
      const decipher = createDecipheriv(CIPHER, key(), bytes.subarray(0, NONCE_BYTES), { authTagLength: TAG_BYTES });
      decipher.setAuthTag(bytes.subarray(-TAG_BYTES));
      return Buffer.concat([decipher.update(bytes.subarray(NONCE_BYTES, -TAG_BYTES)), decipher.final()]).toString();
    },
  };
}
