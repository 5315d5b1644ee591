/** What the two reports that list members by package share. */
import { Badge } from "@mantine/core";
import { formatDate, localDay } from "#shared/time/dates.ts";
import { SearchInput } from "#ui/core/kit/fields/SearchInput.tsx";
import type { CellValue } from "#ui/core/kit/table/columns.tsx";
import { translate } from "#ui/i18n/index.ts";
import { periodTexts } from "../frame/csv.ts";
import type { Choice, FilterSet } from "../frame/report.ts";
import type { NameFilters } from "./slices.ts";

export const nameFilters: FilterSet<NameFilters> = {
  packageName: { initial: "", draw: (props) => <SearchInput w={150} placeholder="Package Name" {...props} /> },
  planName: { initial: "", draw: (props) => <SearchInput w={150} placeholder="Plan Name" {...props} /> },
};

export function nameTexts(choice: Choice<NameFilters>): string[] {
  const { planName, packageName } = choice.filters;
  return [...periodTexts(choice), `Plan: ${planName || "All"}`, `Package: ${packageName || "All"}`];
}

/** The options of a date column: day first on the screen, year first in the file. */
export const dayOf = <Row,>(field: keyof Row) => ({
  cell: (row: Row) => formatDate(row[field] as CellValue, "DD-MM-YYYY") || "-",
  write: localDay,
});

export const StateBadge = ({ label, color }: { label: string; color: string }) => (
  <Badge color={color}>{translate(label)}</Badge>
);
