// The columns of each kind's file, and the rules that a row must keep. The page and the server judge by the same ones.
import { isDay } from "../time/dates.ts";
import { PHONE_PATTERN } from "../values/identifiers.ts";

/**
 * One demand on one cell. A row is checked against every rule of its kind, and each broken one
 * gives an error of its own, so a field may have several rules.
 */
interface Rule<Field extends string = string> {
  field: Field;
  /**
   * Gets the cell as `readCell` leaves it, and an empty text where the file lacks the column.
   */
  passes(text: string): boolean;
  Message: string;
  /** The cell may be blank. */
  optional?: boolean;
  /** What the error calls the field, where that is not its name. */
  shownAs?: string;
}

export interface Template<Field extends string = string> {
  /** The header of each field, in the order of the file. */
  columns: Record<Field, string>;
  /**
   * `NoInfer` leaves `columns` alone to set the field names, so a rule for a field without a
   * column does not compile.
   */
  rules: Rule<NoInfer<Field>>[];
  /** Blanks around these cells do not count. */
  trimmed?: NoInfer<Field>[];
}

/**
 * Returns its argument as it is. The call is there for the types: it keeps the field names of each
 * kind, from which `Cells` takes its keys.
 */
const template = <Field extends string>(definition: Template<Field>) => definition;

const isFilled = (text: string) => text.trim() !== "";
/**
 * Takes "12" and "12.5", but not "", "-5", ".5" or "1,200". `checkEachRow` compares a rule's
 * `passes` with this very function to find the fields whose last zeros it drops. Wrapped in
 * another function, it would still check the cell, but 99.90 would no longer become 99.9.
 */
export const isFigure = (text: string) => /^\d+(\.\d+)?$/.test(text);
const isPhone = (text: string) => PHONE_PATTERN.test(text);

/**
 * Whatever is not a yes counts as no, a blank too. So a blank and a "no" in two rows of one
 * voucher do not differ.
 */
export const isYes = (text: string) => /^y(es)?$/i.test(text.trim());

/**
 * Turns "Not  Interested" into "not_interested": a run of blanks becomes a single underscore.
 */
export const normalizeLeadStatus = (text: string) => text.trim().toLowerCase().replace(/\s+/g, "_");

/** Whether a lead is active, by each word that may say so. */
export const leadActiveTokens = new Map(Object.entries({ 1: 1, true: 1, yes: 1, y: 1, 0: 0, false: 0, no: 0, n: 0 }));

/**
 * Compared with what `normalizeLeadStatus` returns, so an entry must be in lower case, with
 * underscores for blanks.
 */
const leadStatuses = ["new", "interested", "not_interested", "converted"];

function rule<Field extends string>(field: Field, passes: Rule["passes"], Message: string): Rule<Field> {
  return { field, passes, Message };
}

/**
 * Gives a changed copy, and the rule is then skipped for a blank cell. Paired with an `isFilled`
 * rule on the same field, it keeps the errors apart: a blank subscription number gives only
 * "Required", and "A7" only the message about digits.
 */
const optional = <Field extends string>(given: Rule<Field>): Rule<Field> => ({ ...given, optional: true });

export const illegibleMessage = 'The letters have turned into question marks. Save the list again as "CSV UTF-8"!';

/** Refuses what a spreadsheet makes of Hindi or Tamil in a plain "CSV" file: a question mark for each letter. */
const legible = <Field extends string>(field: Field) => rule(field, (text) => !text.includes("??"), illegibleMessage);

/** A note may well ask "Call again??", so it is spoilt only if no letter is left. */
export const isOnlyQuestionMarks = (text: string) => text.includes("??") && !/\p{L}/u.test(text);

const dateMessage = "Date must be in the format YYYY-MM-DD";
const partyName = rule("party_name", isFilled, "Party Name field should only contain letters!");
const partyPhone = rule("party_phone", isPhone, "Party Phone Number should be a valid 10-digit number!");
/**
 * The limit of 100 leaves other faults to the rule before it: "abc" becomes NaN, which is not
 * above 100, so it gets only the numeric message, while "150" gets only the limit's. A blank
 * counts as 0 there and passes. A blank "is paid" passes too.
 */
const closingRules = [
  optional(rule("tax_percentage", isFigure, "Tax Percentage should only contain numeric values!")),
  optional(rule("discount_percentage", isFigure, "Discount Percentage should only contain numeric values!")),
  rule("discount_percentage", (text) => !(Number(text) > 100), "Discount Percentage should be at most 100!"),
  rule("is_paid", (text) => /^(y|yes|n|no)?$/i.test(text.trim()), "Is Paid should be yes or no!"),
];
/**
 * Spread into the same templates as `closingRules`, whose fields need these columns.
 */
