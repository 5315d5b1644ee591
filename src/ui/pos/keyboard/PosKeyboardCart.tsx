/*
 * Lays out the active bill as a table: a head, one `PosCartRow` for each line, a filler row and a
 * foot with the sums. It keeps no state and works nothing out itself; the lines come from `bill`
 * and the sums from `totals`, so head, rows and foot follow the same view.
 */
import { VisuallyHidden } from "@mantine/core";
import { IconBarcode } from "@tabler/icons-react";
import { formatQuantity } from "#shared/values/money.ts";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { EmptyState } from "#ui/core/kit/states.tsx";
import { translate } from "#ui/i18n/index.ts";
import type { PosView } from "../engine/PosEngine.tsx";
import classes from "../panel/cart.module.css";
import { PosCartRow } from "./PosCartRow.tsx";

/**
 * `allowPriceEdit` belongs to the tab and not to the bill, so it arrives beside the view.
 */
export function PosKeyboardCart({ bill, totals: { sums }, allowPriceEdit }: PosView & { allowPriceEdit: boolean }) {
  const { lines, discountEnabled } = bill;
  // The discount column comes and goes in four places that must agree: head, rows, filler and
  // foot. With it there are seven columns, without it six, which is where the filler's `colSpan`
  // comes from. The filler carries neither `data-line` nor `data-field`, so the row keys find
  // nothing to focus in it. It also holds the hint for an empty cart.
  return (
    <div className={classes.cart}>
      <table aria-label={translate("Current Bill")}>
        <thead>
          <tr>
            <th data-text>{translate("Item")}</th>
            <th style={{ width: 132, paddingRight: 48 }}>{translate("Qty/UoM")}</th>
            <th style={{ width: 110 }}>{translate("Price")}</th>
            {discountEnabled && <th style={{ width: 84 }}>{translate("Disc %")}</th>}
            <th style={{ width: 104 }}>{translate("Tax")}</th>
            <th style={{ width: 120 }}>{translate("Line Total")}</th>
            <th style={{ width: 40 }}>
              <VisuallyHidden>{translate("Remove")}</VisuallyHidden>
            </th>
          </tr>
        </thead>
        <tbody>
          {lines.map((line) => (
            <PosCartRow
              key={line.key}
              line={line}
              allowPriceEdit={allowPriceEdit}
              discountEnabled={discountEnabled}
              hasOrderDiscount={bill.orderDiscount !== null}
            />
          ))}
          <tr data-filler>
            <td colSpan={discountEnabled ? 7 : 6}>
              {lines.length === 0 && <EmptyState icon={IconBarcode} message="Scan or search product (F3)" />}
            </td>
          </tr>
        </tbody>
        <tfoot>
          <tr>
            <td data-text>
              {translate("Items")}: {lines.length}
            </td>
            <td style={{ paddingRight: 58 }}>{formatQuantity(sums.total_quantity)}</td>
            <td>-</td>
            {discountEnabled && <td />}
            <td>
              <PriceText fixed price={sums.tax_total} />
            </td>
            <td>
              <PriceText fixed price={sums.net_total} />
            </td>
            <td />
          </tr>
        </tfoot>
      </table>
    </div>
  );
}
