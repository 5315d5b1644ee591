/*
 * Turns a PIN into a salted SHA-256 hash, checked later by hashing again with the same salt.
 */
import type { AuthState } from "#ui/core/session/authSlice.ts";

export type Pin = NonNullable<AuthState["pin"]>;

export const PIN_LENGTH = 4;

/**
 * Padding keeps two digits per byte: 10 gives "0a".
 */
const toHex = (bytes: Uint8Array) => Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");

export async function hashPin(pin: string, salt = toHex(crypto.getRandomValues(new Uint8Array(16)))): Promise<Pin> {
  const digest = await crypto.subtle.digest("SHA-256", new TextEncoder().encode(salt + pin));
  return { salt, hash: toHex(new Uint8Array(digest)) };
}
