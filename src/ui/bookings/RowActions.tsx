import { Group, Tooltip } from "@mantine/core";
import { IconPencil, IconTrash } from "@tabler/icons-react";
import type { ComponentProps } from "react";
import { DeleteButton, IconButton } from "#ui/core/kit/buttons.tsx";
import { selectIsStaff } from "#ui/core/session/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";

interface RowActionsProps extends ComponentProps<typeof DeleteButton> {
  onEdit(): unknown;
  /** Disables both buttons and says why. */
  lock?: { message: string };
}

/** Edit and Delete of a row of the set-up. Staff delete nothing. */
export function RowActions({ onEdit, lock, ...deletion }: RowActionsProps) {
  const isStaff = useAppSelector(selectIsStaff);
  const lockedDelete = <IconButton label="Delete" icon={IconTrash} disabled onClick={() => {}} />;
  return (
    <Tooltip label={lock && translate(lock.message)} disabled={!lock}>
      {/* A disabled button would keep the pointer from the tip. */}
      <div>
        <Group gap={2} wrap="nowrap" style={{ pointerEvents: lock && "none" }}>
          <IconButton label="Edit" icon={IconPencil} disabled={Boolean(lock)} onClick={onEdit} />
          {!isStaff && (lock ? lockedDelete : <DeleteButton {...deletion} />)}
        </Group>
      </div>
    </Tooltip>
  );
}
