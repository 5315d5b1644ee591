/*
 * Shows one address as a card with a numbered heading, a mark if it is the default, and whatever
 * actions the caller adds.
 */
import { Badge, Group, Paper, Text } from "@mantine/core";
import type { ReactNode } from "react";
import { stateName } from "#shared/gst/states.ts";
import type { AddressColumns } from "#shared/records/index.ts";
import { translate } from "#ui/i18n/index.ts";

interface AddressCardProps {
  address: AddressColumns;
  /** Its place among the party's addresses, from 0. */
  index: number;
  isDefault: boolean;
  actions?: ReactNode;
}

export function AddressCard({ address, index, isDefault, actions }: AddressCardProps) {
  // Index 0 gives "Address 1:", which also names the group for screen readers.
  const heading = `${translate("Address")} ${index + 1}:`;
  // Missing parts come out empty and are dropped when the lines are joined, so they leave no blank
  // line. Without a pincode the state stands alone, with no dash.
  const lines = [
    ...[address.name, address.address, address.city].map((line) => line && `${line},`),
    [stateName(address.state), address.pincode].filter(Boolean).join(" - "),
    address.phone_number && `${translate("PHONE :")} ${address.phone_number}`,
  ];
  return (
    <Paper withBorder role="group" aria-label={heading} p="sm">
      <Group gap="xs" wrap="nowrap" mb={4}>
        <Text fw={600} truncate mr="auto">
          {heading} {address.label}
        </Text>
        {isDefault && <Badge flex="none">{translate("Default")}</Badge>}
        {actions}
      </Group>
      <Text style={{ whiteSpace: "pre-line", overflowWrap: "anywhere" }}>{lines.filter(Boolean).join("\n")}</Text>
    </Paper>
  );
}
