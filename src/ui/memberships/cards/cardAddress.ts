import { isRecord, parseList, parseRecord } from "#shared/values/json.ts";

/**
 * A member's address in what a server calls a card: one address for all, a map from member ids or numbers to
 * addresses, a list of either, or the JSON text of one of these.
 */
export function pickMemberCardUrl(source: unknown, keys: readonly (string | number)[]): string | undefined {
  const list = parseList(source);
  const entries = list.length > 0 ? list : [parseRecord(source) ?? source];
  const own = entries.filter(isRecord).flatMap((map) => keys.map((key) => map[key]));
  return [...own, entries[0]].find(
    (entry): entry is string => typeof entry === "string" && /^(https?|data):/i.test(entry),
  );
}

/** A server may draw a card anew under its old address, so no cache may answer for it. */
export function uncached(url: string): string {
  return /^https?:/i.test(url) ? `${url}${url.includes("?") ? "&" : "?"}refresh=${Date.now()}` : url;
}
