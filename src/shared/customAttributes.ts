import { changedItems, withItems } from "./sync/listItems.ts";
import { isRecord, parseList, parseRecord } from "./values/json.ts";

export const attributeTypes = [
  { value: "text", label: "Text" },
  { value: "email", label: "Email" },
  { value: "number", label: "Number" },
  { value: "select", label: "selectField" },
  { value: "checkbox", label: "Checkbox" },
  { value: "radio", label: "Radio" },
  { value: "date", label: "Date" },
  { value: "time", label: "Time" },
] as const;

export const attributeResources = [
  { value: "catalog", label: "Catalog" },
  { value: "party", label: "Party" },
  { value: "payment", label: "Payment" },
  { value: "subscription_plan", label: "Subscription Plan" },
  { value: "subscription_addon", label: "Subscription Addon" },
  { value: "subscription_member", label: "Subscription Member" },
  { value: "voucher", label: "Voucher" },
  { value: "service_job", label: "Service Job" },
] as const;

export type AttributeResource = (typeof attributeResources)[number]["value"];

/** A field that the business has added to one kind of record. */
export interface CustomAttributeDefinition {
  id: number;
  name: string;
  /** One of `attributeTypes`; another server may also list `password` and `file`. */
  type: string;
  /** The choices, separated by commas. */
  options: string | null;
  resource: AttributeResource | "";
  is_active: boolean | number | string;
}

/** A record keeps its values in `custom_attributes`, as the JSON text of a list of these. */
export interface CustomAttributeValue {
  id: number;
  name: string;
  value: string | string[] | boolean;
}

/** Text that is not the JSON of a list, such as the "{}" of a record without values, holds none. */
export function parseCustomAttributes(stored: unknown): CustomAttributeValue[] {
  return parseList(stored).filter((item): item is CustomAttributeValue => isRecord(item));
}

/** The stored text with one value set. Values of definitions that no longer exist stay as they are. */
export function withAttributeValue(
  stored: unknown,
  { id, name }: CustomAttributeDefinition,
  value: CustomAttributeValue["value"],
): string {
  const values = parseCustomAttributes(stored);
  const isOwn = (item: CustomAttributeValue) => String(item.id) === String(id);
  const next = values.some(isOwn)
    ? values.map((item) => (isOwn(item) ? { ...item, value } : item))
    : [...values, { id, name, value }];
  return JSON.stringify(next);
}

/** What an edit sends in place of the stored text: only the values that were changed since its form opened. */
export function attributeEdit(opened: unknown, edited: unknown): string {
  return JSON.stringify({ changed: withItems([], parseList(edited), changedItems(opened, edited)) });
}

/** An edit of the `stored` record with its attributes whole. Any other text than one of `attributeEdit` stays. */
export function withWholeAttributes<Edit extends { custom_attributes?: unknown }>(
  edit: Edit,
  stored: { custom_attributes?: unknown },
): Edit {
  const changed = parseRecord(edit.custom_attributes)?.changed;
  if (!Array.isArray(changed)) return edit;
  const custom_attributes = withItems(stored.custom_attributes, JSON.stringify(changed), changedItems([], changed));
  return { ...edit, custom_attributes };
}

export function attributeText(value: unknown): string {
  if (typeof value === "boolean") return value ? "Yes" : "No";
  return Array.isArray(value) ? value.join(", ") : String(value ?? "");
}

/** The values of a record that are filled in, each as one text. */
export function attributeTexts(stored: unknown): { name: string; text: string }[] {
  return parseCustomAttributes(stored)
    .map((item) => ({ name: item.name, text: attributeText(item.value) }))
    .filter(({ text }) => text.trim() !== "");
}
