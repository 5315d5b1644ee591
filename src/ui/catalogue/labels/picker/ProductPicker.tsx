/*
 * Shows a dialog for choosing products, with the whole catalogue on one side and the picks on the
 * other. It keeps no selection of its own: a click in either panel goes to the same toggle, which
 * hands a new list of ids to the owner, and the result comes back as the chosen products. Each
 * panel searches and sorts for itself. The catalogue side also filters by category and turns
 * pages.
 */
import { Button, Checkbox, Flex, Group, NativeSelect, Stack, Switch, Text, UnstyledButton } from "@mantine/core";
import { IconChevronLeft, IconChevronRight, IconX } from "@tabler/icons-react";
import { useDeferredValue, useMemo, useState } from "react";
import { IconButton } from "#ui/core/kit/buttons.tsx";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { SearchInput } from "#ui/core/kit/fields/SearchInput.tsx";
import { EmptyState } from "#ui/core/kit/states.tsx";
import { translate } from "#ui/i18n/index.ts";
import { useCategories } from "../../categories/store.ts";
import { type LabelProduct, priceOf } from "../labelRun.ts";
import { usePage } from "../usePage.ts";
import { arranged, matching, sortedByName } from "./arrange.ts";
import classes from "./ProductPicker.module.css";

/**
 * Serves as the page size of the catalogue and as the limit of the list of picks.
 */
const pickerPageSize = 25;

/** The products found by a search field and ordered by a select, with those two controls. */
function useFound(products: readonly LabelProduct[], { placeholder }: { placeholder: string }) {
  const [search, setSearch] = useState("");
  const [order, setOrder] = useState("asc");
  // The deferred text lets the field follow the typing at once, while the slower list catches up.
  const wanted = useDeferredValue(search);
  // Sorting and filtering are remembered apart, so a keystroke only filters a list that is already
  // sorted. Filtering keeps the order.
  const sorted = useMemo(() => sortedByName(products, order === "desc"), [products, order]);
  const found = useMemo(() => matching(sorted, wanted), [sorted, wanted]);
  const orders = [
    { value: "asc", label: translate("A to Z") },
    { value: "desc", label: translate("Z to A") },
  ];
  const controls = (
    <>
      <SearchInput flex={1} data-autofocus placeholder={placeholder} value={search} onChange={setSearch} />
      <NativeSelect
        aria-label={translate("Sort")}
        data={orders}
        value={order}
        onChange={({ target }) => setOrder(target.value)}
      />
    </>
  );
  // The key is made from the deferred text, so it changes together with the list and not before
  // it. Descending order with the search "tea" gives "desc:tea".
  return { found, controls, key: `${order}:${wanted}` };
}

function NameAndCode({ product }: { product: LabelProduct }) {
  return (
    <>
      <Text span flex={1} truncate>
        {product.name || "-"}
      </Text>
      <Text span size="xs" c="dimmed" maw="45%" truncate>
        {product.code}
      </Text>
    </>
  );
}

interface PanelProps {
  chosen: readonly LabelProduct[];
  /**
   * Adds a product that is not chosen and removes one that is; the panels need not know which.
   */
  onToggle(product: LabelProduct): void;
}

