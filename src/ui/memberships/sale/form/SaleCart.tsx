/*
 * Draws the lines of a sale as a table, with buttons for further rows and the totals below. Rows
 * keep no figures of their own: an edit goes to the editor as a function of the held sale, and its
 * outcome comes back through the props. Where the keyboard has to move on, the change is flushed
 * to the page first, because the field to focus may not exist or may still be disabled before
 * that. What a row can offer depends on the package chosen for the sale.
 */
import { Box, Button, Group, Paper, Switch, Text, Title } from "@mantine/core";
import { useMemo } from "react";
import { flushSync } from "react-dom";
import { membershipPackages, type PackageItem, selectOfferedTaxes } from "#ui/catalogue/index.ts";
import { Picker } from "#ui/core/kit/fields/Picker.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { useSettings } from "#ui/core/settings/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import {
  cartClasses as classes,
  DiscountSwitch,
  FigureCell,
  focusField,
  itemField,
  type LineChange,
  nextLineKey,
  PricingCells,
  type PricingColumns,
  PricingHeadings,
  PricingSums,
  quantityField,
  removeLine,
  SerialCell,
  showTaxSummary,
} from "#ui/vouchers/index.ts";
import { itemsOf } from "../../packages/itemKinds.ts";
import { addEmptyLine, changeLine, recursOn, setLineItem, switchDiscounts } from "../lines.ts";
import { renewalToTell } from "../renewal.ts";
import { filledLines, hasFutureDiscount, type SaleLine } from "../sale.ts";
import { packageKind } from "./headerFields.tsx";
import type { SaleEditor } from "./useSaleEditor.ts";

/**
 * A kind with a fixedReason has its quantity cell disabled, with the reason as its title. Of the
 * three, only the quantity of an add-on can be typed.
 */
const rowKinds = {
  plan: { placeholder: "Search by Plan / Code", fixedReason: "Plan quantity is fixed and cannot be changed" },
  addon: { placeholder: "Search by Addon / Code", fixedReason: undefined },
  setup_fee: {
    placeholder: "Search by Setup Fee / Code",
    fixedReason: "Setup fee quantity is fixed and cannot be changed",
  },
};

/**
 * The plan is left out on purpose of these rows: its line gets neither a button to add it nor one
 * to remove it.
 */
const extraRows = [
  { type: "addon", label: "+ Add Addon", hint: "Select atleast one Plan to add addon" },
  { type: "setup_fee", label: "+ Add Setup Fees", hint: "Select atleast one Plan to add setup fee" },
] as const;

/**
 * Covers both an offered item and the value built from a line. The latter carries no code of its
 * own, since the code is already part of its name there.
 */
type Choice = Pick<PackageItem, "id" | "name"> & { code?: string | null };

interface LineProps {
  editor: SaleEditor;
  line: SaleLine;
}

/**
 * Tells below the price of a line what each renewal will come to, if there is something to tell.
 * The products of the package are an empty list until the packages are loaded.
 */
function RenewalNote({ editor: { sale, rules }, line }: LineProps) {
  const owner = useQuery(membershipPackages).data?.find(({ id }) => id === sale.product_id);
  const total = renewalToTell(sale, line, owner?.child_products ?? [], rules, useSettings());
  // This return has to stay below both hooks, the query and the settings, since React needs the
  // same hooks in each render.
  if (total === undefined) return null;
  return (
    <Text size="xs" c="dimmed" px={5} style={{ whiteSpace: "normal" }}>
      {translate("Each renewal:")} <PriceText fixed price={total} />
    </Text>
  );
}

interface SaleRowProps extends LineProps {
  serial: number;
  columns: PricingColumns;
}

function SaleRow({ editor, line, serial, columns }: SaleRowProps) {
  const { sale, change } = editor;
  const { stored } = sale;
  const { key, sub_type, product_id } = line;
  const { placeholder, fixedReason } = rowKinds[sub_type];
  // Undefined while the packages are loading, or if the sale's package is not among them. A change
  // of package gives another owner, and so a new list of items.
  const owner = useQuery(membershipPackages).data?.find(({ id }) => id === sale.product_id);
  // No later bill would charge what is added once to a sold membership.
  const items = useMemo(
    () => itemsOf(owner, sub_type).filter((item) => !stored || recursOn(stored, sub_type, item)),
    [owner, sub_type, stored],
  );
  // The line is named by its key and changed in the sale that the editor hands over, not in the
  // one drawn here, which may be older.
  const edit = (field: LineChange) => change((held, rules) => changeLine(held, key, field, rules));

  function setItem(chosen: Choice | null) {
    // The picker's choice is only known by id and name, so the whole item is looked up again.
    // Clearing the picker gives null, which matches no item and so empties the line.
    const item = items.find(({ id }) => id === chosen?.id) ?? null;
    // The quantity cell is disabled as long as the line has no product, and a disabled field takes
    // no focus. The flush enables it before the next step. For a plan or a setup fee it stays
    // disabled, so the keyboard is not sent there.
    flushSync(() => change((held, rules) => setLineItem(held, line, item, rules)));
    if (item && !fixedReason) focusField(quantityField(key));
  }

  function remove() {
    // After the flush the row is gone from the page, but `sale` is still the one drawn before. The
    // keyboard goes to the item of its first line.
    flushSync(() => change((held) => removeLine(held, key)));
    // The bin that had the keyboard is gone.
    focusField(itemField(sale.lines[0]?.key ?? key));
  }

  // The picker's text comes from the line and not from the offered items, so a product that is no
  // longer offered still shows. Name "Gold" with code "G1" reads "Gold G1", and without a code the
  // trim leaves "Gold". A line without a product shows quantity 0, whatever it holds, and its
  // pricing cells are disabled.
  return (
    <tr>
      <SerialCell serial={serial} isFilled={Boolean(product_id)} onRemove={sub_type === "plan" ? undefined : remove} />
      <td className={classes.text}>
        <Picker<Choice>
          id={itemField(key)}
          aria-label={translate("Item")}
          placeholder={translate(placeholder)}
          classNames={{ input: classes.field }}
          clearable
          kind={packageKind}
          options={items}
          value={product_id ? { id: product_id, name: `${line.product_name ?? ""} ${line.code ?? ""}`.trim() } : null}
          onChange={setItem}
        />
      </td>
      <FigureCell
        label="Qty"
        id={quantityField(key)}
        notation="quantity"
        title={fixedReason}
        disabled={!product_id || Boolean(fixedReason)}
        isDerived={!line.hasTypedQuantity}
        value={product_id ? line.quantity : 0}
        onChange={(quantity) => edit({ quantity })}
      />
      <PricingCells
        priceNote={<RenewalNote editor={editor} line={line} />}
        line={line}
        columns={columns}
        disabled={!product_id}
        noDiscountReason={sub_type === "setup_fee" ? "Discount cannot be applied to setup fees" : undefined}
        onChange={edit}
      />
    </tr>
  );
}

