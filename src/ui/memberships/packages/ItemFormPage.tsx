/*
 * Creates or edits one item of a membership package on a page of its own. The page works out the
 * kind of item from the path and finds the package that owns it, then hands both to the form. The
 * form converts the stored item to form values and back to fields on saving. A new item is sent
 * whole, an edited one as its changes only.
 */
import { Alert, Box, Breadcrumbs, Group, Paper, SimpleGrid, Stack, Text, Title } from "@mantine/core";
import { useForm } from "@mantine/form";
import { type KeyboardEvent, type ReactNode, useState } from "react";
import { useLocation, useParams } from "react-router";
import { CustomAttributeFields } from "#ui/attributes/index.ts";
import { type MembershipPackage, membershipPackages, type PackageItem, selectDefaultTax } from "#ui/catalogue/index.ts";
import { changedFields } from "#ui/core/kit/fields/edits.ts";
import { leadOn } from "#ui/core/kit/fields/leadOn.ts";
import { isUnnamed } from "#ui/core/kit/fields/openAtEnter.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { chordOf } from "#ui/core/kit/page/chords.ts";
import { FormActions, useFormPage } from "#ui/core/kit/page/formPages.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { EmptyState, Loaded } from "#ui/core/kit/states.tsx";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { GeneralFields, PricingFields } from "./itemFields.tsx";
import { type ItemValues, itemRules, toItemFields, toItemValues } from "./itemForm.ts";
import { createItemPath, editItemPath, type ItemKind, itemKinds, itemsOf, packagePath } from "./itemKinds.ts";
import { PackagesLayout } from "./PackagesLayout.tsx";
import { createPackageProduct, editPackageProduct } from "./store.ts";

/**
 * The title is translated here, so callers pass the untranslated text.
 */
function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <Paper withBorder p="md">
      <Stack gap="sm">
        <Title order={3} fz="md">
          {translate(title)}
        </Title>
        {children}
      </Stack>
    </Paper>
  );
}

interface ItemFormProps {
  kind: ItemKind;
  owner: MembershipPackage;
  /**
   * Undefined means that a new item is being made; the form's titles, messages and way of saving
   * all depend on it.
   */
  stored: PackageItem | undefined;
}