const closingColumns = { tax_percentage: "tax rate", discount_percentage: "discount percentage", is_paid: "is paid" };

/**
 * Headings go through `matchKey` before they are compared with the values of `columns`, so a value
 * must be in the form that it returns, or its column is never found. Columns are found by heading,
 * so a file may have them in another order. Errors of a row come in the order of its kind's rules.
 * The lead's rules can test for a blank with `!text` only because its fields are all `trimmed`; a
 * field taken out of that list could fail on a cell of mere blanks.
 */
export const templates = {
  product: template({
    columns: { name: "name", code: "code", cost_price: "cost price", sale_price: "sale price", tax_rate: "tax rate" },
    rules: [
      rule("name", isFilled, "Name field should only contain letters!"),
      legible("name"),
      rule("cost_price", isFigure, "Cost Price should only contain numeric values!"),
      rule("sale_price", isFigure, "Sale Price should only contain numeric values!"),
      optional(rule("tax_rate", isFigure, "Tax rate should only contain numeric values!")),
    ],
  }),

  party: template({
    columns: { name: "name", phone_number: "phone number", email: "email", category: "category", gstin: "gstin" },
    rules: [
      rule("name", isFilled, "Name should only contain strings!"),
      legible("name"),
      legible("category"),
      { ...rule("phone_number", isPhone, "Phone Number should be a valid 10-digit number!"), shownAs: "phone number" },
    ],
  }),

  voucher: template({
    columns: {
      voucher_date: "date",
      voucher_number: "voucher number",
      party_name: "party name",
      party_phone: "party phone",
      product_code: "product code",
      product_name: "product name",
      quantity: "quantity",
      item_price: "item price",
      ...closingColumns,
    },
    rules: [
      rule(
        "voucher_number",
        (text) => /^[A-Za-z0-9/-]+$/.test(text),
        "Voucher Number should only contain letters, numbers, '/' and '-'!",
      ),
      partyName,
      legible("party_name"),
      rule("product_name", isFilled, "Product Name field should only contain letters!"),
      legible("product_name"),
      partyPhone,
      rule("quantity", isFigure, "Quantity should only contain numeric values!"),
      rule("item_price", isFigure, "Item Price should only contain numeric values!"),
      ...closingRules,
      rule("voucher_date", isDay, dateMessage),
    ],
  }),

  membership: template({
    columns: {
      subscription_number: "subscription number",
      start_date: "start date",
      party_name: "party name",
      party_phone: "party phone",
      member_name: "member name",
      member_phone: "member phone",
      member_id: "member id",
      sales_price: "sales price",
      ...closingColumns,
    },
    trimmed: ["subscription_number"],
    rules: [
      rule("subscription_number", isFilled, "Required"),
      optional(rule("subscription_number", isFigure, "Subscription Number should only contain digits!")),
      rule("start_date", isFilled, "Required"),
      optional(rule("start_date", isDay, dateMessage)),
      partyPhone,
      optional(rule("member_phone", isPhone, "Member Phone Number should be a valid 10-digit number!")),
      optional(rule("member_name", isFilled, "Member Name field should only contain letters!")),
      legible("member_name"),
      partyName,
      legible("party_name"),
      rule("sales_price", isFigure, "Sales Price should only contain numeric values!"),
      ...closingRules,
    ],
  }),

  lead: template({
    columns: {
      name: "name",
      mobile: "mobile",
      status: "status",
      lead_status: "lead status",
      followup_date: "followup date",
      product_code: "product code",
    },
    trimmed: ["name", "mobile", "status", "lead_status", "followup_date", "product_code"],
    rules: [
      rule("name", isFilled, "Name is required"),
      legible("name"),
      rule("mobile", isPhone, "Mobile should be a valid 10-digit number"),
      rule(
        "status",
        (text) => !text || leadActiveTokens.has(text.toLowerCase()),
        "Status is required and should be 0 or 1",
      ),
      rule(
        "lead_status",
        (text) => !text || leadStatuses.includes(normalizeLeadStatus(text)),
        "Lead status should be new, interested, not interested/not_interested or converted",
      ),
      rule("followup_date", (text) => !text || isDay(text), "Followup date should be YYYY-MM-DD"),
    ],
  }),
};

// Faults that only the stored records show. The page looks for them before an upload, and the server as it imports.
export const leadHasPhoneMessage =
  "This phone number already exists in leads. Confirm conversion to import it as a party.";
export const partyHasPhoneMessage = "Party with this phone number already exists";
export const unknownProductMessage = "Product code does not exist in catalog";
