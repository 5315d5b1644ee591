import { type InputWrapperProps, Select } from "@mantine/core";
import { isNotEmpty, useForm } from "@mantine/form";
import { useMemo, useRef } from "react";
import { jobRefusal } from "#shared/jobs.ts";
import type { LightJob, ServiceConsumable } from "#shared/records/index.ts";
import { productKind, useProducts } from "#ui/catalogue/index.ts";
import { FigureInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { Picker } from "#ui/core/kit/fields/Picker.tsx";
import { requireTakenTexts } from "#ui/core/kit/fields/refusal.ts";
import { useNavigationGuard } from "#ui/core/routing/useNavigationGuard.ts";
import { translate } from "#ui/i18n/index.ts";

export const consumableTypes = [
  { value: "part", label: "Part" },
  { value: "labour", label: "Labour" },
];

interface Values {
  /** The row that is being edited; none for a new one. */
  row?: ServiceConsumable;
  product_id: number | null;
  type: ServiceConsumable["type"];
  quantity: number | string;
}

type FieldProps = Pick<InputWrapperProps, "label" | "withAsterisk" | "size" | "aria-label"> & {
  /** While the consumable is saved: what is typed then would not go along. */
  disabled: boolean;
};

/** The three fields of a consumable with their one check, for the add form and for a row alike. */
export function useConsumableForm(job: LightJob) {
  const { data, error } = useProducts();
  const products = useMemo(() => data?.filter(({ id }) => id !== job.product_id), [data, job.product_id]);
  const form = useForm<Values>({
    initialValues: { product_id: null, type: "part", quantity: 1 },
    validate: {
      product_id: isNotEmpty(translate("Please select a product")),
      type: isNotEmpty(translate("Please select a type")),
      quantity: (quantity) => (Number(quantity) >= 1 ? null : translate("Quantity must be at least 1")),
    },
  });
  const quantityField = useRef<HTMLInputElement>(null);
  const { row, product_id, type, quantity } = form.values;
  const isTyped = row
    ? product_id !== row.product_id || type !== (row.type ?? "part") || Number(quantity) !== row.quantity
    : product_id !== null;
  useNavigationGuard(() => isTyped && !jobRefusal(job, row ? "changePart" : "addPart"));

  return {
    row,
    /** Ends the edit of a row that has been saved, unless another one is edited by now. */
    end: (saved: ServiceConsumable) => form.getValues().row === saved && form.reset(),
    /** Starts afresh, with a row's values or with none. */
    start(edited?: ServiceConsumable) {
      form.reset();
      if (edited) form.setValues({ ...edited, row: edited, type: edited.type ?? "part" });
    },
    /** What to send; nothing while a field shows its fault. */
    checked() {
      requireTakenTexts(quantityField.current?.closest("form, tr"));
      return form.validate().hasErrors || !product_id ? null : { product_id, type, quantity: Number(quantity) };
    },
    product: (props: FieldProps) => (
      <Picker
        {...props}
        kind={productKind}
        placeholder={row?.product?.name ?? translate("Select Product")}
        options={products ?? (error ? [] : undefined)}
        value={products?.find(({ id }) => id === product_id)}
        error={form.errors.product_id ?? (error && translate(error))}
        onChange={(product) => form.setFieldValue("product_id", product?.id ?? null)}
      />
    ),
    type: (props: FieldProps) => (
      <Select {...props} data={translateOptions(consumableTypes)} {...form.getInputProps("type")} />
    ),
    quantity: (props: FieldProps) => (
      <FigureInput ref={quantityField} {...props} decimals={4} {...form.getInputProps("quantity")} />
    ),
  };
}
