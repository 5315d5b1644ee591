/*
 * Tests the rules for plans, the default renewal and the round trip of items through a test
 * backend. Everything starts from one valid plan, and each case changes just the fields that it is
 * about. The last test runs the whole path: form values to fields, to the backend, and back to
 * form values.
 */
import { expect, it } from "vitest";
import { createTestBackend, dataOf } from "#testing/backend.ts";
import { type ItemValues, itemRules, toItemFields, toItemValues } from "./itemForm.ts";
import { itemKinds } from "./itemKinds.ts";
import { packageRules, toPackageFields } from "./packageForm.ts";

/**
 * A valid plan billed every 3 months, the unit being the default. Its renewal is null, as nobody
 * has chosen one, and the blanks around the name are there to be trimmed.
 */
const plan: ItemValues = {
  ...toItemValues(undefined, "GST_18"),
  name: " Gold ",
  code: "GLD",
  sale_price: 1180,
  interval: 3,
};

/**
 * Calls each rule of a plan with the field's value and all values, as the form does. Rules that
 * return null drop out through the empty array, so the result lists the messages in the order of
 * the rules.
 */
function faultsOf(values: ItemValues): string[] {
  const rules = Object.entries(itemKinds[0] ? itemRules(itemKinds[0]) : {});
  return rules.flatMap(
    ([field, rule]) => Reflect.apply(Object(rule), null, [Reflect.get(values, field), values]) ?? [],
  );
}

// Each row holds a change to the plan and the messages it should cause. Rows without a message
// matter as well: a count of -1 is ignored while the plan renews by default, and a rate of 100 is
// ignored under standard pricing.
it.each<[Partial<ItemValues>, ...string[]]>([
  [{ expires_after: -1 }],
  [{ name: "  ", code: " AB " }, "Please enter a plan name", "Plan code must be at least 3 characters."],
  [{ sale_price: "", tax_code: "" }, "Please enter a price", "Select Tax"],
  [{ sale_price: "", interval: "" }, "Please enter a price", "Please enter a bill every"],
  [{ sale_price: 0, interval: 1.5 }, "Please enter a value greater than 0", "Please enter a valid no"],
  [{ discount_rate: 100 }],
  [{ discount_rate: 100, pricing_type: "member_pricing" }, "The rate must be less than 100%"],
  [{ renewal: "expires", expires_after: "" }, "Please enter a valid no"],
  [{ renewal: "expires", expires_after: -2 }, "Please enter a valid no"],
])("checks a plan with %j", (change, ...faults) => {
  expect(faultsOf({ ...plan, ...change })).toEqual(faults);
});

// The cases lie on both sides of the short cycle: one day or one week is billed once, while 15
// days or a month gives 0, which stands for renewing.
it.each([
  [1, "day", 1],
  [1, "week", 1],
  [15, "day", 0],
  [1, "month", 0],
] as const)("starts a plan of %i %s with %i bills", (interval, interval_unit, bills) => {
  expect(toItemFields("plan", { ...plan, interval, interval_unit }, 1).plan?.expires_after).toBe(bills);
});

it("reopens each kind of item as it was saved, and keeps a package's name and code apart from theirs", async () => {
  const { api } = await createTestBackend();
  const subProduct = toPackageFields({ name: "Gym", code: "GYM" });
  const { id: packageId } = dataOf(await api.createSubscriptionProduct({ subProduct }));
  // Every field of a plan's form, so that none is shown and not saved.
  const planEdit: Omit<ItemValues, "description" | "hsn" | "addonType" | "is_refundable"> = {
    name: "Silver",
    code: "SLV",
    type: "service",
    unit: "PCS",
    sale_price: 900,
    is_tax_included: 0,
    tax_code: "GST_5",
    custom_attributes: '{"hall":"2"}',
    pricing_type: "member_pricing",
    discount_rate: 15,
    interval: 2,
    interval_unit: "week",
    renewal: "expires",
    expires_after: 4,
  };
  // These values differ from those the items are created with, so a field lost on the way shows
  // up. The blanks in " Daily " are meant to survive, as descriptions are not trimmed.
  const edits: Record<string, Partial<ItemValues>> = {
    plan: planEdit,
    addon: { addonType: "recurring", type: "goods", hsn: "0401", description: " Daily " },
    setup_fee: { is_refundable: true, is_tax_included: 0 },
  };
  // Each kind is created from the same plan values, which also shows that fields of other kinds in
  // the form do no harm.
  for (const { type } of itemKinds) {
    const made = dataOf(await api.createSubscriptionProduct({ subProduct: toItemFields(type, plan, packageId) }));
    // The empty default tax code goes unused, because a stored item is given.
    const values = { ...toItemValues(made, ""), ...edits[type] };
    const edit = { id: made.id, subProduct: toItemFields(type, values, packageId, made) };
    // Reads the backend's answer to the edit back into form values, which must equal those that
    // were sent.
    expect(toItemValues(dataOf(await api.editSubscriptionProduct(edit)), "")).toEqual(values);
  }

  // Fetched again, so that the package now comes with the three items made above.
  const packages = dataOf(await api.getSubscriptionProducts()).filter(({ id }) => id === packageId);
  const asNew = packageRules(packages);
  // The plan is called Silver by now, but the add-on and the setup fee are still Gold, so " gOLD"
  // is taken. The code "gym" clashes with the package itself, as no stored package is given here.
  expect([asNew.name(" gOLD"), asNew.code("gym")]).toEqual(["This name already exists", "This code already exists"]);
  // It may keep the name and code that one of its plans has too.
  const [stored] = packages;
  const asOwn = packageRules(packages, stored && { ...stored, name: plan.name, code: plan.code });
  expect([asOwn.name(plan.name), asOwn.code(plan.code)]).toEqual([null, null]);
});
