/*
 * Creates or edits a combo: its name, code, price, tax and the products it is made of. The route's
 * id decides which; an edit waits for the record before the form mounts. Form values live in one
 * Mantine form, but the tax shown and saved is worked out on each render from the items and the
 * user's choice. `useFormPage` drives saving, leaving and failure, and the form hands it the
 * callbacks.
 */
import { Alert, Button, Group, Paper, SimpleGrid, Stack, TextInput, Title } from "@mantine/core";
import { type UseFormReturnType, useForm } from "@mantine/form";
import { IconX } from "@tabler/icons-react";
import { useMemo, useState } from "react";
import { flushSync } from "react-dom";
import { useParams } from "react-router";
import type { Combo } from "#shared/records/combos.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { IconButton } from "#ui/core/kit/buttons.tsx";
import { FigureInput, MoneyInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { Picker } from "#ui/core/kit/fields/Picker.tsx";
import { scannedInput } from "#ui/core/kit/fields/scanner.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { FormActions, RecordToEdit, useFormPage } from "#ui/core/kit/page/formPages.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { productKind } from "../products/productKind.tsx";
import { selectProductsById, useProducts } from "../products/store.ts";
import { selectActiveTaxList } from "../taxes/store.ts";
import { TaxSelect } from "../taxes/TaxSelect.tsx";
import { type ComboFormValues, comboRules, comboTax, itemRow, toComboFields, toFormValues } from "./comboForm.ts";
import { comboById, createCombo, updateCombo } from "./store.ts";

/**
 * Draws one row per item, keyed by the item's own `key` and not its index, so removing a row
 * doesn't move another row's input state.
 */
function ItemRows({ form }: { form: UseFormReturnType<ComboFormValues> }) {
  const { data: products } = useProducts();
  const byId = useAppSelector(selectProductsById);
  // Only goods can be picked as components. The chosen product is looked up in the full map
  // instead, so it can be shown even when it isn't among the options.
  const goods = useMemo(() => products?.filter(({ type }) => type === "goods"), [products]);
  // When a row's product is not in the map, the placeholder shows its id, such as "#9", so the row
  // doesn't look unfilled. If the items fail validation, only rows without a product are marked.
  return form.values.items.map(({ key, productId }, index) => (
    <Group
      key={key}
      role="group"
      aria-label={`${translate("Item")} ${index + 1}`}
      gap="sm"
      wrap="nowrap"
      align="flex-start"
    >
      <Picker
        id={key}
        flex={1}
        aria-label={translate("Product")}
        placeholder={productId ? `#${productId}` : translate("Product")}
        kind={productKind}
        options={goods}
        value={productId ? byId.get(productId) : null}
        error={Boolean(form.errors.items) && !productId}
        onChange={(product) => form.setFieldValue(`items.${index}.productId`, product?.id ?? null)}
      />
      <FigureInput
        w={140}
        aria-label={translate("Qty")}
        decimals={4}
        {...form.getInputProps(`items.${index}.quantity`)}
      />
      <IconButton
        label="Remove"
        icon={IconX}
        color="red"
        deletesAtOnce
        onClick={() => form.removeListItem("items", index)}
      />
    </Group>
  ));
}

function ComboForm({ combo }: { combo?: Combo }) {
  const dispatch = useAppDispatch();
  const products = useAppSelector(selectProductsById);
  const taxList = useAppSelector(selectActiveTaxList);
  // Kept in state so that the values stay fixed while the form is open. The tax calculation and
  // `updateCombo` both compare against them, and new ones on each render would break that.
  const [initialValues] = useState(() => toFormValues(combo));
  const form = useForm({ initialValues, validate: comboRules });
  // Follows the items until the user chooses a tax. If the goods bear GST_5 and GST_18, an
  // untouched new combo shows GST_18; choosing GST_5 keeps GST_5.
  const tax_code = comboTax(form.values, initialValues, products, taxList);
  const page = useFormPage({
    isDirty: form.isDirty(),
    exit: "/catalog/combos",
    // The reason also goes to the items error, which stays in the alert above the fields after the
    // notification is gone.
    onFailure(reason) {
      notify.error(reason || "Unable to save combo");
      form.setFieldError("items", `${translate("Something went wrong")}: ${translate(reason)}`);
    },
    async onSave() {
      // Returns without `true`, so an invalid form is not reported as saved.
      if (form.validate().hasErrors) return;
      // The form's own `tax_code` may lag behind the items, so the derived one replaces it here.
      // For the same reason `TaxSelect` gets `value` after the form's properties, which would
      // otherwise win.
      const values = { ...form.values, tax_code };
      await (combo
        ? dispatch(updateCombo({ id: combo.id, opened: initialValues, values }))
        : dispatch(createCombo(toComboFields(values)))
      ).unwrap();
      notify.success(combo ? "Combo updated successfully" : "Combo created successfully");
      return true;
    },
  });

  function addItem() {
    const row = itemRow();
    // `flushSync` renders the new row at once; without it the element would not exist yet when the
    // next line looks it up by the row's key.
    flushSync(() => form.insertListItem("items", row));
    document.getElementById(row.key)?.focus();
  }

  // The form's properties are spread last and bring the value, the change handler and any error
  // for the field.
  const text = (field: "name" | "code", label: string) => ({
    label,
    placeholder: label,
    withAsterisk: true,
    ...form.getInputProps(field),
  });
  const actions = <FormActions page={page} />;
  return (
    <Page title={combo ? "Edit Combo" : "Create Combo"} onBack={page.cancel} actions={actions}>
      <Paper withBorder component="form" p="md" maw={760} {...page.form}>
        <Stack gap="sm">
          {form.errors.items && <Alert color="red">{form.errors.items}</Alert>}
          <SimpleGrid cols={2} verticalSpacing="sm">
            <TextInput autoFocus {...text("name", translate("Name"))} />
            <TextInput {...scannedInput(text("code", translate("Code")))} />
            <MoneyInput
              label={translate("Sale Price")}
              withAsterisk
              description={isFlagOn(form.values.is_tax_included) ? translate("With Tax") : translate("Without Tax")}
              {...form.getInputProps("sale_price")}
            />
            <TaxSelect
              label={translate("Tax Rate")}
              withAsterisk
              {...form.getInputProps("tax_code")}
              value={tax_code}
            />
          </SimpleGrid>
          <Title order={2} fz="md" mt="xs">
            {translate("Items")}
          </Title>
          <ItemRows form={form} />
          <Button variant="light" mr="auto" onClick={addItem}>
            {translate("+ Add Item")}
          </Button>
        </Stack>
      </Paper>
    </Page>
  );
}

export default function ComboFormPage() {
  const { id } = useParams();
  // Called before the early return because hooks must run in the same order on each render;
  // without an id it gets `skip`. Below, `key={id}` remounts the form when the route moves to
  // another combo, so the initial values are taken anew.
  const query = useQuery(comboById, id ? Number(id) : skip);
  if (!id) return <ComboForm />;
  return (
    <RecordToEdit key={id} title="Edit Combo" query={query}>
      {(combo) => <ComboForm combo={combo} />}
    </RecordToEdit>
  );
}
