import { Box, Group, Paper, Switch, Text, Tooltip } from "@mantine/core";
import { useMemo } from "react";
import { flushSync } from "react-dom";
import { selectOfferedTaxes } from "#ui/catalogue/index.ts";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { selectCurrency } from "#ui/core/settings/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { addEmptyLine, nextLineKey, switchDiscounts, switchHsn } from "../../sale/lines.ts";
import { priceListRate } from "../../sale/priceList.ts";
import { focusField, itemField } from "../focus.ts";
import { LinkButton } from "../parts.tsx";
import type { BillEditor } from "../useBillEditor.ts";
import classes from "./Cart.module.css";
import { CartRow, type CartSettings } from "./CartRow.tsx";
import { useGoods } from "./ItemPicker.tsx";
import { showTaxSummary } from "./TaxSummary.tsx";

function CartSwitches({ bill, rules, change }: BillEditor) {
  const hasAutoDiscount = bill.lines.some(
    (line) => line.item_discount > 0 && line.item_discount === priceListRate(bill, line.product_id, rules),
  );
  return (
    <Group justify="flex-end" gap="lg" px="sm" py="xs">
      {hasAutoDiscount && (
        <Tooltip label={translate("Selected product(s) have pricelist rules. So, discount automatically enabled.")}>
          <Text size="xs" c="green.8">
            {translate("! Auto discount applied")}
          </Text>
        </Tooltip>
      )}
      <Switch
        size="xs"
        label={bill.discountEnabled ? translate("Discount Enabled") : translate("Discount")}
        checked={bill.discountEnabled}
        onChange={() => change((held, heldRules) => switchDiscounts(held, !held.discountEnabled, heldRules))}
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

function PairedHeading({ header }: { header: string }) {
  return <th style={{ width: 78, whiteSpace: "normal" }}>{translate(header)}</th>;
}

function CartHeader({ bill, rules }: BillEditor) {
  const currency = useAppSelector(selectCurrency);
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
        <th style={{ width: 96 }}>{`${translate("Price")}(${currency})`}</th>
        {bill.discountEnabled && (
          <>
            <PairedHeading header="Discount Rate" />
            <PairedHeading header="Discount Amount" />
          </>
        )}
        <th className={classes.text} style={{ width: 124 }}>{`${translate("Tax")} (${translate("GST")})`}</th>
        <th style={{ width: 88 }}>
          <LinkButton label="Summary" onClick={() => showTaxSummary(bill, rules)} />
        </th>
        {bill.cessEnabled && (
          <>
            <PairedHeading header="CESS Rate" />
            <PairedHeading header="CESS Amount" />
          </>
        )}
        <th style={{ width: 112 }}>{translate("Total")}</th>
      </tr>
    </thead>
  );
}

function CartFooter({ bill, totals: { sums, linesTotal }, change }: BillEditor) {
  function addLine() {
    flushSync(() => change(addEmptyLine));
    focusField(itemField(nextLineKey(bill)));
  }
  const sumCell = (amount: number, colSpan: number) => (
    <td colSpan={colSpan}>
      <PriceText fixed price={amount} />
    </td>
  );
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
        <td>{sums.total_quantity.toFixed(2)}</td>
        <td colSpan={2} />
        {bill.discountEnabled && sumCell(sums.discount_amount, 2)}
        {sumCell(sums.tax_total, 2)}
        {bill.cessEnabled && sumCell(sums.cess_total, 2)}
        {sumCell(linesTotal, 1)}
      </tr>
    </tfoot>
  );
}

export function Cart({ editor }: { editor: BillEditor }) {
  const { bill, change } = editor;
  const { type, discountEnabled, hsnEnabled, cessEnabled, lines } = bill;
  const { taxList, isGstEnabled } = editor.rules;
  const goods = useGoods(type);
  const offered = useAppSelector(selectOfferedTaxes);
  const hasPayments = editor.totals.receivedEarlier > 0;
  const settings = useMemo(
    (): CartSettings => ({
      type,
      discountEnabled,
      hsnEnabled,
      cessEnabled,
      hasPayments,
      goods,
      taxList,
      offeredTaxes: isGstEnabled ? offered : [],
      change,
    }),
    [type, discountEnabled, hsnEnabled, cessEnabled, hasPayments, goods, taxList, isGstEnabled, offered, change],
  );

  return (
    <Paper withBorder flex="none" style={{ overflow: "hidden" }}>
      <CartSwitches {...editor} />
      <Box style={{ overflowX: "auto" }}>
        <table className={classes.table} aria-label={translate("Items")}>
          <CartHeader {...editor} />
          <tbody>
            {lines.map((line, index) => (
              <CartRow
                key={line.key}
                line={line}
                serial={index + 1}
                nextKey={lines[index + 1]?.key}
                settings={settings}
              />
            ))}
          </tbody>
          <CartFooter {...editor} />
        </table>
      </Box>
    </Paper>
  );
}
