/*
 * Shows the tabbed form that creates or edits a product and passes the saved one to onClose. A
 * single form object holds the values of all tabs, while only the open tab is mounted. Saving
 * validates twice, first against the products already listed and then against a freshly fetched
 * catalogue, and only then dispatches addProduct or editProduct. The presence of a product in the
 * props decides between the two.
 */
import { Stack, Tabs, Text, Textarea } from "@mantine/core";
import { useForm } from "@mantine/form";
import { useRef, useState } from "react";
import { flushSync } from "react-dom";
import type { ProductGraph } from "#shared/records/index.ts";
import { CustomAttributeFields, useAttributeDefinitions } from "#ui/attributes/index.ts";
import { FormDialog } from "#ui/core/kit/dialogs/FormDialog.tsx";
import { requireTakenTexts } from "#ui/core/kit/fields/refusal.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { selectTenantId } from "#ui/core/session/selectors.ts";
import { useSettings } from "#ui/core/settings/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { ProductImageUpload } from "../images/ProductImageUpload.tsx";
import { stockOf } from "../stock.ts";
import { addProduct, editProduct, products, useProducts } from "../store.ts";
import { lastTaxModes, rememberTaxModes } from "./lastTaxModes.ts";
import { ProductCodeStockFields, ProductPriceTaxFields, ProductTypeFields } from "./productFields.tsx";
import { type ProductFormValues, toFormValues, validateProduct } from "./productForm.ts";

/** The product to edit, or what is known of a new one. */
export type ProductStart = { product?: ProductGraph } & Partial<Pick<ProductGraph, "name" | "code" | "type">>;

/**
 * The required fields give a tab its star and its red title, and they set the order in which
 * isValid looks for faults. A field that validateProduct checks must also be listed here, as
 * isValid lets a fault through when no tab names its field.
 */
const tabs: { key: string; title: string; required?: (keyof ProductFormValues)[] }[] = [
  { key: "general", title: "General Details", required: ["name"] },
  { key: "stock", title: "Stock Details", required: ["code"] },
  { key: "price", title: "Price Details", required: ["sale_price", "cost_price"] },
  { key: "image", title: "Product Image" },
  { key: "description", title: "Description" },
  { key: "attributes", title: "Attributes" },
];

/**
 * Calling onClose without a product means that nothing was saved.
 */
export default function ProductDialog(props: ProductStart & { onClose(saved?: ProductGraph): void }) {
  const { product, onClose, ...known } = props;
  const dispatch = useAppDispatch();
  const { data: listed } = useProducts();
  const { default_tax: chosenTax } = useSettings();
  const hasAttributes = useAttributeDefinitions("catalog").length > 0;
  const [tab, setTab] = useState<string | null>("general");
  // Points at the whole Tabs element, so that openTab can check the inputs of whichever panel is
  // mounted.
  const panels = useRef<HTMLDivElement>(null);
  const { run } = useBusy();
  const tenantId = useAppSelector(selectTenantId);
  // The remembered tax modes go only into a new product, as a stored one brings its own flags.
  // These initial values also serve as the opened state that save compares an edit with.
  const form = useForm({
    initialValues: toFormValues(product ?? { ...known, ...lastTaxModes(tenantId) }, chosenTax),
  });

  /** A text that is refused would go with its tab. */
  const openTab = (next: string | null) =>
    run(() => {
      // Has to come before setTab: with keepMounted off, the old panel's inputs are gone once the
      // tab changes.
      requireTakenTexts(panels.current);
      setTab(next);
    });

  /** Marks the faults and takes the user to the first, so that Enter walks through the tabs that need filling in. */
  function isValid(catalogue: ProductGraph[]): boolean {
    // The product's own id is passed along so that its own code does not count as taken.
    const errors = validateProduct(form.values, catalogue, product?.id);
    // Flattened in tab order: name, code, sale_price, cost_price. If code and cost_price are both
    // at fault, first is code, and the stock tab opens.
    const faulty = tabs.flatMap(({ key, required = [] }) => required.map((field) => ({ key, field })));
    const first = faulty.find(({ field }) => errors[field]);
    // All errors are set, not just the first, so each tab with a fault turns red.
    form.setErrors(errors);
    if (!first) return true;
    // Renders the tab at once. With an ordinary state update the field would not be mounted yet,
    // and the next line would find no input to focus.
    flushSync(() => setTab(first.key));
    form.getInputNode(first.field)?.focus();
    return false;
  }

  // When a fetch or a save fails, unwrap throws, so neither the success message nor onClose is
  // reached and the dialog keeps what was typed.
  async function save() {
    // What is missing must show at once, as whoever types on does not wait for the catalogue.
    if (!isValid(listed ?? [])) return;
    // The listed products may be absent or out of date, so the code is checked again against a
    // fresh catalogue before anything is written.
    const catalogue = await dispatch(products.fetch()).unwrap();
    if (!isValid(catalogue.products)) return;
    const { values } = form;
    // An edit sends the values the form opened with beside the present ones, so that only what the
    // user changed needs to be applied.
    const saved = await (product
      ? dispatch(editProduct({ id: product.id, opened: form.getInitialValues(), values }))
      : dispatch(addProduct(values))
    ).unwrap();
    // Runs only after a successful creation, so neither an edit nor a failed save changes the
    // defaults for the next product.
    if (!product) rememberTaxModes(tenantId, values);
    notify.success(product ? "Product updated successfully" : "Product created successfully");
    onClose(saved);
  }

  return (
    <FormDialog
      title={product ? "Edit Product" : "Create Product"}
      size={800}
      isDirty={form.isDirty()}
      onSubmit={save}
      onClose={() => onClose()}
    >
      <Tabs ref={panels} value={tab} onChange={openTab} keepMounted={false}>
        <Tabs.List>
          {tabs
            .filter(({ key }) => key !== "attributes" || hasAttributes)
            .map(({ key, title, required }) => (
              <Tabs.Tab
                key={key}
                value={key}
                px="sm"
                fw={500}
                c={required?.some((field) => form.errors[field]) ? "red" : undefined}
              >
                {translate(title)}
                {required && (
                  <Text span inherit c="red" ml={4} aria-hidden>
                    *
                  </Text>
                )}
              </Tabs.Tab>
            ))}
        </Tabs.List>
        <Tabs.Panel value={tab ?? ""} pt="md" mih={210}>
          <Stack gap="sm">
            {tab === "general" && <ProductTypeFields form={form} isNew={!product} />}
            {tab === "stock" && <ProductCodeStockFields form={form} storedStock={product ? stockOf(product) : 0} />}
            {tab === "price" && <ProductPriceTaxFields form={form} />}
            {tab === "image" && (
              <ProductImageUpload value={form.values.image} onChange={(image) => form.setFieldValue("image", image)} />
            )}
            {tab === "description" && (
              <Textarea
                label={translate("Product Description")}
                placeholder={translate("Enter Description")}
                rows={7}
                {...form.getInputProps("description")}
              />
            )}
            {tab === "attributes" && (
              <CustomAttributeFields
                resource="catalog"
                value={form.values.custom_attributes}
                onChange={(text) => form.setFieldValue("custom_attributes", text)}
              />
            )}
          </Stack>
        </Tabs.Panel>
      </Tabs>
    </FormDialog>
  );
}
