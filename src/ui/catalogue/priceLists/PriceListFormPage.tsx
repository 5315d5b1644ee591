/*
 * Creates a price list or edits an existing one with the same form. The route's id decides which:
 * without it the form opens at once, and with it the record is fetched first. The form holds the
 * values, the rules check them on saving, and the page helper runs the save and supplies the
 * cancel and submit handling. The right-hand panel switches between products and packages
 * according to the chosen type.
 */
import { Box, Input, Paper, SegmentedControl, SimpleGrid, Stack, Switch, TextInput, Title } from "@mantine/core";
import { type UseFormReturnType, useForm } from "@mantine/form";
import { useState } from "react";
import { useParams } from "react-router";
import type { PriceList } from "#shared/records/priceLists.ts";
import { today } from "#shared/time/dates.ts";
import { DateField } from "#ui/core/kit/fields/DateField.tsx";
import { FigureInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { FormActions, RecordToEdit, useFormPage } from "#ui/core/kit/page/formPages.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { Loaded } from "#ui/core/kit/states.tsx";
import { selectUserId } from "#ui/core/session/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { useProducts } from "../products/store.ts";
import { PackageChecklist } from "./PackageChecklist.tsx";
import { ProductChecklist } from "./ProductChecklist.tsx";
import { type PriceListValues, priceListRules, toFormValues, toPriceListBody } from "./priceListForm.ts";
import { createPriceList, priceListById, updatePriceList } from "./store.ts";

/**
 * Products and packages are kept in separate form fields. Switching the type changes only which
 * one is shown and counted, so ticks made under the other type are still there on switching back.
 */
function AppliesTo({ form }: { form: UseFormReturnType<PriceListValues> }) {
  const products = useProducts();
  const { type, selectedProducts, selectedPackages } = form.values;
  const isOfProducts = type === "product";
  const title = isOfProducts ? translate("Select Products") : translate("Select Packages");
  return (
    <>
      <Title order={2} fz="md">{`${title} (${(isOfProducts ? selectedProducts : selectedPackages).length})`}</Title>
      {isOfProducts ? (
        <Loaded query={products}>
          {(all) => (
            <ProductChecklist
              products={all}
              error={form.errors.selectedProducts}
              onSearch={() => form.clearFieldError("selectedProducts")}
              value={selectedProducts}
              onChange={(ids) => form.setFieldValue("selectedProducts", ids)}
            />
          )}
        </Loaded>
      ) : (
        <PackageChecklist
          error={form.errors.selectedPackages}
          value={selectedPackages}
          onChange={(choices) => form.setFieldValue("selectedPackages", choices)}
        />
      )}
    </>
  );
}

function PriceListForm({ list }: { list?: PriceList }) {
  const dispatch = useAppDispatch();
  const userId = useAppSelector(selectUserId);
  // Worked out once, on the first render. The form, the update and the earliest selectable day all
  // compare with these values, so they must not shift if `list` is passed in anew while the user
  // is typing.
  const [initialValues] = useState(() => toFormValues(list));
  const form = useForm({ initialValues, validate: priceListRules });
  const page = useFormPage({
    isDirty: form.isDirty(),
    exit: "/catalog/priceList",
    // The reason given by the failure goes first, and the general text stands in when there is
    // none.
    onFailure: (reason) =>
      notify.error(reason || (list ? "Unable to update price list" : "Unable to create price list")),
    async onSave() {
      // Leaves without a result, so nothing is sent and no success is reported. Validating also
      // puts the messages on the fields.
      if (form.validate().hasErrors) return;
      const { values } = form;
      // An update sends the opened values along with the present ones, while a new list sends a
      // finished body. Without `unwrap` a rejected action would resolve like any other, and the
      // success notice below would follow a failed save.
      await (list
        ? dispatch(updatePriceList({ id: list.id, opened: initialValues, values, userId }))
        : dispatch(createPriceList({ body: toPriceListBody(values, "create"), userId }))
      ).unwrap();
      notify.success(list ? "Price list updated successfully" : "Price list created successfully");
      // Reached only after the save has gone through, which sets it apart from the early return on
      // invalid values.
      return true;
    },
  });

  function day(field: "start_date" | "end_date") {
    // A list that has already begun keeps its days.
    const stored = initialValues[field];
    // Suppose today is the 15th. A stored day of the 10th makes the 10th the earliest, so the
    // stored value stays valid in the picker. A stored day of the 20th, or none, makes it the
    // 15th.
    const minDate = stored && stored < today() ? stored : today();
    return { withAsterisk: true, placeholder: translate("Select Date"), minDate, ...form.getInputProps(field) };
  }

  const actions = <FormActions page={page} />;
  return (
    <Page title={list ? "Edit Price List" : "Create Price List"} onBack={page.cancel} actions={actions}>
      <Box component="form" flex={1} display="flex" {...page.form}>
        <Paper withBorder p="md" w={380} mr="sm" flex="none">
          <Stack gap="sm">
            <Title order={2} fz="md">
              {translate("General Details")}
            </Title>
            <Input.Wrapper label={translate("Type")} labelElement="div">
              <SegmentedControl
                fullWidth
                aria-label={translate("Type")}
                data={[
                  { value: "product", label: translate("Product") },
                  { value: "package", label: translate("Package") },
                ]}
                {...form.getInputProps("type")}
              />
            </Input.Wrapper>
            <TextInput autoFocus withAsterisk label={translate("Name")} {...form.getInputProps("name")} />
            <SimpleGrid cols={2} spacing="sm">
              <TextInput withAsterisk label={translate("Code")} {...form.getInputProps("code")} />
              <FigureInput
                isPercentage
                withAsterisk
                label={translate("Discount Rate")}
                description={translate("All customers get it.")}
                rightSection="%"
                {...form.getInputProps("discount_rate")}
              />
            </SimpleGrid>
            <Switch
              mt="xs"
              label={translate("Enable Time-based Discount")}
              {...form.getInputProps("is_time_based", { type: "checkbox" })}
            />
            {form.values.is_time_based && (
              <SimpleGrid cols={2} spacing="sm">
                <DateField label={translate("Start Date")} {...day("start_date")} />
                <DateField label={translate("End Date")} {...day("end_date")} />
              </SimpleGrid>
            )}
          </Stack>
        </Paper>
        <Paper withBorder p="md" flex={1} miw={0}>
          <Stack gap="sm" h="100%">
            <AppliesTo form={form} />
          </Stack>
        </Paper>
      </Box>
    </Page>
  );
}

export default function PriceListFormPage() {
  const { id } = useParams();
  // The hook has to run before the early return below, because React needs the same hooks on every
  // render. `skip` keeps it from fetching when there is no id.
  const query = useQuery(priceListById, id ? Number(id) : skip);
  if (!id) return <PriceListForm />;
  // The key builds a new form when the id changes. Otherwise the initial values, which are worked
  // out only once, would still be those of the former list.
  return (
    <RecordToEdit key={id} title="Edit Price List" query={query}>
      {(list) => <PriceListForm list={list} />}
    </RecordToEdit>
  );
}
