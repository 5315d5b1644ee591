/*
 * Supplies what surrounds the pricing cells in a cart: the discount switch, the headings above and
 * the sums below. Headings, cells and sums are drawn apart but have to agree on the number and
 * order of their columns, so all of them go by the same `discountEnabled` and `cessEnabled`. A
 * column added to one needs its counterpart in the others.
 */
import { Switch, Text, Tooltip } from "@mantine/core";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { selectCurrency } from "#ui/core/settings/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import type { BillTotals } from "../../sale/totals.ts";
import { LinkButton } from "../parts.tsx";
import classes from "./Cart.module.css";
import type { PricingColumns } from "./cells.tsx";

// What stands above and below the `PricingCells` of a cart.

export const cartClasses = classes;

interface DiscountSwitchProps {
  isOn: boolean;
  /** Given while a price list's discount is on a line. */
  autoReason: string | undefined;
  onChange(isOn: boolean): void;
}

/**
 * The switch keeps no state: it reports the opposite of `isOn` and moves only when the caller
 * passes the new value.
 */
export function DiscountSwitch({ isOn, autoReason, onChange }: DiscountSwitchProps) {
  return (
    <>
      {autoReason && (
        <Tooltip label={translate(autoReason)}>
          <Text size="xs" c="green.8">
            {translate("! Auto discount applied")}
          </Text>
        </Tooltip>
      )}
      <Switch
        size="xs"
        label={isOn ? translate("Discount Enabled") : translate("Discount")}
        checked={isOn}
        onChange={() => onChange(!isOn)}
      />
    </>
  );
}

type Shown = { columns: Pick<PricingColumns, "discountEnabled" | "cessEnabled"> };

/**
 * Lets the heading wrap, so that two words fit the narrow column of a figure.
 */
function PairedHeading({ header }: { header: string }) {
  return <th style={{ width: 78, whiteSpace: "normal" }}>{translate(header)}</th>;
}

/**
 * Makes four columns at least, and two more each for discount and cess. The tax amount has the
 * button for the summary as its heading.
 */
export function PricingHeadings({ columns, onSummary }: Shown & { onSummary(): unknown }) {
  const currency = useAppSelector(selectCurrency);
  return (
    <>
      <th style={{ width: 96 }}>{`${translate("Price")}(${currency})`}</th>
      {columns.discountEnabled && (
        <>
          <PairedHeading header="Discount Rate" />
          <PairedHeading header="Discount Amount" />
        </>
      )}
      <th className={classes.text} style={{ width: 124 }}>{`${translate("Tax")} (${translate("GST")})`}</th>
      <th style={{ width: 88 }}>
        <LinkButton label="Summary" onClick={onSummary} />
      </th>
      {columns.cessEnabled && (
        <>
          <PairedHeading header="CESS Rate" />
          <PairedHeading header="CESS Amount" />
        </>
      )}
      <th style={{ width: 112 }}>{translate("Total")}</th>
    </>
  );
}

/**
 * The spans add up to the columns of `PricingHeadings`: an empty cell below the price, two each
 * for discount, tax and cess, and one for the total. That is 8 with both options on, and 1 + 2 + 1
 * = 4 with neither.
 */
export function PricingSums({ columns, sums, linesTotal }: Shown & Pick<BillTotals, "sums" | "linesTotal">) {
  const sumCell = (amount: number, colSpan: number) => (
    <td colSpan={colSpan}>
      <PriceText fixed price={amount} />
    </td>
  );
  return (
    <>
      <td />
      {columns.discountEnabled && sumCell(sums.discount_amount, 2)}
      {sumCell(sums.tax_total, 2)}
      {columns.cessEnabled && sumCell(sums.cess_total, 2)}
      {sumCell(linesTotal, 1)}
    </>
  );
}
