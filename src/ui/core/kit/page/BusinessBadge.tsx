import { Badge } from "@mantine/core";
import { selectBusinesses } from "../../session/selectors.ts";
import { useBusinessName } from "../../settings/selectors.ts";
import { useAppSelector } from "../../store/hooks.ts";

/** Tells whoever has several businesses for which one they enter something. */
export function BusinessBadge() {
  const name = useBusinessName();
  const isOneOfSeveral = useAppSelector(selectBusinesses).length > 1;
  return (
    isOneOfSeveral && (
      <Badge title={name} miw={60} maw={220} flex="0 1 auto">
        {name}
      </Badge>
    )
  );
}