function ProductsPanel({ products, chosen, onToggle }: PanelProps & { products: readonly LabelProduct[] }) {
  const categories = useCategories("product");
  // Kept as text because a select's value is text. Empty stands for all categories.
  const [categoryId, setCategoryId] = useState("");
  const [selectedOnTop, setSelectedOnTop] = useState(true);
  const { found, controls, key } = useFound(products, { placeholder: "Search products..." });
  // A set, as each product in the list is looked up in it.
  const ids = new Set(chosen.map(({ id }) => id));
  // The search has already been applied here, so a chosen product that does not match it is left
  // out, even with the chosen ones on top. Only the category filter spares chosen products.
  const listed = arranged(found, { chosen: ids, categoryId, selectedOnTop });
  // The key covers the search, order, category and switch but not the picks, so ticking a product
  // does not count as a new list.
  const { page, offset, previous, next } = usePage(
    listed.length,
    pickerPageSize,
    [key, categoryId, selectedOnTop].join(),
  );
  // The text above the list counts from one: with 30 products, the second page reads 26-30 of 30.
  // Without any rows it reads 0-0 of 0. The list's element is keyed by page, so React builds it
  // anew and it starts unscrolled.
  const rows = listed.slice(offset, offset + pickerPageSize);

  return (
    <Stack gap="xs" flex={3} miw={0}>
      <Group gap="sm" h={30} wrap="nowrap">
        <Text fw={600}>{`${translate("Products")} ${listed.length}`}</Text>
        <Switch
          ml="auto"
          label={translate("Selected on top")}
          checked={selectedOnTop}
          onChange={({ target }) => setSelectedOnTop(target.checked)}
        />
        <Group gap={2} wrap="nowrap">
          <IconButton label="Previous" icon={IconChevronLeft} {...previous} />
          <Text size="xs">{`${rows.length && offset + 1}-${offset + rows.length} ${translate("of")} ${listed.length}`}</Text>
          <IconButton label="Next" icon={IconChevronRight} {...next} />
        </Group>
      </Group>
      <Group gap="xs" wrap="nowrap">
        {controls}
        <NativeSelect
          w={170}
          aria-label={translate("Category")}
          data={[
            { value: "", label: translate("All Categories") },
            ...categories.map(({ id, name }) => ({ value: String(id), label: name })),
          ]}
          value={categoryId}
          onChange={({ target }) => setCategoryId(target.value)}
        />
      </Group>
      <div key={page} className={classes.list}>
        {rows.length === 0 && <EmptyState message="No products found" />}
        {rows.map((product) => (
          <UnstyledButton
            key={product.id}
            className={classes.row}
            aria-pressed={ids.has(product.id)}
            onClick={() => onToggle(product)}
          >
            <Checkbox.Indicator size="xs" checked={ids.has(product.id)} />
            <NameAndCode product={product} />
            <Text span miw={80} ta="right">{`₹ ${priceOf(product)}`}</Text>
          </UnstyledButton>
        ))}
      </div>
    </Stack>
  );
}

/**
 * Lists at most the first 25 matches and has no pages, so further picks are reached through the
 * search. The number in the heading counts all picks, whatever the search.
 */
function SelectedPanel({ chosen, onToggle }: PanelProps) {
  // Picks are shown by name here, not in the order of picking.
  const { found, controls } = useFound(chosen, { placeholder: "Search selected..." });
  return (
    <Stack gap="xs" flex={2} miw={0}>
      <Text fw={600} lh="30px">{`${translate("Selected Products")} (${chosen.length})`}</Text>
      <Group gap="xs" wrap="nowrap">
        {controls}
      </Group>
      <div className={classes.list}>
        {found.length === 0 && (
          <EmptyState message={chosen.length ? "No selected products found" : "No products selected"} />
        )}
        {found.slice(0, pickerPageSize).map((product) => (
          <div key={product.id} className={classes.row}>
            <NameAndCode product={product} />
            <IconButton label="Remove product" icon={IconX} deletesAtOnce onClick={() => onToggle(product)} />
          </div>
        ))}
      </div>
    </Stack>
  );
}

interface ProductPickerProps {
  products: readonly LabelProduct[];
  /** In the order of picking. It changes with each pick, so closing in any way keeps it. */
  chosen: readonly LabelProduct[];
  /**
   * Receives the whole new selection, not just the change.
   */
  onChange(ids: number[]): void;
  onClose(): void;
}

export function ProductPicker({ products, chosen, onChange, onClose }: ProductPickerProps) {
  function toggle({ id }: LabelProduct) {
    const ids = new Set(chosen.map((product) => product.id));
    // Deleting from a set tells whether the id was there, so one line both removes and decides.
    // Sets keep the order of insertion: from 4, 7 a click on 4 leaves 7, and another click gives
    // 7, 4.
    if (!ids.delete(id)) ids.add(id);
    onChange([...ids]);
  }

  async function clearAll() {
    // The question is worth asking because clearing takes all picks, also those that the search or
    // the limit of the list keeps out of sight.
    const question = {
      title: "Are you sure?",
      message: "Clear all selected items?",
      confirmLabel: "Yes",
      cancelLabel: "No",
    };
    // Only the selection is emptied; the dialog stays open for new picks.
    if (await confirm({ ...question, danger: true })) onChange([]);
  }

  return (
    <Dialog
      title={`${translate("Select Products")} (${chosen.length} ${translate("Items")})`}
      size={1040}
      onClose={onClose}
    >
      <Flex gap="md" h="min(560px, 66dvh)">
        <ProductsPanel products={products} chosen={chosen} onToggle={toggle} />
        <SelectedPanel chosen={chosen} onToggle={toggle} />
      </Flex>
      <Group justify="flex-end" gap="sm" mt="sm">
        <Button variant="default" disabled={chosen.length === 0} onClick={clearAll}>
          {translate("Clear All")}
        </Button>
        <Button onClick={onClose}>{translate("Save")}</Button>
      </Group>
    </Dialog>
  );
}