function ItemForm({ kind, owner, stored }: ItemFormProps) {
  const dispatch = useAppDispatch();
  const defaultTax = useAppSelector((state) => selectDefaultTax(state, "GST_5"));
  // Worked out once, when the form is first drawn. A default tax or stored item that changes later
  // does not move the starting point with which `save` compares.
  const [initialValues] = useState(() => toItemValues(stored, defaultTax));
  const form = useForm({ initialValues, validate: itemRules(kind) });
  // `save` can be named before it is written because function declarations are hoisted. On
  // leaving, the package's page is told which tab to open through `activeTab`.
  const page = useFormPage({
    isDirty: form.isDirty(),
    exit: packagePath(owner.id),
    state: { activeTab: kind.key },
    // An empty reason falls back to a general text for creating or updating.
    onFailure: (reason) =>
      notify.error(
        reason ||
          (stored ? "Item update failed. Please try again later." : "Item Creation failed. Please try again later."),
      ),
    onSave: save,
  });

  // Returns true only after a successful save, and nothing when the form has faults. A failed
  // action throws at `unwrap`, so the success message is not reached.
  async function save() {
    if (form.validate().hasErrors) return;
    // The starting values and the current ones go through the same conversion, so a difference
    // between them comes from an edit and not from the way a value is written.
    const fieldsOf = (form: ItemValues) => toItemFields(kind.type, form, owner.id, stored);
    const fields = fieldsOf(form.values);
    // A function, so that the comparison is made only for a stored item.
    const changes = () =>
      changedFields(fieldsOf(initialValues), fields, ["sale_price", "is_tax_included"], ["type", "hsn"]);
    await (stored
      ? dispatch(editPackageProduct({ id: stored.id, fields: changes() }))
      : dispatch(createPackageProduct(fields))
    ).unwrap();
    notify.success(stored ? kind.toastLabels.updated : kind.toastLabels.created);
    return true;
  }

  /** What a new item starts with would be saved unseen as soon as it lacks nothing. So Enter saves in the last field alone. */
  function leadOnFirst(event: KeyboardEvent) {
    const { target } = event;
    // An expanded field has its list open, and there Enter has to pick an option.
    const isField = target instanceof HTMLInputElement && target.ariaExpanded !== "true";
    // In these cases the key keeps its usual effect. For an incomplete form that means an attempt
    // to save, which brings out the faults.
    if (stored || !isField || chordOf(event) !== "Enter" || isUnnamed() || !form.isValid()) return;
    // When `leadOn` finds nowhere to go, Enter passes through and saves. A repeated key never
    // moves on but is still swallowed below, so holding Enter down neither runs through the fields
    // nor saves.
    if (!event.repeat && !leadOn(target)) return;
    // Keeps the browser from submitting the form. As this runs in the capture phase, stopping the
    // event also hides it from handlers further in.
    event.preventDefault();
    event.stopPropagation();
  }

  // A setup fee has neither custom attributes nor the notice about memberships already sold; the
  // notice also needs a stored item.
  return (
    <>
      <Group gap="sm" wrap="nowrap">
        <Breadcrumbs separator=">" flex={1} miw={0}>
          <Text c="dimmed" maw={320} truncate>
            {owner.name}
          </Text>
          <Title order={2} fz="lg">
            {translate(stored ? kind.titles.edit : kind.titles.create)}
          </Title>
        </Breadcrumbs>
        <FormActions page={page} onCancel={page.leave} />
      </Group>
      <Box component="form" style={{ overflowY: "auto" }} onKeyDownCapture={leadOnFirst} {...page.form}>
        <SimpleGrid cols={2} spacing="sm">
          <Section title="General Details">
            <GeneralFields form={form} type={kind.type} />
            {kind.type !== "setup_fee" && (
              <CustomAttributeFields
                cols={1}
                resource={`subscription_${kind.type}`}
                value={form.values.custom_attributes}
                onChange={(attributes) => form.setFieldValue("custom_attributes", attributes)}
              />
            )}
          </Section>
          <Section title={kind.titles.pricing}>
            <PricingFields form={form} type={kind.type} />
            {stored && kind.type !== "setup_fee" && (
              <Alert role="note" py="xs">
                {translate(
                  "Memberships already sold keep their price and terms until you edit them. Their tax follows.",
                )}
              </Alert>
            )}
          </Section>
        </SimpleGrid>
      </Box>
    </>
  );
}

/** Creates or edits a plan, an add-on or a setup fee. A new one finds its package's `id` in the location's state. */
export default function ItemFormPage() {
  // The item's id, present only on the path for editing.
  const { id } = useParams();
  const { pathname, state } = useLocation();
  const query = useQuery(membershipPackages);
  // The path alone tells the kind. If none matches, `kind` stays undefined and the page shows its
  // empty state.
  const kind = itemKinds.find((entry) => pathname.startsWith(id ? editItemPath(entry, id) : createItemPath(entry)));
  const storedIn = (owner?: MembershipPackage) =>
    kind && itemsOf(owner, kind.type).find((item) => item.id === Number(id));
  // For an edit, this is the package that holds the item. For a new item it is the one named in
  // the location's state; opened without that state, the id becomes NaN, which equals nothing, and
  // the page asks for a package.
  const owner = query.data?.find((entry) => (id ? storedIn(entry) : entry.id === Number(state?.id)));

  // The path as key makes React build the page anew when another item is opened. Otherwise the
  // form would keep the starting values of the item before.
  return (
    <Page key={pathname} title="Manage Packages">
      <Loaded query={query}>
        {(packages) => (
          <PackagesLayout packages={packages} currentId={owner?.id}>
            {kind && owner ? (
              <ItemForm kind={kind} owner={owner} stored={storedIn(owner)} />
            ) : (
              <EmptyState message={id ? "Product not found" : "pleaseSelectPackageFirst"} />
            )}
          </PackagesLayout>
        )}
      </Loaded>
    </Page>
  );
}
