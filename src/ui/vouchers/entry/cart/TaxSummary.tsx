/*
 * Shows the GST of a bill in a dialog, with a total for each kind of tax at each rate.
 * `showTaxSummary` has `taxRows` work out the rows once, before the dialog opens, so the table
 * doesn't follow later changes to the bill. Of the rules only the home state matters, which
 * decides whether the tax is split in two.
 */
import { Button, Group, Table, Text } from "@mantine/core";
import { isSameState } from "#shared/gst/placeOfSupply.ts";
import { sumFigure } from "#shared/gst/totals.ts";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { translate } from "#ui/i18n/index.ts";
import type { BillRules, PricedLine } from "../../sale/bill.ts";

interface Taxed {
  lines: readonly PricedLine[];
  place_of_supply: number | null;
}

/**
 * `share` is the part of a line's rate that each tax bears: 18 becomes 9 % CGST and 9 % SGST, but
 * stays 18 % as IGST.
 */
const intraState = [
  { label: "CGST @", figure: "cgst", share: 0.5 },
  { label: "SGST @", figure: "sgst", share: 0.5 },
] as const;
const interState = [{ label: "IGST @", figure: "igst", share: 1 }] as const;

/** One row for each kind of GST at each rate. */
function taxRows(bill: Taxed, rules: BillRules) {
  // Untaxed lines are left out, so a bill with no others gives no rows, and the dialog shows its
  // text instead of a table.
  const byRate = Map.groupBy(
    bill.lines.filter((line) => line.tax_rate > 0),
    (line) => line.tax_rate,
  );
  const kinds = isSameState(bill.place_of_supply, rules.homeState) ? intraState : interState;
  // The comparison is by number, as the default sort goes by text and puts 12 before 5. Rate and
  // label together make each name unique, which the table needs for its keys.
  return [...byRate]
    .sort(([one], [other]) => one - other)
    .flatMap(([rate, lines]) =>
      kinds.map(({ label, figure, share }) => ({
        name: `${translate(label)} ${rate * share} %`,
        total: sumFigure(lines, figure),
      })),
    );
}

export function showTaxSummary(bill: Taxed, rules: BillRules): Promise<unknown> {
  const rows = taxRows(bill, rules);
  return openDialog((close) => (
    <Dialog title="Tax Summary" size={380} onClose={close}>
      {rows.length === 0 ? (
        <Text c="dimmed">{translate("No tax information available.")}</Text>
      ) : (
        <Table>
          <Table.Thead>
            <Table.Tr>
              <Table.Th>{translate("Tax Type")}</Table.Th>
              <Table.Th ta="right">{translate("Total")}</Table.Th>
            </Table.Tr>
          </Table.Thead>
          <Table.Tbody>
            {rows.map(({ name, total }) => (
              <Table.Tr key={name}>
                <Table.Td>{name}</Table.Td>
                <Table.Td ta="right">
                  <PriceText fixed price={total} />
                </Table.Td>
              </Table.Tr>
            ))}
          </Table.Tbody>
        </Table>
      )}
      <Group justify="flex-end" mt="md">
        <Button variant="default" data-autofocus onClick={() => close()}>
          {translate("Close")}
        </Button>
      </Group>
    </Dialog>
  ));
}
