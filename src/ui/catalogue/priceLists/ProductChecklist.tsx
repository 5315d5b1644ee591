import { Checkbox, Group, Paper, Text } from "@mantine/core";
import { useVirtualizer } from "@tanstack/react-virtual";
import { useDeferredValue, useMemo, useRef, useState } from "react";
import type { ProductGraph } from "#shared/records/index.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import { searchKey } from "#ui/core/kit/fields/matching.ts";
import { SearchInput } from "#ui/core/kit/fields/SearchInput.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { EmptyState } from "#ui/core/kit/states.tsx";

const ROW_HEIGHT = 32;

interface ProductChecklistProps {
  products: ProductGraph[];
  /** In the order of choosing. */
  value: number[];
  onChange(ids: number[]): void;
}

/** A checkbox for each product. Only the rows in view are drawn. */
export function ProductChecklist({ products, value, onChange }: ProductChecklistProps) {
  const [search, setSearch] = useState("");
  const wanted = useDeferredValue(matchKey(search));
  const shown = useMemo(
    () => products.filter(({ name, code }) => searchKey(`${name} ${code ?? ""}`).includes(wanted)),
    [products, wanted],
  );
  const frame = useRef<HTMLDivElement>(null);
  const rows = useVirtualizer({
    count: shown.length,
    getScrollElement: () => frame.current,
    estimateSize: () => ROW_HEIGHT,
    overscan: 8,
  });
  const toggle = (id: number) => onChange(value.includes(id) ? value.filter((other) => other !== id) : [...value, id]);

  return (
    <>
      <SearchInput
        placeholder="Search products..."
        value={search}
        onChange={setSearch}
        onKeyDown={(event) => event.key === "Enter" && event.preventDefault()}
      />
      <Paper ref={frame} withBorder flex="1 1 0" mih={200} style={{ overflowY: "auto" }}>
        {shown.length === 0 && <EmptyState message={products.length ? "No products found" : "No products available"} />}
        <div style={{ height: rows.getTotalSize(), position: "relative" }}>
          {rows.getVirtualItems().map(({ index, start }) => {
            const product = shown[index];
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
