/*
 * Maps parties, their addresses and their notes, and ties a party to its vouchers, payments and
 * category.
 */
import type { RelationMappings } from "objection";
import type { PartyAddressRow, PartyNoteRow, PartyRow } from "#shared/records/index.ts";
import { Product_Category } from "./catalogue.ts";
import { hasMany, hasOne, tableModel } from "./tableModel.ts";
import { Payment, Voucher } from "./vouchers.ts";

export class Party extends tableModel<PartyRow>("party") {
  declare party_addresses?: Party_address[];
  declare voucher?: Voucher[];
  declare payment?: Payment[];
  declare category?: Product_Category | null;

  /**
   * The lists match the party's id against `party_id` in the other table, whereas `category`
   * starts from the party's own `category_id`. Voucher and payment lists aren't limited here, so a
   * query that wants only some of them must filter them itself.
   */
  static override relationMappings = (): RelationMappings => ({
    party_addresses: hasMany(Party_address, "party.id", "party_address.party_id"),
    voucher: hasMany(Voucher, "party.id", "voucher.party_id"),
    payment: hasMany(Payment, "party.id", "payment.party_id"),
    category: hasOne(Product_Category, "party.category_id", "category.id"),
  });
}

export class Party_address extends tableModel<PartyAddressRow>("party_address") {
  declare party?: Party | null;

  static override relationMappings = (): RelationMappings => ({
    party: hasOne(Party, "party_address.party_id", "party.id"),
  });
}

export class PartyNote extends tableModel<PartyNoteRow>("party_notes") {}
