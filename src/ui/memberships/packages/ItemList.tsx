/*
 * Lists a package's items of one kind as cards, with a search by name or code and buttons to add,
 * edit and delete. Adding and editing lead to the item form by path, while deleting runs a store
 * action from the card. What the cards have in common is drawn in one place, and the details that
 * differ by kind come from `OwnDetails`.
 */
import { Badge, Group, Paper, SimpleGrid, Text, Title } from "@mantine/core";
import { IconPencil } from "@tabler/icons-react";
import { useState } from "react";
import { useNavigate } from "react-router";
import { attributeTexts } from "#shared/customAttributes.ts";
import { findTax } from "#shared/gst/lineTax.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import {
  type MembershipPackage,
  type PackageItem,
  PriceWithTaxMode,
  selectActiveTaxList,
} from "#ui/catalogue/index.ts";
import { CreateButton, DeleteButton, IconButton } from "#ui/core/kit/buttons.tsx";
import { labelOf } from "#ui/core/kit/fields/options.ts";
import { SearchInput } from "#ui/core/kit/fields/SearchInput.tsx";
import { Detail } from "#ui/core/kit/figures/Detail.tsx";
import { EmptyState } from "#ui/core/kit/states.tsx";
import { selectIsStaff } from "#ui/core/session/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { addonTypes, intervalUnits, productTypes } from "./itemForm.ts";
import { createItemPath, editItemPath, type ItemKind, itemsOf } from "./itemKinds.ts";
import { deletePackageProduct } from "./store.ts";

/**
 * The part that is present decides what is drawn, tested in the order add-on, setup fee, plan. An
 * item with none of them adds no details.
 */
function OwnDetails({ item: { plan, addon, setup_fee } }: { item: PackageItem }) {
  if (addon) return <Detail label="Type">{labelOf(addonTypes, addon.type)}</Detail>;
  if (setup_fee) {
    // The flag goes through `isFlagOn` rather than being tested for truth directly.
    return <Detail label="Refundable">{isFlagOn(setup_fee.is_refundable) ? translate("Yes") : translate("No")}</Detail>;
  }
  if (!plan) return null;
  // An `expires_after` of 12 shows "12 cycle(s)"; 0 or null means that the plan renews until it is
  // cancelled.
  return (
    <>
      <Detail label="Bill Every">{`${plan.interval} ${labelOf(intervalUnits, plan.interval_unit)}`}</Detail>
      {plan.expires_after ? (
        <Detail label="Expires After">{`${plan.expires_after} ${translate("cycle(s)")}`}</Detail>
      ) : (
        <Detail label="Renewal Type">{translate("Auto-renews until cancelled")}</Detail>
      )}
    </>
  );
}

function ItemCard({ kind, item }: { kind: ItemKind; item: PackageItem }) {
  const navigate = useNavigate();
  // Staff can open an item for editing but get no delete button.
  const isStaff = useAppSelector(selectIsStaff);
  // The item stores only the tax's code, so its label is looked up among the active taxes. When
  // none is found, the card shows 0.
  const tax = findTax(useAppSelector(selectActiveTaxList), item.tax_code);
  // Without any texts the whole section is left out. The names serve as React keys below, so they
  // have to differ within an item.
  const attributes = attributeTexts(item.custom_attributes);
  // A missing `is_tax_included` is passed on as 0. The badge with the item's own type appears only
  // for add-ons.
  return (
    <Paper withBorder component="section" aria-label={item.name} px="md" py="sm">
      <Group gap="xs" wrap="nowrap" mb="xs">
        <Title order={3} fz="md" lineClamp={1}>
          {item.name}
        </Title>
        {kind.type === "addon" && <Badge flex="none">{labelOf(productTypes, item.type)}</Badge>}
        <Group gap={4} ml="auto" wrap="nowrap">
          <IconButton
            label={kind.labels.edit}
            icon={IconPencil}
            onClick={() => navigate(editItemPath(kind, item.id))}
          />
          {!isStaff && (
            <DeleteButton
              label={kind.labels.delete}
              action={() => deletePackageProduct(item.id)}
              message={kind.toastLabels.deleted}
            />
          )}
        </Group>
      </Group>
      <SimpleGrid cols={4} verticalSpacing="xs">
        <Detail label="Code">{item.code}</Detail>
        <Detail label="Price">
          <PriceWithTaxMode price={item.sale_price} included={item.is_tax_included ?? 0} />
        </Detail>
        <Detail label="Tax Rate">{tax?.label ?? 0}</Detail>
        <Detail label="Unit">{item.unit}</Detail>
        <OwnDetails item={item} />
      </SimpleGrid>
      {attributes.length > 0 && (
        <Detail label="Custom Attributes">
          {attributes.map(({ name, text }) => (
            <Text key={name}>{`${name}: ${text}`}</Text>
          ))}
        </Detail>
      )}
    </Paper>
  );
}

/** The plans, the add-ons or the setup fee of a package. */
export function ItemList({ kind, owner }: { kind: ItemKind; owner: MembershipPackage }) {
  // The form for a new item learns its package from the `id` passed along in the location's state;
  // without it, the form could not tell where the item belongs.
  const navigate = useNavigate();
  const [search, setSearch] = useState("");
  // Kept apart from `shown` because the add button depends on it: a package that has a setup fee
  // gets no button for a second one. Counting the shown items instead would bring the button back
  // whenever a search hides the fee.
  const items = itemsOf(owner, kind.type);
  // Both sides go through `matchKey`, so the typed text and the item's are compared in the same
  // form. The search may match anywhere in the text, not just at its start.
  const holdsSearch = (text: string | null) => matchKey(text).includes(matchKey(search));
  // One match is enough, so an item without a code can still be found by its name.
  const shown = items.filter(({ name, code }) => holdsSearch(name) || holdsSearch(code));
  return (
    <>
      <Group justify="space-between" gap="sm">
        <SearchInput w={260} placeholder="Search by Name / Code" value={search} onChange={setSearch} />
        {(kind.type !== "setup_fee" || items.length === 0) && (
          <CreateButton
            label={kind.labels.add}
            onClick={() => navigate(createItemPath(kind), { state: { id: owner.id } })}
          />
        )}
      </Group>
      {shown.map((item) => (
        <ItemCard key={item.id} kind={kind} item={item} />
      ))}
      {shown.length === 0 && <EmptyState message="No datas found!" />}
    </>
  );
}
