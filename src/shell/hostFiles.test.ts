/*
 * Checks that a sealed secret survives a fresh reader, and that a foreign key or a changed byte
 * makes opening throw.
 */
import { statSync } from "node:fs";
import { expect, test } from "vitest";
import { temporaryFolder } from "#testing/backend.ts";
import { hostFile, keyFileSecrets } from "./hostFiles.ts";

test("a sealed secret opens after a restart, but not when altered or in another data folder", () => {
  const dataDir = temporaryFolder();
  const sealed = keyFileSecrets(dataDir).seal("token ₹");
  const bytes = Buffer.from(sealed, "base64");
  expect(bytes.includes("token")).toBe(false);
  expect(keyFileSecrets(dataDir).open(sealed)).toBe("token ₹");
  if (process.platform !== "win32") expect(statSync(hostFile(dataDir, "secrets.key")).mode & 0o077).toBe(0);

  expect(() => keyFileSecrets(temporaryFolder()).open(sealed)).toThrow();
  // Bytes 0 to 11 are the nonce, so byte 13 is ciphertext; one flipped bit there fails the tag
  // check.
  bytes.writeUInt8(bytes.readUInt8(13) ^ 1, 13);
  expect(() => keyFileSecrets(dataDir).open(bytes.toString("base64"))).toThrow();
});
