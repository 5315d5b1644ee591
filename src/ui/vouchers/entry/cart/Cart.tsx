/*
 * Shows the lines of a bill as a table, with the discount and HSN switches above and the sums
 * below. Edits go through `change`, whose callbacks work on the bill held at that moment and not
 * on the one last drawn. The rows are memoized and share one settings object, so what goes into
 * that object decides how much is drawn again on a keystroke. Scanned input and the product list
 * also meet here: while the scanner waits for items, the cart is marked as refusing.
 */
import { Box, Group, Paper, Switch, Text } from "@mantine/core";
import { useMemo } from "react";
import { flushSync } from "react-dom";
import { selectOfferedTaxes, useProducts } from "#ui/catalogue/index.ts";
import { refusing } from "#ui/core/kit/fields/refusal.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { familyOf } from "../../families.ts";
import { addEmptyLine, nextLineKey, switchDiscounts, switchHsn } from "../../sale/lines.ts";
import { priceListRate } from "../../sale/priceList.ts";
import { focusField, itemField } from "../focus.ts";
import { LinkButton } from "../parts.tsx";
import type { BillEditor } from "../useBillEditor.ts";
import { billAdvice } from "./billAdvice.ts";
import classes from "./Cart.module.css";
import { CartRow, type CartSettings } from "./CartRow.tsx";
import { DiscountSwitch, PricingHeadings, PricingSums } from "./frame.tsx";
import { useItemOptions } from "./ItemPicker.tsx";
import { showTaxSummary } from "./TaxSummary.tsx";
import { useCartScanner } from "./useCartScanner.ts";

function CartSwitches({ bill, rules, change, failure }: BillEditor & { failure: string | undefined }) {
  // A discount counts as automatic if it is above zero and equal to the price list's rate. A line
  // with 10 where the list gives 10 counts, one with 10 where the list gives 5 does not, and 0
  // never does.
  const hasAutoDiscount = bill.lines.some(
    (line) => line.item_discount > 0 && line.item_discount === priceListRate(bill, line.product_id, rules),
  );
  // The HSN switch negates the held value instead of the drawn one, so two quick changes cancel
  // out even if nothing was drawn in between.
  return (
    <Group gap="lg" px="sm" py="xs" wrap="nowrap">
      {/* In this row, as the lines below must not move when it comes and goes. */}
      <Text role={failure && "alert"} c={failure ? "red" : "dimmed"} size="xs" lh="14px" my={-6} flex={1}>
        {failure ? translate(failure) : billAdvice(bill, rules)}
      </Text>
      <DiscountSwitch
        isOn={bill.discountEnabled}
        autoReason={
          hasAutoDiscount ? "Selected product(s) have pricelist rules. So, discount automatically enabled." : undefined
        }
        onChange={(isOn) => change((held, heldRules) => switchDiscounts(held, isOn, heldRules))}
      />
      <Switch
        size="xs"
        label={bill.hsnEnabled ? translate(" HSN Enabled") : translate("HSN")}
        checked={bill.hsnEnabled}
        onChange={() => change((held) => switchHsn(held, !held.hsnEnabled))}
      />
    </Group>
  );
}

function CartHeader({ bill, rules }: BillEditor) {
  // The HSN column comes and goes with `hsnEnabled`. The rows and the footer follow the same flag,
  // or the figures would stand under the wrong headings.
  return (
    <thead>
      <tr>
        <th className={classes.serial} style={{ width: 38 }}>
          #
        </th>
        <th className={classes.text} style={{ minWidth: 200 }}>
          {translate("Item")}
        </th>
        <th className={classes.text} style={{ width: 88 }}>
          {translate("Type")}
        </th>
        {bill.hsnEnabled && (
          <th className={classes.text} style={{ width: 88 }}>
            {translate("HSN")}
          </th>
        )}
        <th style={{ width: 76 }}>{translate("Qty")}</th>
        <th className={classes.text} style={{ width: 48 }}>
          {translate("Unit")}
        </th>
        <PricingHeadings columns={bill} onSummary={() => showTaxSummary(bill, rules)} />
      </tr>
    </thead>
  );
}

function CartFooter({ bill, totals, change }: BillEditor) {
  function addLine() {
    // Without the flush the new row would not be in the document yet, and there would be no field
    // to focus.
    flushSync(() => change(addEmptyLine));
    // This `bill` is still the one from before the line was added, so its next key is taken to be
    // the key of the new line.
    focusField(itemField(nextLineKey(bill)));
  }
  // The cells must add up to the header's columns before the pricing ones: 1 + 1 + 2 + 1 + 1 = 6
  // with HSN, and 5 without it, when the span is 1.
  return (
    <tfoot>
      <tr>
        <td />
        <td className={classes.text}>
          <LinkButton label="+ New Line Item" onClick={addLine} />
        </td>
        <th colSpan={bill.hsnEnabled ? 2 : 1} className={classes.text}>
          {translate("Totals")}
        </th>
        <td>{totals.sums.total_quantity.toFixed(2)}</td>
        <td />
        <PricingSums columns={bill} {...totals} />
      </tr>
    </tfoot>
  );
}

export function Cart({ editor }: { editor: BillEditor }) {
  const { bill, change } = editor;
  // Taken apart so that the memo below can depend on single values. The bill itself changes with
  // each edit of a line.
  const { type, discountEnabled, hsnEnabled, cessEnabled, lines } = bill;
  const { taxList, isGstEnabled } = editor.rules;
  const items = useItemOptions(type);
  const awaitsItems = useCartScanner(editor, items);
  const { error } = useProducts();
  const offered = useAppSelector(selectOfferedTaxes);
  // A flag and not the sum, so a rise from 500 to 800 received leaves the settings, and with them
  // the rows, as they were.
  const hasPayments = editor.totals.receivedEarlier > 0;
  // Each value used inside must be in the list, or the rows would go on with an old one. `lines`
  // is left out on purpose, as it would renew the object on every edit. The empty tax list is made
  // in here too, since a new array on each render would defeat the memo.
  const settings = useMemo(
    (): CartSettings => ({
      type,
      priceNotation: familyOf(type).side === "purchase" ? "unitPrice" : "money",
      discountEnabled,
      hsnEnabled,
      cessEnabled,
      hasPayments,
      items,
      taxList,
      offeredTaxes: isGstEnabled ? offered : [],
      change,
    }),
    [type, discountEnabled, hsnEnabled, cessEnabled, hasPayments, items, taxList, isGstEnabled, offered, change],
  );

  // A failure to load products is shown above the table in any case, but refuses the cart only
  // while items are awaited. Until there is an error, the reason given is to wait.
  return (
    <Paper
      withBorder
      flex="none"
      style={{ overflow: "hidden" }}
      {...refusing(awaitsItems ? translate(error ?? "Please wait…") : null)}
    >
      <CartSwitches {...editor} failure={error} />
      <Box style={{ overflowX: "auto" }}>
        <table className={classes.table} aria-label={translate("Items")}>
          <CartHeader {...editor} />
          <tbody>
            {lines.map((line, index) => (
              <CartRow key={line.key} line={line} serial={index + 1} settings={settings} />
            ))}
          </tbody>
          <CartFooter {...editor} />
        </table>
      </Box>
    </Paper>
  );
}
