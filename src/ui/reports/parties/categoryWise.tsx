/*
 * Shows the sales of a period split by category, one titled table for each. The slice delivers a
 * flat list; the body component groups it and hands each group to its own table, while the CSV
 * file takes the category as a last column instead. The screen and the file share most of their
 * column definitions.
 */
import { Stack, Title } from "@mantine/core";
import { useMemo } from "react";
import { voucherRules } from "#shared/documents/voucherTypes.ts";
import type { ApiData } from "#ui/core/bridge.ts";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { translate } from "#ui/i18n/index.ts";
import { columnsOf, written } from "../frame/columns.tsx";
import { periodTexts } from "../frame/csv.ts";
import { reportScreen } from "../frame/ReportScreen.tsx";
import { rowsFrom } from "../frame/report.ts";
import { statusColumn } from "../frame/statusColumn.tsx";
import { saleCategoryWise } from "../slices.ts";

type Sale = ApiData<"getSaleSummaryCategoryWise">[number];

const { text, date, money, summed } = columnsOf<Sale>();

/** A return takes away from its category's sales. */
const signed = (field: "amount" | "balance") => (sale: Sale) => voucherRules[sale.type].turnover * sale[field];

// The widths keep the tables of all categories in line.
const details = [
  date("DATE", "date", { width: "11%", footer: () => translate("Total") }),
  text("INVOICE NO", "invNo", { width: "13%", csvHeader: "INVOICE NO." }),
  text("PARTY SALE", "partyName"),
  text("CREATED BY", "createdBy", { width: "11%", csvHeader: "CREATEDBY" }),
  date("DUE DATE", "dueDate", { width: "11%" }),
  summed("AMOUNT", signed("amount"), { width: "12%" }),
  money("BALANCE", signed("balance"), { width: "12%", write: written.twoDecimals }),
];
/**
 * Kept apart from the other columns because the CSV file puts INVOICE TYPE before it. The fixed
 * widths add up to 83%, which leaves 17% for PARTY SALE, the one column without a width.
 */
const status = { ...statusColumn("INVOICE STATUS"), width: "13%" };
const columns = [...details, status];

/**
 * A component of its own because useTable is a hook: the number of categories varies, so it cannot
 * be called in a loop inside the parent.
 */
function CategorySalesTable({ category, sales }: { category: string; sales: Sale[] }) {
  const table = useTable(sales, columns);
  const name = category || translate("No Category");
  return (
    <Stack gap="xs" flex="none">
      <Title order={2} fz="md">
        {translate("Category Name")} - {name}
      </Title>
      <DataTable label={name} table={table} />
    </Stack>
  );
}

function CategoryTables({ rows }: { rows: readonly Sale[] }) {
  // Null and "" fall into the same group, shown as "No Category". Groups stand in the order in
  // which their first sale appears: sales of A, null, A and "" give A with two sales, then "" with
  // two. The keys are therefore unique and can serve as React keys.
  const groups = useMemo(() => [...Map.groupBy(rows, (sale) => sale.category ?? "")], [rows]);
  return (
    <Stack style={{ overflowY: "auto" }}>
      {groups.map(([category, sales]) => (
        <CategorySalesTable key={category} category={category} sales={sales} />
      ))}
    </Stack>
  );
}

export default reportScreen({
  title: "Sales Summary - Category Wise",
  ...rowsFrom(saleCategoryWise),
  columns,
  Body: CategoryTables,
  csv: {
    baseName: "Sale_summary_Category_wise",
    filterTexts: periodTexts,
    columns: [...details, text("INVOICE TYPE", () => null), status, text("CATEGORY NAME", "category")],
  },
});
