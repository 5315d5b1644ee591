/*
 * Offers a searchable list of products to tick, by mouse or straight from the search box with
 * Enter. The typed text filters the prepared entries, and the virtualizer turns the matches into
 * the few rows that are drawn. The chosen ids belong to the parent, and each toggle hands it a new
 * array. Typing also tells the parent that the search is in use.
 */
import { Checkbox, Group, Paper, Text } from "@mantine/core";
import { useVirtualizer } from "@tanstack/react-virtual";
import { type KeyboardEvent, type ReactNode, useDeferredValue, useMemo, useRef, useState } from "react";
import type { ProductGraph } from "#shared/records/index.ts";
import { findMatches, toSearchable } from "#ui/core/kit/fields/matching.ts";
import { SearchInput } from "#ui/core/kit/fields/SearchInput.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { EmptyState } from "#ui/core/kit/states.tsx";

/**
 * Serves both as the virtualizer's estimate and as the drawn height of a row. The rows are placed
 * absolutely and not measured, so if the two differed they would overlap or leave gaps.
 */
const ROW_HEIGHT = 32;

interface ProductChecklistProps {
  products: ProductGraph[];
  /** In the order of choosing. */
  value: number[];
  onChange(ids: number[]): void;
  error?: ReactNode;
  /** The search is being used, which answers the error for now. */
  onSearch(): void;
}

/** A checkbox for each product. Only the rows in view are drawn. */
export function ProductChecklist({ products, value, onChange, error, onSearch }: ProductChecklistProps) {
  const [search, setSearch] = useState("");
  // Lags behind while the user types fast, so the box stays quick and the long list catches up
  // afterwards.
  const wanted = useDeferredValue(search);
  // The searchable form of each name and code is prepared once for each product list, not at every
  // keystroke.
  const entries = useMemo(
    () => products.map((product) => ({ product, ...toSearchable(product.name, product.code) })),
    [products],
  );
  // The limit is the number of entries, so no match is cut off.
  const shown = useMemo(() => findMatches(entries, wanted, entries.length), [entries, wanted]);
  const frame = useRef<HTMLDivElement>(null);
  const rows = useVirtualizer({
    count: shown.length,
    getScrollElement: () => frame.current,
    estimateSize: () => ROW_HEIGHT,
    overscan: 8,
  });
  // Keeps the order of choosing. From [3, 7], toggling 3 gives [7], and toggling it again gives
  // [7, 3].
  const toggle = (id: number) => onChange(value.includes(id) ? value.filter((other) => other !== id) : [...value, id]);

  /** Ticks the first that is found. The next name then takes the place of this one. */
  function answerEnter(event: KeyboardEvent<HTMLInputElement>) {
    if (event.key !== "Enter") return;
    // Enter in a text field would otherwise submit the form around it.
    event.preventDefault();
    // What is on show may be some letters behind.
    const found = search.trim() ? findMatches(entries, search, 1)[0]?.entry.product.id : undefined;
    // Enter only ever adds. A product that is already ticked stays so, where a plain toggle would
    // remove it. A blank search finds nothing, so it does not tick the first product.
    if (found && !value.includes(found)) toggle(found);
    event.currentTarget.select();
  }

  return (
    <>
      <SearchInput
        placeholder="Search products..."
        value={search}
        onChange={(text) => {
          setSearch(text);
          onSearch();
        }}
        onKeyDown={answerEnter}
        error={error}
      />
      <Paper ref={frame} withBorder flex="1 1 0" mih={200} style={{ overflowY: "auto" }}>
        {shown.length === 0 && <EmptyState message={products.length ? "No products found" : "No products available"} />}
        <div style={{ height: rows.getTotalSize(), position: "relative" }}>
          {rows.getVirtualItems().map(({ index, start }) => {
            // The index points into the matches, not into `products`, and a row without a match is
            // skipped.
            const product = shown[index]?.entry.product;
            if (!product) return null;
            return (
              <Group
                key={product.id}
                component="label"
                pos="absolute"
                top={start}
                w="100%"
                h={ROW_HEIGHT}
                px="sm"
                gap="sm"
                wrap="nowrap"
              >
                <Checkbox
                  aria-label={product.name}
                  checked={value.includes(product.id)}
                  onChange={() => toggle(product.id)}
                />
                <Text flex={1} truncate>
                  {product.name}
                </Text>
                <Text size="xs" c="dimmed">
                  {product.code}
                </Text>
                <PriceText fixed price={product.sale_price} miw={90} ta="right" />
              </Group>
            );
          })}
        </div>
      </Paper>
    </>
  );
}
