// A terminal forgets a deleted record, so what must be its own may have been given to another since.

import { isNumberedByParty } from "#shared/documents/voucherTypes.ts";
import type { VoucherRow } from "#shared/records/index.ts";
import { financialYearOf } from "#shared/time/dates.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import { toNumber } from "#shared/values/money.ts";
import type { Books } from "../frame/books/books.ts";
import { matching, type RecordKey, recordKeys } from "../frame/books/matching.ts";
import { type RecordData, type RecordType, selectRecords } from "../frame/books/records.ts";
import type { Database, Row } from "../frame/database.ts";
import { Refusal } from "../frame/refusal.ts";

interface OwnValue {
  key: RecordKey;
  /** Records that differ in this may share the value. */
  within?(record: Row): unknown;
  takenMessage: string;
}

/** Numbers may begin anew each April. */
function numberScope(record: Row): string {
  const { type, party_id, voucher_date } = record as unknown as VoucherRow;
  return [type, financialYearOf(voucher_date), isNumberedByParty(type) && toNumber(party_id)].join();
}

/** A family may share a phone, as imports and the public form allow, so a person is known by name and number together. */
const ownValues: OwnValue[] = [
  {
    key: "memberNumber",
    takenMessage: "Another member now has this member number. Change that number first.",
  },
  {
    key: "memberMobile",
    within: (member) => member.member_name,
    takenMessage: "Another member now has this name and mobile number. Change that member first.",
  },
  {
    key: "leadMobile",
    within: (lead) => lead.name,
    takenMessage: "Another lead now has this name and mobile number. Change that lead first.",
  },
  {
    key: "productCode",
    within: (product) => product.sub_type,
    takenMessage: "Another item now has this code. Change that code first.",
  },
  {
    key: "voucherNumber",
    within: numberScope,
    takenMessage: "Another voucher now has this number. Change or delete that voucher first.",
  },
];

const textOf = (value: unknown) => String(value ?? "").trim();

function hasTwin(db: Database, record: RecordData, { key, within }: OwnValue): boolean {
  const [, column] = recordKeys[key];
  const value = textOf(record[column]);
  const scopeOf = (each: Row) => matchKey(textOf(within?.(each)));
  const holders = value ? matching<RecordData>(db, key, value) : [];
  return holders.some(
    (holder) => holder.id !== record.id && textOf(holder[column]) === value && scopeOf(holder) === scopeOf(record),
  );
}

/** Looks at all the records of a type that have just come back: a package brings its items, and an item its package. */
export function refuseTwins({ db, stamp }: Books, type: RecordType): void {
  const restored = selectRecords(db, "type = ? AND stamp = ? AND state = 'live'", type, stamp);
  const taken = ownValues.find(
    (own) => recordKeys[own.key][0] === type && restored.some(({ data }) => hasTwin(db, data, own)),
  );
  if (taken) throw new Refusal(409, `${recordKeys[taken.key][1]}.in_use`, taken.takenMessage);
}
