import { Group, Text } from "@mantine/core";
import type { ProductGraph } from "#shared/records/index.ts";
import type { PickerKind } from "#ui/core/kit/fields/Picker.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { translate } from "#ui/i18n/index.ts";
import { stockOf, stockText } from "./stock.ts";

/** A product as an entry of a picker: its name and code, the given price and its stock. */
export function ProductOption({ product, price }: { product: ProductGraph; price: number | null }) {
  return (
    <Group justify="space-between" gap="sm" wrap="nowrap">
      <div style={{ minWidth: 0 }}>
        <Text truncate>{product.name}</Text>
        <Text size="xs" c="dimmed" truncate>
          {product.code}
        </Text>
      </div>
      <div style={{ flex: "none", textAlign: "right" }}>
        <PriceText fixed price={price} fw={500} />
        {product.type === "service" ? (
          <Text size="xs" c="dimmed">
            {translate("Service")}
          </Text>
        ) : (
          <Text size="xs" c={stockOf(product) > 0 ? "dimmed" : "red"}>
            {translate("Stock")}: {stockText(product)}
          </Text>
        )}
      </div>
    </Group>
  );
}

/** Finds a product by name or code, and shows its sale price. */
export const productKind: PickerKind<ProductGraph> = {
  labelOf: (product) => product.name,
  keywordsOf: (product) => [product.name, product.code],
  renderOption: (product) => <ProductOption product={product} price={product.sale_price} />,
};
