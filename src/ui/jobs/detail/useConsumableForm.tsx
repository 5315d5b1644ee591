import { type InputWrapperProps, Select } from "@mantine/core";
import { isNotEmpty, useForm } from "@mantine/form";
import { useMemo, useRef } from "react";
import { jobRefusal } from "#shared/jobs.ts";
import type { LightJob, ProductGraph, ServiceConsumable } from "#shared/records/index.ts";
import { productKind, useProducts } from "#ui/catalogue/index.ts";
import { FigureInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { Picker } from "#ui/core/kit/fields/Picker.tsx";
import { requireTakenTexts } from "#ui/core/kit/fields/refusal.ts";
import { useBusy } from "#ui/core/kit/useBusy.ts";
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

type FieldProps = Pick<InputWrapperProps, "label" | "withAsterisk" | "size" | "aria-label"> & { autoFocus?: boolean };

/**
 * The three fields of a consumable with their one check, for the add form and for a row alike. They are disabled while
 * `run` saves: what is typed then would not go along.
 */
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
  const { busy, run } = useBusy();
  const quantityField = useRef<HTMLInputElement>(null);
  const { row, product_id, type, quantity } = form.values;
  const isTyped = row
    ? product_id !== row.product_id || type !== (row.type ?? "part") || Number(quantity) !== row.quantity
    : product_id !== null;
  const mayLeaveRow = useNavigationGuard(() => isTyped && !jobRefusal(job, row ? "changePart" : "addPart"));
  const part = () => quantityField.current?.closest("form, tr");

  function setProduct(product: ProductGraph | null, isTab?: boolean) {
    form.setFieldValue("product_id", product?.id ?? null);
    // What is typed next is the quantity. Tab leads past the type.
    if (!isTab) quantityField.current?.focus();
  }

  return {
    row,
    busy,
    run,
    /** Ends the edit of a row that has been saved, unless another one is edited by now. */
    end: (saved: ServiceConsumable) => form.getValues().row === saved && form.reset(),
    cancel: form.reset,
    /** Turns to another row, unless the user goes on with the present one. */
    async edit(next: ServiceConsumable) {
      if (row) requireTakenTexts(part());
      if (!busy && !(await mayLeaveRow())) return;
      form.reset();
      form.setValues({ ...next, row: next, type: next.type ?? "part" });
    },
    /** What to send; nothing while a field shows its fault. */
    checked() {
      requireTakenTexts(part());
      return form.validate().hasErrors || !product_id ? null : { product_id, type, quantity: Number(quantity) };
    },
    product: (props: FieldProps) => (
      <Picker
        {...props}
        disabled={busy}
        kind={productKind}
        placeholder={row?.product?.name ?? translate("Select Product")}
        options={products ?? (error ? [] : undefined)}
        value={products?.find(({ id }) => id === product_id)}
        error={form.errors.product_id ?? (error && translate(error))}
        onChange={setProduct}
      />
    ),
    type: (props: FieldProps) => (
      <Select {...props} disabled={busy} data={translateOptions(consumableTypes)} {...form.getInputProps("type")} />
    ),
    quantity: (props: FieldProps) => (
      <FigureInput ref={quantityField} {...props} disabled={busy} decimals={4} {...form.getInputProps("quantity")} />
    ),
  };
}
