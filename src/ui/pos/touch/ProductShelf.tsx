/*
 * Narrows the goods by typed text and category chip, and shows the cards that are left. Two pieces
 * of state drive it: the text and the chosen category, which onShelf applies together. Enter looks
 * the text up with findOnly and dispatches the product it yields. Text that yields none stays
 * selected in the box and is reported to useMissed, which also hears when the box is left, when
 * the text is cleared and when a card is tapped.
 */
import { Button, Group } from "@mantine/core";
import { useDeferredValue, useMemo, useState } from "react";
import { useCategories } from "#ui/catalogue/index.ts";
import { SearchInput } from "#ui/core/kit/fields/SearchInput.tsx";
import { selectFigure } from "#ui/core/kit/fields/selectFigure.ts";
import { chordOf } from "#ui/core/kit/page/chords.ts";
import { EmptyState, Loaded } from "#ui/core/kit/states.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import type { Query } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import type { BillLine } from "#ui/vouchers/index.ts";
import { pickProduct } from "../engine/actions.ts";
import { SHELF_SEARCH_ID } from "../keys/focus.ts";
import { findOnly, type Goods } from "../products/goods.ts";
import { useMissed } from "../products/useMissed.ts";
import { ProductGrid } from "./ProductGrid.tsx";
import { onShelf, toShelf } from "./shelf.ts";
import classes from "./touch.module.css";

/** The search box, the category chips and the cards that match them. */
export function ProductShelf({ goods, lines }: { goods: Query<Goods>; lines: BillLine[] }) {
  const dispatch = useAppDispatch();
  const categories = useCategories("product");
  const [typed, setTyped] = useState("");
  const [chosen, setChosen] = useState<string | null>(null);
  // Filtering follows a deferred copy of the text, so React can keep the box responsive while a
  // long shelf is gone through. For a moment the cards may answer to older text than the box
  // shows.
  const search = useDeferredValue(typed);

  const shelf = useMemo(() => toShelf(goods.data?.entries ?? []), [goods.data]);
  const products = useMemo(() => onShelf(shelf, chosen, search), [shelf, chosen, search]);
  const chips = useMemo(() => {
    // Null leads and stands for every category, and the Set drops repeated names: "Tea", "Tea" and
    // "Cake" give the chips null, "Tea" and "Cake". The counts take no search text, so they hold
    // still while someone types.
    const names = [null, ...new Set(categories.map(({ name }) => name))];
    return names.map((name) => ({ name, count: onShelf(shelf, name).length }));
  }, [categories, shelf]);

  const missed = useMissed(() => setTyped(""));
  // Escape, deleting the last letter and a product found with Enter all empty the box through
  // here, so that useMissed is told to forget the text as well.
  function clear() {
    missed.forget(typed);
    setTyped("");
  }

  function takeTyped(field: HTMLInputElement) {
    // Looks up the text as typed, not the deferred copy, so a quick Enter can't act on an older
    // search. Until the goods have data there is no product, and the text counts as missed.
    const product = goods.data && findOnly(goods.data, typed);
    if (product) {
      clear();
      dispatch(pickProduct(product));
    } else {
      // The next name takes the place of this one.
      field.select();
      missed.miss(typed);
    }
  }

  return (
    <>
      <SearchInput
        id={SHELF_SEARCH_ID}
        size="md"
        autoComplete="off"
        placeholder="Search products"
        value={typed}
        {...selectFigure}
        onChange={(text) => (text ? setTyped(text) : clear())}
        onKeyDown={(event) => {
          // With an empty box Escape is not stopped, and goes on to whatever else listens for it.
          if (event.key === "Escape" && typed) {
            clear();
            // Elsewhere, the key would put away what was typed for the customer.
            event.stopPropagation();
          } else if (chordOf(event) === "Enter") takeTyped(event.currentTarget);
        }}
        onBlur={() => missed.leave(typed)}
      />
      <Group gap="xs" wrap="nowrap" className={classes.chips}>
        {chips.map(({ name, count }) => (
          <Button
            key={name ?? ""}
            h={36}
            flex="none"
            radius="xl"
            variant={name === chosen ? "filled" : "default"}
            aria-pressed={name === chosen}
            rightSection={count > 0 && <small>{count}</small>}
            onClick={() => setChosen(name)}
          >
            {name ?? translate("All")}
          </Button>
        ))}
      </Group>
      <Loaded query={goods}>
        {() =>
          products.length === 0 ? (
            <EmptyState message="No products found" />
          ) : (
            <ProductGrid
              key={`${chosen} ${search}`}
              products={products}
              lines={lines}
              // The letters were typed for the card that is tapped, and go on choosing what is on show.
              onTap={() => missed.settle(typed)}
            />
          )
        }
      </Loaded>
    </>
  );
}
