/*
 * Holds the fixed texts and figures from which masters.ts makes products and parties: the items of
 * each flavor by category, the people and firms, and towns in other states. Position carries
 * meaning here. The place of a category and of an item goes into the product code, and the place
 * of a party decides the minute it joined and which membership it gets. Moving an entry therefore
 * changes the records that come out.
 */
import type { Flavor } from "#shared/editions.ts";
import type { PartyType } from "#shared/records/index.ts";

/** Sale prices include GST, as on a shelf; cost prices do not. An item without a cost price is a service. */
type Item = [name: string, hsn: string, unit: string, taxCode: string, cost: number, price: number];

/**
 * The keys become the names of product categories. A cost of 0 makes addProducts store a service,
 * with no opening stock and no low stock limit. The prices leave a margin after tax: the detergent
 * sells at 255 with 18 percent included, which is about 216 before tax, against a cost of 176.
 */
const provisions: Record<string, Item[]> = {
  Groceries: [
    ["Basmati Rice 5 kg", "10063020", "PAC", "GST_5", 468, 595],
    ["Whole Wheat Atta 5 kg", "11010000", "PAC", "GST_5", 212, 265],
    ["Toor Dal (loose)", "07136000", "KGS", "GST_EXEMPT", 132, 158],
    ["Sugar (loose)", "17019990", "KGS", "GST_5", 38, 46],
    ["Groundnut Oil 1 L", "15089091", "BTL", "GST_5", 164, 205],
    ["Cow Ghee 500 ml", "04059020", "BTL", "GST_5", 276, 345],
    ["Turmeric Powder 200 g", "09103030", "PAC", "GST_5", 44, 62],
    ["Iodised Salt 1 kg", "25010010", "PAC", "GST_ZERO", 19, 26],
  ],
  "Snacks & Beverages": [
    ["Assam Tea 500 g", "09023020", "PAC", "GST_5", 208, 280],
    ["Filter Coffee 200 g", "09012190", "PAC", "GST_5", 126, 170],
    ["Butter Cookies 400 g", "19053100", "BOX", "GST_5", 104, 145],
    ["Cashew Nuts 250 g", "20081910", "PAC", "GST_5", 224, 299],
    ["Mango Drink 750 ml", "22029920", "BTL", "GST_5", 23, 40],
  ],
  "Home Care": [
    ["Detergent Powder 2 kg", "34025000", "PAC", "GST_18", 176, 255],
    ["Dishwash Liquid 500 ml", "34025000", "BTL", "GST_18", 72, 110],
    ["Floor Cleaner 1 L", "38089400", "BTL", "GST_18", 118, 179],
    ["LED Bulb 9 W", "85395200", "PCS", "GST_18", 58, 99],
  ],
  Kitchenware: [
    ["Steel Tiffin Box", "73239390", "PCS", "GST_5", 290, 425],
    ["Pressure Cooker 3 L", "76151011", "NOS", "GST_5", 1090, 1490],
    ["Electric Kettle 1.5 L", "85167100", "NOS", "GST_18", 610, 949],
  ],
  Services: [
    ["Home Delivery", "996813", "UNT", "GST_18", 0, 59],
    ["Gift Packing", "998540", "UNT", "GST_18", 0, 118],
  ],
};

/**
 * Used in place of the provisions and not beside them, so both lists may have a category called
 * Services and share product codes.
 */
const fitnessGoods: Record<string, Item[]> = {
  Nutrition: [
    ["Whey Protein 1 kg", "21061000", "BOX", "GST_5", 1850, 2499],
    ["Protein Bar 60 g", "21069099", "PCS", "GST_5", 68, 100],
    ["Peanut Butter 500 g", "20081100", "BTL", "GST_5", 185, 275],
    ["Rolled Oats 1 kg", "11041200", "PAC", "GST_5", 150, 215],
    ["Electrolyte Drink 500 ml", "22029990", "BTL", "GST_18", 36, 60],
  ],
  Gear: [
    ["Yoga Mat 6 mm", "95069190", "PCS", "GST_5", 480, 799],
    ["Skipping Rope", "95069190", "PCS", "GST_5", 140, 249],
    ["Shaker Bottle 700 ml", "39241090", "PCS", "GST_18", 120, 229],
    ["Gym Bag", "42029200", "PCS", "GST_18", 520, 899],
  ],
  Services: [
    ["Personal Training Session", "999723", "UNT", "GST_5", 0, 800],
    ["Diet Consultation", "999723", "UNT", "GST_5", 0, 600],
  ],
};

/**
 * Keyed by Flavor, so a new flavor does not compile until it has its list of items.
 */
export const itemsByCategory: Record<Flavor, Record<string, Item[]>> = {
  zentrova: provisions,
  vestramolin: fitnessGoods,
};

/**
 * What addParties needs to know of a person or firm. The phone number, the GSTIN and the address
 * row are made there.
 */
export interface PartyProfile {
  name: string;
  type: PartyType;
  /**
   * The street alone. City, state and pincode are added from the home of the business or from a
   * distant town.
   */
  address: string;
  /** Only firms have one, and with it a GSTIN and thirty days of credit. */
  pan?: string;
  /**
   * Places the party in one of the distant towns and makes that town's state its place of supply.
   */
  isOutOfState?: boolean;
}

/**
 * The six customers without a PAN also become the gym's members and the ones who book. Their
 * number fits the sample memberships, which take 1 + 1 + 1 + 2 + 1 = 6 of them in this order. With
 * fewer, somebody would appear in two of those; with more, the last would be left with just the
 * membership that starts today.
 */
export const partyProfiles: PartyProfile[] = [
  { name: "Anita Sharma", type: "customer", address: "14 Temple Street" },
  { name: "Karthik Subramanian", type: "customer", address: "7 Lake View Road" },
  { name: "Farhan Sheikh", type: "customer", address: "52 Station Road" },
  { name: "Priya Nair", type: "customer", address: "3B Green Park Apartments" },
  { name: "Harpreet Kaur", type: "customer", address: "21 Gandhi Nagar" },
  { name: "Joseph D'Souza", type: "customer", address: "9 Church Lane", isOutOfState: true },
  { name: "Annapurna Caterers", type: "customer", address: "88 Market Road", pan: "AAKFA4821M" },
  { name: "Lotus Residency", type: "customer", address: "5 Ring Road", pan: "AACCL7310P" },
  { name: "Vidya Bhavan Hostel", type: "customer", address: "130 College Road", pan: "AABTV2945K" },
  { name: "Deccan Guest Houses", type: "customer", address: "46 Hill Road", pan: "AAGCD6158R", isOutOfState: true },
  { name: "Sri Ganesh Wholesale", type: "supplier", address: "17 Godown Street", pan: "ABDFS3072H" },
  { name: "Mehta Distributors", type: "supplier", address: "Plot 12, Trade Centre", pan: "AAPFM8416C" },
  {
    name: "Sahyadri Traders",
    type: "supplier",
    address: "Unit 4, Industrial Area",
    pan: "AAJCS5263E",
    isOutOfState: true,
  },
];

/**
 * The state is the GST state code, which also opens the GSTIN of a firm there. The three states
 * differ, so at least two towns remain when addParties drops the one that is the business's own
 * state.
 */
export const distantTowns = [
  { city: "Bengaluru", state: 29, pincode: "560001" },
  { city: "Pune", state: 27, pincode: "411001" },
  { city: "Hyderabad", state: 36, pincode: "500001" },
];
