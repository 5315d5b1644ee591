/*
 * Asks the user before a large run goes to a printer, and answers true without a dialog for a
 * small one. Both printing outputs await it after their checks and before they send anything, and
 * they stop quietly when the answer is false.
 */
import { Paper, Stack, Text } from "@mantine/core";
import { formatAmount } from "#shared/values/money.ts";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { translate } from "#ui/i18n/index.ts";
import { type LabelRun, labelTotal } from "../labelRun.ts";

const directPrintConfirmCount = 25;

/** A long run cannot be called back from the printer, so it is asked about first. */
export async function confirmLabelCount(run: LabelRun): Promise<boolean> {
  // A run of 24 labels passes without a question, and one of 25 is asked about. The limit counts
  // labels, not products, so copies add to it.
  if (labelTotal(run) < directPrintConfirmCount) return true;
  const total = formatAmount(labelTotal(run));
  const products = `${formatAmount(run.products.length)} ${translate("Products selected")}`;
  const copies = `${formatAmount(run.copies)} ${translate("Copies per product")}`;
  return confirm({
    title: "Ready to print?",
    confirmLabel: `${translate("Print")} ${total} ${translate("labels")}`,
    message: (
      <Stack gap="sm">
        <Text>{translate("Review your label count before printing.")}</Text>
        <Paper withBorder p="sm" ta="center">
          <Text c="dimmed">{translate("Total labels to print")}</Text>
          <Text fz={28} fw={600}>
            {total}
          </Text>
          <Text>{`${products} × ${copies}`}</Text>
        </Paper>
        <Text size="xs" c="dimmed">
          {translate("All selected products will be printed, including those on other preview pages.")}
        </Text>
      </Stack>
    ),
  });
}
