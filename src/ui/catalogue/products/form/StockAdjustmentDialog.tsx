/*
 * Takes a change of stock as a mode, a positive quantity and a remark, and returns it as one
 * signed quantity with its remark. An earlier adjustment is taken apart into the same fields when
 * the dialog opens. The result goes through onClose to ProductCodeStockFields, which keeps it in
 * the product form.
 */
import { Button, Group, Select, Text, TextInput } from "@mantine/core";
import { useForm } from "@mantine/form";
import { formatQuantity, toNumber } from "#shared/values/money.ts";
import { FormDialog } from "#ui/core/kit/dialogs/FormDialog.tsx";
import { FigureInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { translate } from "#ui/i18n/index.ts";
import { noAdjustment, type StockAdjustment } from "./productForm.ts";

/**
 * Must equal the value of the last entry in remarkOptions, since choosing that entry is what
 * reveals the free text field.
 */
const OTHERS = "Others";

/**
 * The sign of the change hangs on the value "sub"; any other mode counts as an addition.
 */
const modes = [
  { value: "add", label: "Addition (+)" },
  { value: "sub", label: "Subtration (-)" },
];

/** A remark of the user's own is stored beside these. */
export const remarkOptions = [
  { label: "Opening stock" },
  { label: "Stock adjustment" },
  { label: "Missing stock" },
  { label: "Damaged goods" },
  { label: "Others" },
].map(({ label }) => ({ value: label, label }));

interface StockAdjustmentDialogProps {
  /**
   * The stock before this adjustment. Adding the pending change to it beforehand would count that
   * change twice in the sum shown.
   */
  storedStock: number;
  adjustment: StockAdjustment;
  /**
   * No argument leaves the earlier adjustment as it was, while Reset passes noAdjustment to clear
   * it.
   */
  onClose(adjustment?: StockAdjustment): void;
}

/** Enters a change of stock, which is saved with the product. */
export function StockAdjustmentDialog({ storedStock, adjustment, onClose }: StockAdjustmentDialogProps) {
  const { quantity, remarks } = adjustment;
  // A remark outside the list is the user's own. "Broken in transit" opens with Others selected
  // and that text in the free field.
  const isListed = remarkOptions.some(({ value }) => value === remarks);
  // A quantity of -3 opens as "sub" with 3. A quantity of 0 opens as an empty field, so the
  // placeholder shows.
  const form = useForm({
    initialValues: {
      mode: quantity < 0 ? "sub" : "add",
      quantity: Math.abs(quantity) || "",
      remark: isListed ? remarks : OTHERS,
      ownRemark: isListed ? "" : remarks,
    },
    validate: {
      // The sign comes from the mode alone, so zero and negative entries are refused. Taking an
      // adjustment back is done with Reset.
      quantity: (typed) => (toNumber(typed) > 0 ? null : translate("Please enter a valid quantity")),
      // Checked only while Others is selected, and blanks alone do not count as a remark.
      ownRemark: (text, { remark }) => (remark !== OTHERS || text.trim() ? null : translate("Please enter a remark")),
    },
  });

  const { mode, remark, ownRemark } = form.values;
  const change = toNumber(form.values.quantity) * (mode === "sub" ? -1 : 1);
  // With 10 in stock and 4 subtracted, change is -4 and the figures are 10, 4 and 6. The middle
  // one loses its sign because the text below prints the sign itself.
  const sum = [storedStock, Math.abs(change), storedStock + change].map((figure) => formatQuantity(figure));

  function save() {
    if (form.validate().hasErrors) return;
    onClose({
      quantity: change,
      remarks: remark === OTHERS ? ownRemark.trim() : remark,
    });
  }

  // Closes at once without validating, so it also works while the quantity is empty.
  const reset = (
    <Button variant="light" color="red" onClick={() => onClose(noAdjustment)}>
      {translate("Reset")}
    </Button>
  );
  return (
    <FormDialog
      title="Stock Adjustment"
      size={420}
      actions={reset}
      isDirty={form.isDirty()}
      onSubmit={save}
      onClose={() => onClose()}
    >
      <Group grow gap="sm" align="flex-start">
        <Select label={translate("Mode/Quantity")} data={translateOptions(modes)} {...form.getInputProps("mode")} />
        <FigureInput
          label={translate("Quantity")}
          placeholder={translate("Enter Quantity")}
          decimals={4}
          data-autofocus
          {...form.getInputProps("quantity")}
        />
      </Group>
      {/* Whoever has counted the shelf would type what is there, and not what was added. */}
      <Text role="status">
        {translate("Stock")}: {sum[0]} {mode === "sub" ? "-" : "+"} {sum[1]} = <b>{sum[2]}</b>
      </Text>
      <Select label={translate("Remark")} data={translateOptions(remarkOptions)} {...form.getInputProps("remark")} />
      {remark === OTHERS && (
        <TextInput
          aria-label={translate("Enter your remark")}
          placeholder={translate("Enter your remark")}
          {...form.getInputProps("ownRemark")}
        />
      )}
    </FormDialog>
  );
}
