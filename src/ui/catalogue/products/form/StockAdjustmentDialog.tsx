import { Button, Group, Select, TextInput } from "@mantine/core";
import { useForm } from "@mantine/form";
import { toNumber } from "#shared/values/money.ts";
import { FormDialog } from "#ui/core/kit/dialogs/FormDialog.tsx";
import { FigureInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { translate } from "#ui/i18n/index.ts";
import { noAdjustment, type StockAdjustment } from "./productForm.ts";

const OTHERS = "Others";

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
  adjustment: StockAdjustment;
  onClose(adjustment?: StockAdjustment): void;
}

/** Enters a change of stock, which is saved with the product. */
export function StockAdjustmentDialog({ adjustment: { quantity, remarks }, onClose }: StockAdjustmentDialogProps) {
  const isListed = remarkOptions.some(({ value }) => value === remarks);
  const form = useForm({
    initialValues: {
      mode: quantity < 0 ? "sub" : "add",
      quantity: Math.abs(quantity) || "",
      remark: isListed ? remarks : OTHERS,
      ownRemark: isListed ? "" : remarks,
    },
    validate: {
      quantity: (typed) => (toNumber(typed) > 0 ? null : translate("Please enter a valid quantity")),
      ownRemark: (text, { remark }) => (remark !== OTHERS || text.trim() ? null : translate("Please enter a remark")),
    },
  });

  function save() {
    if (form.validate().hasErrors) return;
    const { mode, quantity: typed, remark, ownRemark } = form.values;
    onClose({
      quantity: toNumber(typed) * (mode === "sub" ? -1 : 1),
      remarks: remark === OTHERS ? ownRemark.trim() : remark,
    });
  }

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
      <Select label={translate("Remark")} data={translateOptions(remarkOptions)} {...form.getInputProps("remark")} />
      {form.values.remark === OTHERS && (
        <TextInput
          aria-label={translate("Enter your remark")}
          placeholder={translate("Enter your remark")}
          {...form.getInputProps("ownRemark")}
        />
      )}
    </FormDialog>
  );
}
