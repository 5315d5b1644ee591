/*
 * Draws the fields of the general, stock and price tabs of the product dialog. The components keep
 * no state of their own: they read and write the one form they are given, so values outlast a
 * change of tab. The product type ties them together, as it swaps the tax code and disables the
 * stock fields and purchase price of a service. A stock adjustment is entered in a dialog of its
 * own and waits in the form until the product is saved.
 */
import { Button, Group, Radio, Select, SimpleGrid, TextInput } from "@mantine/core";
import type { ProductType } from "#shared/records/index.ts";
import { formatQuantity } from "#shared/values/money.ts";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { advice } from "#ui/core/kit/fields/advice.tsx";
import { besideInput } from "#ui/core/kit/fields/besideInput.tsx";
import { FigureInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { scannedInput } from "#ui/core/kit/fields/scanner.ts";
import { selectIsGstEnabled } from "#ui/core/settings/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { CategorySelect } from "../../categories/CategorySelect.tsx";
import { HsnField } from "../../HsnField.tsx";
import { openBarcodeDialog } from "../../labels/openBarcodeDialog.tsx";
import { PriceField } from "../../PriceField.tsx";
import { TaxSelect } from "../../taxes/TaxSelect.tsx";
import { useUnitOptions } from "../../units.ts";
import { generateCode, type ProductForm, type StockAdjustment } from "./productForm.ts";
import { StockAdjustmentDialog } from "./StockAdjustmentDialog.tsx";
import { taxAdvice } from "./taxAdvice.ts";

/**
 * The answer decides whether changeType goes on; a falsy one stops it.
 */
const confirmService = () =>
  confirm({
    title: "Switching to Service ?",
    message: "Changing the item type to Service will affect inventory data. Do you want to continue?",
    confirmLabel: "Continue",
  });

export function ProductTypeFields({ form, isNew }: { form: ProductForm; isNew: boolean }) {
  const { tax_code, other_tax_code } = form.values;

  async function changeType(type: ProductType) {
    // Returning here leaves the form untouched. The radios show form.values.type, so goods stays
    // selected when the user declines.
    if (isNew && type === "service" && !(await confirmService())) return;
    // The two tax codes trade places. New goods at GST_5 with GST_18 in reserve become a service
    // at GST_18 with GST_5 in reserve, and switching back restores the rate the goods had, even
    // one picked by hand.
    form.setValues({ type, tax_code: other_tax_code, other_tax_code: tax_code });
  }

  return (
    <>
      <Radio.Group label={translate("Product Type")} withAsterisk value={form.values.type} onChange={changeType}>
        <Group mih={32}>
          <Radio value="goods" label={translate("Goods")} />
          <Radio value="service" label={translate("Service")} />
        </Group>
      </Radio.Group>
      <SimpleGrid cols={2}>
        <TextInput
          label={translate("Product Name")}
          placeholder={translate("Enter Product Name")}
          withAsterisk
          data-autofocus
          {...form.getInputProps("name")}
        />
        <CategorySelect
          type="product"
          label="Product Category"
          placeholder="None"
          value={form.values.category_id}
          onChange={(id) => form.setFieldValue("category_id", id)}
        />
      </SimpleGrid>
    </>
  );
}

/**
 * The dialog passes 0 as storedStock for a new product, so the stock shown is then the adjustment
 * alone.
 */
export function ProductCodeStockFields({ form, storedStock }: { form: ProductForm; storedStock: number }) {
  const { type, unit, adjustment } = form.values;
  const isService = type === "service";
  const units = useUnitOptions(unit);

  async function adjust() {
    // The pending adjustment is handed in to be changed, and the result replaces it. Reopening a
    // change of 3 and entering 5 leaves 5, not 8.
    const entered = await openDialog<StockAdjustment>((close) => (
      <StockAdjustmentDialog storedStock={storedStock} adjustment={adjustment} onClose={close} />
    ));
    // Cancel yields undefined and changes nothing. Reset yields noAdjustment, which is an object
    // and so passes this test although its quantity is 0.
    if (entered) form.setFieldValue("adjustment", entered);
  }

  // An empty code offers to generate one, and any other offers its barcode. Each generated code
  // moves the counter in localStorage on, even if the product is never saved.
  const codeButton = form.values.code ? (
    <Button variant="light" onClick={() => openBarcodeDialog(form.values)}>
      {translate("View Code")}
    </Button>
  ) : (
    <Button variant="light" onClick={() => form.setFieldValue("code", generateCode(localStorage))}>
      {translate("Generate Code")}
    </Button>
  );
  // The stock field is read-only and skipped by the Tab key, as changes go through the adjust
  // button. It shows the pending result: 10 stored with an adjustment of -4 reads as 6.
  return (
    <SimpleGrid cols={2} verticalSpacing="sm">
      <TextInput
        label={translate("Product Code")}
        placeholder={translate("ex:ITM12549")}
        withAsterisk
        inputContainer={besideInput(codeButton)}
        {...scannedInput(form.getInputProps("code"))}
      />
      <TextInput
        label={translate("Stock")}
        readOnly
        variant="filled"
        tabIndex={-1}
        disabled={isService}
        value={formatQuantity(storedStock + adjustment.quantity)}
        inputContainer={besideInput(
          <Button variant="light" disabled={isService} onClick={adjust}>
            {translate("+ Adjust")}
          </Button>,
        )}
      />
      <Select label={translate("Unit")} data={units} disabled={isService} {...form.getInputProps("unit")} />
      <FigureInput
        label={translate("Low Stock Limit")}
        placeholder={translate("Enter Low Stock Limit")}
        decimals={4}
        disabled={isService}
        {...form.getInputProps("low_stock_limit")}
      />
    </SimpleGrid>
  );
}

/**
 * The purchase price is disabled for a service, in step with validateProduct, which asks for a
 * cost price only for goods.
 */
export function ProductPriceTaxFields({ form }: { form: ProductForm }) {
  // Goes into the advice beside the tax rate only; the tax code in the form stays as it is whether
  // GST is on or off.
  const isGstEnabled = useAppSelector(selectIsGstEnabled);
  return (
    <SimpleGrid cols={2} verticalSpacing="sm">
      <PriceField
        label="Sale Price"
        price={form.getInputProps("sale_price")}
        taxMode={form.getInputProps("is_tax_included")}
      />
      <PriceField
        label="Purchase Price"
        price={{ decimals: 4, ...form.getInputProps("cost_price") }}
        taxMode={form.getInputProps("is_tax_included_for_purchase")}
        disabled={form.values.type === "service"}
      />
      <HsnField {...form.getInputProps("hsn")} />
      <TaxSelect
        label={translate("GST Tax Rate")}
        {...advice(taxAdvice(form.values, isGstEnabled), 2)}
        {...form.getInputProps("tax_code")}
      />
    </SimpleGrid>
  );
}
