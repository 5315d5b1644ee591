import { createCipheriv, createDecipheriv, randomBytes } from "node:crypto";
import { existsSync, mkdirSync, readFileSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout } from "node:timers/promises";
import { isRecord } from "#shared/values/json.ts";
import type { Secrets } from "./shell.ts";

const PORT_TRIES = 20;
const PORT_RETRY_MS = 250;

/** The path of one of the host's own files, in a folder that only the user can enter. */
export function hostFile(dataDir: string, name: string): string {
  const folder = join(dataDir, "host");
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  return join(folder, name);
}

export const rememberedPort = (file: string) => (existsSync(file) && Number(readFileSync(file, "utf8"))) || undefined;

/** Another program has the port, or the system keeps it to itself, as Windows may after a restart. */
export const isPortRefused = (error: unknown) => isRecord(error) && /^(EADDRINUSE|EACCES)$/.test(String(error.code));

/**
 * Listens on the remembered port, waiting some seconds for another program to leave it, and else on a free one. The
 * free one is remembered in its place only when the caller says so: what belongs to the old address, such as the page's
 * storage, would otherwise be out of reach for good.
 */
export async function listenOnRememberedPort<Listening extends { url: string }>(
  file: string,
  listen: (port: number) => Promise<Listening>,
) {
  const remembered = rememberedPort(file) ?? 0;

  async function tryRemembered(triesLeft: number): Promise<Listening> {
    try {
      return await listen(triesLeft ? remembered : 0);
    } catch (error) {
      if (!isPortRefused(error) || !triesLeft) throw error;
      await setTimeout(PORT_RETRY_MS);
      return tryRemembered(triesLeft - 1);
    }
  }

  const listening = await tryRemembered(PORT_TRIES);
  const port = Number(new URL(listening.url).port);
  const remember = () => writeFileSync(file, String(port), { flush: true });
  if (!remembered) remember();
  return { listening, hasMoved: Boolean(remembered) && port !== remembered, remember };
}

const CIPHER = "aes-256-gcm";
const KEY_BYTES = 32;
const NONCE_BYTES = 12;
const TAG_BYTES = 16;

/** Seals secrets under a key file that only the user can read. */
export function keyFileSecrets(dataDir: string): Secrets {
  function key(): Buffer {
    const file = hostFile(dataDir, "secrets.key");
    // A full disk may have left an empty file.
    const isWhole = statSync(file, { throwIfNoEntry: false })?.size === KEY_BYTES;
    if (!isWhole) writeFileSync(file, randomBytes(KEY_BYTES), { mode: 0o600, flush: true });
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
