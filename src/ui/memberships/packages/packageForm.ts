/*
 * Checks what is typed for a package and builds the fields to save. The rules compare texts by
 * matchKey, not letter by letter, so names that differ in case or outer blanks count as the same.
 * Saving trims the texts and carries over from the stored package what the dialog does not ask.
 */
import type { SubscriptionProductPayload } from "#shared/records/index.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import { toNumber } from "#shared/values/money.ts";
import type { MembershipPackage } from "#ui/catalogue/index.ts";
import { translate } from "#ui/i18n/index.ts";

/**
 * Shared with the rules for items in itemForm.ts. The messages write the number out.
 */
export const SHORTEST_TEXT = 3;

export interface PackageValues {
  name: string;
  code: string;
}

/**
 * A package shares neither name nor code with another package or with anything that a package sells, unless it was stored
 * so.
 */
export function packageRules(packages: readonly MembershipPackage[], stored?: MembershipPackage) {
  // Leaves out the stored package itself but keeps its own items, whose names it may not take
  // either.
  const others = packages.flatMap((entry) => [entry, ...entry.child_products]).filter(({ id }) => id !== stored?.id);
  // The first comparison lets a package keep its stored text, even where an item has the same; the
  // second looks for the text among the others.
  const isTaken = (field: keyof PackageValues, text: string) =>
    matchKey(text) !== matchKey(stored?.[field]) && others.some((other) => matchKey(other[field]) === matchKey(text));
  return {
    name(name: string) {
      if (!name.trim()) return translate("Please enter a name");
      return isTaken("name", name) ? translate("This name already exists") : null;
    },
    // Blank comes before too short, so an empty field asks for a code. Lengths are taken after
    // trimming.
    code(code: string) {
      if (!code.trim()) return translate("Please enter a code");
      if (code.trim().length < SHORTEST_TEXT) return translate("Code must be at least 3 characters");
      return isTaken("code", code) ? translate("This code already exists") : null;
    },
  };
}

/**
 * The null parent_product and sub_type set a package apart from its items, which carry the
 * package's id and their kind there.
 */
export function toPackageFields({ name, code }: PackageValues, stored?: MembershipPackage): SubscriptionProductPayload {
  return {
    name: name.trim(),
    code: code.trim(),
    parent_product: null,
    sub_type: null,
    type: stored?.type ?? "service",
    sale_price: toNumber(stored?.sale_price),
    cost_price: toNumber(stored?.cost_price),
    is_subscribable: 1,
    is_active: stored?.is_active ?? 1,
    is_tax_included: stored?.is_tax_included ?? 0,
  };
}