function AddRowButtons({ editor: { sale, change } }: { editor: SaleEditor }) {
  const isEmpty = filledLines(sale).length === 0;
  // A button goes once the cart has a line of its kind. With a plan and an add-on, a new sale
  // offers only the setup fee, and a sold one offers nothing more.
  return extraRows
    .filter(({ type }) => !(sale.stored && type === "setup_fee") && !sale.lines.some((line) => line.sub_type === type))
    .map(({ type, label, hint }) => (
      <Button
        key={type}
        variant="subtle"
        size="compact-xs"
        disabled={isEmpty}
        title={isEmpty ? translate(hint) : undefined}
        onClick={() => {
          // The new row must be on the page before its field can be focused. Its key is worked out
          // from `sale`, which in this handler is still the sale without that row.
          flushSync(() => change((held) => addEmptyLine(held, type)));
          focusField(itemField(nextLineKey(sale)));
        }}
      >
        {translate(label)}
      </Button>
    ));
}

export function SaleCart({ editor }: { editor: SaleEditor }) {
  const { sale, totals, rules, change, set } = editor;
  const offered = useAppSelector(selectOfferedTaxes);
  // With GST off there is no tax to choose from, though the full tax list is still passed on.
  const columns: PricingColumns = {
    discountEnabled: sale.discounts === "on",
    cessEnabled: sale.cessEnabled,
    taxList: rules.taxList,
    offeredTaxes: rules.isGstEnabled ? offered : [],
  };
  // One line is enough, but it must both follow the price list and have a discount above 0. The
  // switch is then given the reason why discounts are on.
  const hasAutoDiscount = sale.lines.some((line) => line.followsPriceList && line.item_discount > 0);

  // Rows are keyed by their line and not by their serial. When the second of three is removed, the
  // third is renumbered to 2 but stays the same row, with its state.
  return (
    <Paper withBorder flex="none" style={{ overflow: "hidden" }}>
      <Group gap="lg" px="sm" py="xs">
        <Title order={2} fz="xs" c="dimmed" mr="auto">
          {translate("PLAN")}
        </Title>
        <DiscountSwitch
          isOn={columns.discountEnabled}
          autoReason={
            hasAutoDiscount ? "Selected plan(s) have pricelist rules. So, discount automatically enabled." : undefined
          }
          onChange={(isOn) => change((held, heldRules) => switchDiscounts(held, isOn, heldRules))}
        />
        {columns.discountEnabled && (
          <Switch
            size="xs"
            label={translate("Apply discount for Future Bills")}
            checked={hasFutureDiscount(sale)}
            onChange={(event) => set({ future_discount: event.currentTarget.checked })}
          />
        )}
      </Group>
      <Box style={{ overflowX: "auto" }}>
        <table className={classes.table} aria-label={translate("Items")}>
          <thead>
            <tr>
              <th className={classes.serial} style={{ width: 38 }}>
                #
              </th>
              <th className={classes.text}>{translate("Item")}</th>
              <th style={{ width: 76 }}>{translate("Qty")}</th>
              <PricingHeadings columns={columns} onSummary={() => showTaxSummary(sale, rules)} />
            </tr>
          </thead>
          <tbody>
            {sale.lines.map((line, index) => (
              <SaleRow key={line.key} editor={editor} line={line} serial={index + 1} columns={columns} />
            ))}
          </tbody>
          <tfoot>
            <tr>
              <td />
              <td>
                <Group gap="xs" wrap="nowrap">
                  <AddRowButtons editor={editor} />
                  <Box ml="auto">{translate("Totals")}</Box>
                </Group>
              </td>
              <td>{totals.sums.total_quantity.toFixed(2)}</td>
              <PricingSums columns={columns} sums={totals.sums} linesTotal={totals.linesTotal} />
            </tr>
          </tfoot>
        </table>
      </Box>
    </Paper>
  );
}
