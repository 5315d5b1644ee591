/*
 * Turns the lists of the catalogue into stored categories, products and parties. A category is
 * added before the records that carry its id. The results go to trading, the gym and the bookings,
 * which tell private customers from firms by the GSTIN given here.
 */
import type { Dayjs } from "dayjs";
import type { Flavor } from "#shared/editions.ts";
import { readHomeState } from "../documents/pricing.ts";
import type { Settings } from "../settings/settings.ts";
import { distantTowns, itemsByCategory, partyProfiles } from "./catalogue.ts";
import type { SampleSet } from "./sampleSet.ts";

/** For a business that has not said where it is. */
const DEFAULT_STATE = 33;

/** How many a shop keeps of an item: fewer of the dear ones. */
export function fullShelf(cost: number): number {
  // With a sixth as the low stock limit in addProducts, a cost of 468 gives 30 pieces and a limit
  // of 5, and a cost of 38 gives 90 and 15.
  return cost > 400 ? 30 : 90;
}

/**
 * Codes are built from positions counted from one: the second item of the third category is
 * DEMO302. The stock of goods enters as a first row in the inventory log, while services get an
 * empty log.
 */
export function addProducts(set: SampleSet, at: Dayjs, flavor: Flavor) {
  return Object.entries(itemsByCategory[flavor]).flatMap(([categoryName, items], shelf) => {
    const category = set.add("category", at, () => ({ name: categoryName, type: "product" }));
    return items.map(([name, hsn, unit, taxCode, cost, price], place) =>
      set.add("catalog_product", at, () => ({
        type: cost ? ("goods" as const) : ("service" as const),
        name,
        code: `DEMO${shelf + 1}0${place + 1}`,
        category_id: String(category.id),
        unit,
        hsn,
        cost_price: cost,
        sale_price: price,
        tax_code: taxCode,
        is_tax_included: 1,
        is_tax_included_for_purchase: 0,
        low_stock_limit: cost ? fullShelf(cost) / 6 : null,
        custom_attributes: "{}",
        product_images: [],
        inventories_log: cost ? [{ ...set.row(at), quantity: fullShelf(cost), remarks: "Opening stock" }] : [],
      })),
    );
  });
}

export function addParties(set: SampleSet, at: Dayjs, settings: Settings) {
  // Null when the business has not given its state. The address and the GSTIN then fall back to
  // the default state, while place_of_supply is stored as null.
  const homeState = readHomeState(set.books.db);
  const home = {
    city: String(settings.city ?? ""),
    state: homeState ?? DEFAULT_STATE,
    pincode: String(settings.pincode ?? ""),
  };
  // Without this, a party meant to be out of state could land in the business's own.
  const towns = distantTowns.filter(({ state }) => state !== home.state);
  const [retail, trade] = ["Retail", "Trade"].map((name) => set.add("category", at, () => ({ name, type: "party" })));

  return partyProfiles.map(({ name, type, address, pan, isOutOfState }, index) => {
    // One minute apart, so that the parties keep the order of the list.
    const joined = at.add(index, "minute");
    const town = isOutOfState ? set.pick(towns) : home;
    // The address row is made before the party, which names it as default_address_id. It gets its
    // party_id inside the callback, where the party's id is known.
    const billing = { ...set.row(joined), ...town, name, phone_number: set.phone(), label: "Billing", address };
    // The GSTIN is the state code in two digits, the PAN and a fixed ending: 2 + 10 + 3 = 15
    // characters. It must use the state of the chosen town, as the billing address does.
    return set.add("party", joined, (id) => ({
      name,
      type,
      phone_number: billing.phone_number,
      category_id: (pan ? trade : retail)?.id,
      pan: pan ?? null,
      gstin: pan ? `${String(town.state).padStart(2, "0")}${pan}1Z5` : null,
      credit_period: pan ? 30 : null,
      opening_balance: 0,
      place_of_supply: isOutOfState ? town.state : homeState,
      is_same_as_billing: 1,
      custom_attributes: "{}",
      default_address_id: billing.id,
      party_addresses: [{ ...billing, party_id: id }],
    }));
  });
}

/**
 * Both types follow from what the functions return, so a field that is added above reaches the
 * callers without a second declaration.
 */
export type Product = ReturnType<typeof addProducts>[number];
export type Party = ReturnType<typeof addParties>[number];
