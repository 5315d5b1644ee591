import { type VoucherType, voucherRules } from "#shared/documents/voucherTypes.ts";
import { deliveryState, supplyTo } from "#shared/gst/placeOfSupply.ts";
import { homeStateOf } from "#shared/gst/states.ts";
import { buildVoucherLine, type CartItem, type LineFigures, type VoucherLine } from "#shared/gst/voucherLine.ts";
import { WAREHOUSE_ID } from "#shared/records/catalogue.ts";
import type { PartyAddressRow, PartyRow, ProductRow } from "#shared/records/index.ts";
import { usualAddress, WALK_IN_PARTY_ID } from "#shared/records/parties.ts";
import { isFlagOn, isFlagOnByDefault } from "#shared/values/flags.ts";
import { type Amount, toNumber } from "#shared/values/money.ts";
import { readRecord } from "../frame/books/records.ts";
import type { Database } from "../frame/database.ts";
import { notFound } from "../frame/refusal.ts";
import { readSetting } from "../settings/settings.ts";
import { listTaxes } from "../taxes/area.ts";
import { requireListedTax } from "../taxes/uses.ts";

/** What a line leaves out (name, price, tax code and so on) is the catalogue's. */
export interface DraftLine extends CartItem {
  product_id: number;
  quantity: number;
  /** Stand in for those that would be worked out, where the tax of a whole has been shared out over its lines. */
  figures?: Partial<LineFigures>;
}

export interface Deal {
  type: VoucherType;
  partyId: number;
  lines: readonly DraftLine[];
  /** The party's by default. */
  placeOfSupply?: Amount;
}

type Party = Partial<PartyRow> & { party_addresses?: PartyAddressRow[] };

export interface PricedDeal {
  lines: VoucherLine[];
  party: Party;
  supply: ReturnType<typeof supplyTo>;
  /** It names a sample party or product. */
  isSample: boolean;
}

export function readHomeState(db: Database): number | null {
  const place_of_supply = toNumber(readSetting(db, "place_of_supply"));
  return homeStateOf({ place_of_supply, gstin: String(readSetting(db, "gstin") ?? "") });
}

/** The address that goes on a party's bill. */
export function billingAddress({ party_addresses, default_address_id }: Party): PartyAddressRow | undefined {
  const usual = usualAddress(party_addresses ?? [], default_address_id);
  return usual?.address ? usual : undefined;
}

/** For a bill of goods or a repair. What the club offers is supplied at the club, wherever its customer lives. */
export function readDeliveryState(db: Database, partyId: number): number | null {
  const party = readRecord<Party>(db, "party", partyId);
  return deliveryState(party, party && billingAddress(party), readHomeState(db));
}

function catalogueLine(product: ProductRow, type: VoucherType): CartItem {
  const isSale = voucherRules[type].side === "sales";
  return {
    warehouse_id: WAREHOUSE_ID,
    product_name: product.name,
    product_code: product.code,
    hsn: product.hsn,
    unit: product.unit,
    type: product.type,
    tax_code: product.tax_code || "GST_NONE",
    item_price: isSale ? product.sale_price : product.cost_price,
    is_tax_included: isSale ? product.is_tax_included : product.is_tax_included_for_purchase,
  };
}

/** Works a deal's lines out as the voucher form would, and writes nothing. */
export function priceDeal(db: Database, deal: Deal): PricedDeal {
  const party = readRecord<Party>(db, "party", deal.partyId) ?? (deal.partyId === WALK_IN_PARTY_ID ? {} : undefined);
  if (!party) throw notFound("Party");
  const supply = supplyTo(party, readHomeState(db), deal.placeOfSupply);
  const taxList = listTaxes(db);
  const options = { isSameState: supply.isSameState, taxList };
  const untaxed = isFlagOnByDefault(readSetting(db, "gst_enable")) ? {} : { tax_code: "GST_NONE", cess_rate: 0 };

  let isSample = isFlagOn(party.is_sample_data);
  const lines = deal.lines.map(({ figures, ...line }) => {
    const product = readRecord<ProductRow>(db, "catalog_product", line.product_id);
    if (!product) throw notFound("Product");
    isSample ||= isFlagOn(product.is_sample_data);
    const given = Object.fromEntries(Object.entries(line).filter(([, value]) => value !== undefined));
    const item = { ...catalogueLine(product, deal.type), ...given, ...untaxed };
    requireListedTax(taxList, item.tax_code);
    return { ...buildVoucherLine(item, options), ...figures };
  });
  return { lines, party, supply, isSample };
}
