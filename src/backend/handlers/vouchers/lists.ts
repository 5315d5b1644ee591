import type { Knex } from "knex";
import type { ListFilter } from "#shared/records/index.ts";

/** Filters for `.modify()`. */
type Filter = (query: Knex.QueryBuilder) => void;

export function ofParty(partyId: number | undefined): Filter {
  return (query) => {
    if (partyId) query.where("party_id", partyId);
  };
}

export function newestFirst(page: ListFilter["page"], date = "created_at"): Filter {
  return (query) => {
    query.orderByRaw(`${date} desc, id desc`);
    if (page) query.limit(page.limit).offset(page.offset);
  };
}

/** What every light row has: its party's name and what the sync mark needs. */
export function lightColumns(db: Knex): (string | Knex.Raw)[] {
  const party = db.raw("(select name from party where party.id = party_id) as party");
  return ["id", "created_at", "sync_status", "syncstamp", "sync_message", party];
}
