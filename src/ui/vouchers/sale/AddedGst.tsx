import { Text } from "@mantine/core";
import { translate } from "#ui/i18n/index.ts";
import type { PricedLine } from "./bill.ts";

/** Below a price that was typed over one with GST. It lies over the cell's lower edge, so that no row grows. */
export function AddedGst({ line: { addsGst, tax_rate } }: { line: PricedLine }) {
  if (!addsGst || tax_rate === 0) return null;
  return (
    <Text pos="absolute" right={8} bottom={3} fz={9} lh={1} c="dimmed" style={{ pointerEvents: "none" }}>
      {translate("+ GST")}
    </Text>
  );
}
