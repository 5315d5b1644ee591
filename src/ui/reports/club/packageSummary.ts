/*
 * Defines the report of packages with their plans, addons, subscriptions and revenue, one row for
 * each package. It sets isUndated, and the plan and addon columns are both derived from the
 * package's child products.
 */
import type { ApiData } from "#ui/core/bridge.ts";
import { columnsOf, written } from "../frame/columns.tsx";
import { reportScreen } from "../frame/ReportScreen.tsx";
import { rowsFrom } from "../frame/report.ts";
import { packageSummary } from "./slices.ts";

type Package = ApiData<"getPackageSummary">[number];

const { text, money, quantity } = columnsOf<Package>();

/**
 * Makes a reader for one kind of child product. With a plan "Gold" and addons "Towel" and
 * "Locker", the addon reader gives "Towel, Locker"; without a match it gives empty text.
 */
const namesOf = (kind: string) => (row: Package) =>
  row.child_products.flatMap(({ sub_type, name }) => (sub_type === kind ? [name] : [])).join(", ");
/**
 * Shared by the two columns of joined names, which can't be sorted.
 */
const listed = { write: written.orBlank, sortable: false };

export default reportScreen({
  title: "Package Summary",
  isUndated: true,
  ...rowsFrom(packageSummary),
  columns: [
    text("Package Name", "name", { write: written.orBlank, csvHeader: "Package" }),
    text("Plan", namesOf("plan"), listed),
    text("Addon", namesOf("addon"), listed),
    quantity("Subscriptions", "total_subscriptions", { write: written.orZero }),
    money("Revenue", "total_revenue", { write: (revenue) => `₹ ${written.roundedOrNil(revenue)}` }),
  ],
  csv: { baseName: "package_summary" },
});
