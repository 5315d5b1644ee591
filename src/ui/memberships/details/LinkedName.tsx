/*
 * Shows a name with an optional button that opens the record behind it, and builds on this a link
 * from a membership line to its package. The link needs both a line and a parent product id;
 * without them the name stands alone.
 */
import { Group, Text } from "@mantine/core";
import { IconExternalLink } from "@tabler/icons-react";
import { useNavigate } from "react-router";
import type { MembershipLine } from "#shared/records/index.ts";
import { IconButton } from "#ui/core/kit/buttons.tsx";
import { itemKinds, packagePath } from "../packages/itemKinds.ts";

/** A name, with a button that opens its record where there is one. */
export function LinkedName({ name, label, onOpen }: { name?: string | null; label: string; onOpen?(): unknown }) {
  return (
    <Group gap={2} wrap="nowrap">
      <Text inherit lineClamp={2} title={name ?? undefined}>
        {name || "-"}
      </Text>
      {onOpen && (
        <Group my={-4} flex="none">
          <IconButton label={label} icon={IconExternalLink} onClick={onOpen} />
        </Group>
      )}
    </Group>
  );
}

/** Leads to the line's package, on the tab of its kind. */
export function PackageLink({ line, name = line?.product?.name }: { line?: MembershipLine; name?: string | null }) {
  // The default name applies when none is passed. An explicit null is kept and shows as "-".
  const navigate = useNavigate();
  const packageId = line?.product?.parent_product?.id;
  // The tab travels in the navigation state, not in the path; a type that matches no kind leaves
  // it undefined.
  const open = ({ type }: MembershipLine) =>
    navigate(packagePath(Number(packageId)), {
      state: { activeTab: itemKinds.find((kind) => kind.type === type)?.key },
    });
  return (
    <LinkedName name={name} label="Open package details" onOpen={line && packageId ? () => open(line) : undefined} />
  );
}
