import type { Database } from "../database.ts";
import type { RecordType } from "./records.ts";

/** What records are found by where no id is known. A new key needs `keyIndexes` once more, as a new migration. */
export const recordKeys = {
  productCode: ["catalog_product", "code"],
  partyPhone: ["party", "phone_number"],
  voucherNumber: ["voucher", "voucher_number"],
  membershipNumber: ["subscription", "subscription_number"],
  membershipParty: ["subscription", "party_id"],
  membershipMember: ["subscription", "member_id"],
  memberNumber: ["member", "member_id"],
  memberMobile: ["member", "mobile"],
  leadMobile: ["enquiry", "mobile"],
  noteLead: ["enquiry_notes", "enquiry_id"],
} satisfies Record<string, [RecordType, string]>;

export type RecordKey = keyof typeof recordKeys;

const keyValue = (key: RecordKey) => `lower(trim(data ->> '${recordKeys[key][1]}'))`;

// With `=` here, SQLite would plan every query that says `type = ?` anew at each use.
const ofItsType = (key: RecordKey) => `type IS '${recordKeys[key][0]}'`;

export const keyIndexes = (Object.keys(recordKeys) as RecordKey[])
  .map((key) => `CREATE INDEX IF NOT EXISTS records_${key} ON records (${keyValue(key)}) WHERE ${ofItsType(key)};`)
  .join("\n");

/** The live records with a key, or those in the recycle bin, oldest first. Case and outer blanks do not count. */
export function matching<Data>(
  db: Database,
  key: RecordKey,
  value: string | number,
  state: "live" | "deleted" = "live",
): Data[] {
  const sql = `SELECT state, data FROM records INDEXED BY records_${key}
               WHERE ${ofItsType(key)} AND ${keyValue(key)} = lower(?) ORDER BY seq`;
  const found = db.all<{ state: string; data: string }>(sql, String(value).trim());
  return found.filter((record) => record.state === state).map(({ data }) => JSON.parse(data));
}
