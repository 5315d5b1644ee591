/*
 * Makes the products and parties that the generated businesses trade with. Both functions add
 * their categories first, because the records refer to them by id, and then add `count` records
 * through the given `SampleSet`. What is drawn with `set.pick` varies the content, while the index
 * alone decides codes, roles and registration. Callers can therefore work out a product's barcode
 * from its index without reading the product.
 */
import type { Dayjs } from "dayjs";
import { distantTowns, itemsByCategory, partyProfiles } from "#server/sampleData/catalogue.ts";
import type { Party, Product } from "#server/sampleData/masters.ts";
import type { SampleSet } from "#server/sampleData/sampleSet.ts";

const HOME = { city: "Chennai", state: 33, pincode: "600004" };

const BRANDS = ["Amba", "Devi", "Ganga", "Jyoti", "Kamal", "Malli", "Nila", "Ponni", "Surya", "Vaigai"];

/** What the label of the product with this index says. */
export const barcodeOf = (index: number) => String(8_900_000_000_000 + index);

/** The sample goods over and over, each time under another name and code. */
export function addProducts(set: SampleSet, at: Dayjs, count: number): Product[] {
  // Each item stays paired with its category's record, so that a drawn item also brings the right
  // `category_id`. Items without a cost price are left out.
  const kinds = Object.entries(itemsByCategory.zentrova).flatMap(([name, items]) => {
    const category = set.add("category", at, () => ({ name, type: "product" }));
    return items.filter(([, , , , cost]) => cost > 0).map((item) => ({ category, item }));
  });
  return Array.from({ length: count }, (_, index) => {
    const { category, item } = set.pick(kinds);
    const [name, hsn, unit, tax_code, cost_price, sale_price] = item;
    return set.add("catalog_product", at, () => ({
      type: "goods" as const,
      name: `${set.pick(BRANDS)} ${name} ${index + 1}`,
      code: barcodeOf(index),
      category_id: String(category.id),
      hsn,
      unit,
      tax_code,
      cost_price,
      sale_price,
      is_tax_included: 1,
      is_tax_included_for_purchase: 0,
      low_stock_limit: 5,
      custom_attributes: "{}",
      product_images: [],
      inventories_log: [{ ...set.row(at), quantity: 500, remarks: "Opening stock" }],
    }));
  });
}

/** One in ten is a supplier, one in three is registered, and one in five trades from another state. */
export function addParties(set: SampleSet, at: Dayjs, count: number): Party[] {
  const [retail, trade] = ["Retail", "Trade"].map((name) => set.add("category", at, () => ({ name, type: "party" })));
  // Without the home state, so that a party given one of these towns really is in another state.
  const towns = distantTowns.filter(({ state }) => state !== HOME.state);
  return Array.from({ length: count }, (_, index) => {
    const profile = set.pick(partyProfiles);
    const name = `${profile.name} ${index + 1}`;
    // Suppliers have an index that ends in 0, so they never meet this condition and are all in the
    // home town.
    const town = index % 5 === 1 ? set.pick(towns) : HOME;
    // Index 3 gives AAACK0003B, and in the home state the GSTIN 33AAACK0003B1Z5. As only multiples
    // of three get a number, the digits first repeat at index 30,000.
    const pan = index % 3 === 0 ? `AAACK${String(index % 10_000).padStart(4, "0")}B` : null;
    const { address } = profile;
    // Made before the party, which needs the address's id as its default. The address gets its
    // `party_id` in the callback below, where the party's own id is known.
    const billing = { ...set.row(at), ...town, name, phone_number: set.phone(), label: "Billing", address };
    return set.add("party", at, (id) => ({
      name,
      type: index % 10 === 0 ? ("supplier" as const) : ("customer" as const),
      phone_number: billing.phone_number,
      category_id: (pan ? trade : retail)?.id,
      pan,
      gstin: pan && `${String(town.state).padStart(2, "0")}${pan}1Z5`,
      credit_period: pan ? 30 : null,
      opening_balance: 0,
      place_of_supply: town.state,
      is_same_as_billing: 1,
      custom_attributes: "{}",
      default_address_id: billing.id,
      party_addresses: [{ ...billing, party_id: id }],
    }));
  });
}
