import { Group, NavLink, Paper, ScrollArea, Text } from "@mantine/core";
import { IconPlus } from "@tabler/icons-react";
import { useMemo, useState } from "react";
import { Link } from "react-router";
import { toNumber } from "#shared/money.ts";
import type { ProductGraph } from "#shared/records/index.ts";
import { IconButton } from "#ui/core/kit/buttons.tsx";
import { bestMatches } from "#ui/core/kit/fields/matching.ts";
import { SearchInput } from "#ui/core/kit/fields/SearchInput.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { EmptyState } from "#ui/core/kit/states.tsx";
import { translate } from "#ui/i18n/index.ts";
import { openProductDialog } from "./form/openProductDialog.tsx";
import { stockOf, stockText } from "./stock.ts";

/** The rest of a long catalogue is reached by searching. */
const MOST_SHOWN = 60;

function StockLine({ product }: { product: ProductGraph }) {
  const quantity = stockOf(product);
  return (
    <Group component="span" justify="space-between" gap="xs" wrap="nowrap">
      <Text span inherit truncate>
        {translate("Stock Value")}: {quantity ? <PriceText price={quantity * toNumber(product.cost_price)} /> : "-"}
      </Text>
      <Text span inherit flex="none">
        {stockText(product)}
      </Text>
    </Group>
  );
}

export function ProductSideList({ products, current }: { products: ProductGraph[]; current?: ProductGraph }) {
  const [search, setSearch] = useState("");
  const entries = useMemo(
    () => products.map((product) => ({ product, text: `${product.name} ${product.code ?? ""}`.toLowerCase() })),
    [products],
  );
  const matches = bestMatches(entries, search, MOST_SHOWN).map(({ product }) => product);
  const shown = current && !search && !matches.includes(current) ? [current, ...matches] : matches;

  return (
    <Paper
      withBorder
      component="nav"
      aria-label={translate("Products")}
      w={270}
      flex="none"
      display="flex"
      style={{ flexDirection: "column" }}
    >
      <Group gap="xs" p="xs" wrap="nowrap">
        <SearchInput flex={1} placeholder="Search by Name" value={search} onChange={setSearch} />
        <IconButton label="Create" icon={IconPlus} onClick={openProductDialog} />
      </Group>
      <ScrollArea flex={1} scrollbars="y">
        {shown.map((product) => (
          <NavLink
            key={product.id}
            component={Link}
            to={`/catalog/products/view/${product.id}`}
            active={product === current}
            label={product.name || "-"}
            description={<StockLine product={product} />}
          />
        ))}
        {shown.length === 0 && <EmptyState message="No Records Found." />}
      </ScrollArea>
    </Paper>
  );
}
