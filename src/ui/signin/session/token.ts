import { parseRecord } from "#shared/values/json.ts";

/** Only a JSON web token tells when it runs out. Any other is good until the server refuses it. */
export function isTokenExpired(token: string, now = Date.now()): boolean {
  try {
    const [, claims = ""] = token.split(".");
    const expiry = parseRecord(atob(claims.replaceAll("-", "+").replaceAll("_", "/")))?.exp;
    return typeof expiry === "number" && expiry * 1000 <= now;
  } catch {
    return false;
  }
}
