import { Text } from "@mantine/core";
import { memo } from "react";
import { BalanceAdvice, PartyBalance } from "#ui/parties/index.ts";
import type { Bill } from "#ui/vouchers/index.ts";

/** What the customer owes, or has paid in advance. Two lines have their place from the start. Memoised for quick scans. */
export const CustomerBalance = memo(function CustomerBalance({ party, flex }: Pick<Bill, "party"> & { flex?: string }) {
  return (
    <Text size="xs" lh="16px" flex={flex} h={32} style={{ alignContent: "safe center", overflow: "hidden" }}>
      <PartyBalance party={party} /> <BalanceAdvice party={party} type="sales_invoice" />
    </Text>
  );
});
