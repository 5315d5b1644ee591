import { ActionIcon, Button, Tooltip } from "@mantine/core";
import { type Icon, IconDownload, IconFilterOff, IconPlus, IconRefresh, IconTrash } from "@tabler/icons-react";
import type { MouseEvent, ReactNode } from "react";
import { translate } from "#ui/i18n/index.ts";
import { useAppDispatch } from "../store/hooks.ts";
import type { AppThunk } from "../store/store.ts";
import { isSecondClick } from "./clicks.ts";
import { confirmDelete } from "./dialogs/confirm.tsx";
import { requireTakenTexts } from "./fields/refusal.ts";
import { notify } from "./notify.tsx";
import { onlyNames } from "./tips.ts";
import { useBusy } from "./useBusy.ts";

/**
 * For a button whose place the next row's takes at once, when a row is deleted without a question. The second click of a
 * double click would press that. Slower clicks are meant for one row each.
 */
export const onceIfQuick = (act: () => unknown) => (event: MouseEvent) => {
  if (!isSecondClick(event)) act();
};

/** For a button whose place something else may take. Also who double-clicks slowly, as the browser counts it, clicks once. */
export const onceEvenIfSlow = (act: () => unknown) => (event: MouseEvent) => {
  if (event.detail <= 1) act();
};

interface ActionProps {
  label: string;
  icon: Icon;
  /** While a returned promise is pending, the button takes no second click. A failure is shown as a toast. */
  onClick(): unknown;
  color?: string;
  disabled?: boolean;
  tabIndex?: number;
}

interface IconButtonProps extends ActionProps {
  /** Without a question. A double click then deletes once. */
  deletesAtOnce?: boolean;
}

/** An icon with its name as the tip. In a table row, its click does not also open the row. */
export function IconButton({ label, icon: ButtonIcon, onClick, deletesAtOnce, ...button }: IconButtonProps) {
  const { run } = useBusy();
  return (
    <Tooltip {...onlyNames} label={translate(label)}>
      <ActionIcon
        {...button}
        aria-label={translate(label)}
        onClick={(event) => {
          event.stopPropagation();
          if (!deletesAtOnce || !isSecondClick(event)) void run(onClick);
        }}
      >
        <ButtonIcon size={17} stroke={1.7} />
      </ActionIcon>
    </Tooltip>
  );
}

export function ToolButton({
  label,
  icon: ButtonIcon,
  onClick,
  primary,
  ...button
}: ActionProps & { primary?: boolean }) {
  const { busy, run } = useBusy();
  return (
    <Button
      variant={primary ? "filled" : button.color ? "light" : "default"}
      leftSection={<ButtonIcon size={16} />}
      loading={busy}
      onClick={onceEvenIfSlow(() => run(onClick))}
      {...button}
    >
      {translate(label)}
    </Button>
  );
}

interface DeleteButtonProps {
  /** Makes the asynchronous action that deletes the record. */
  action(): AppThunk<{ unwrap(): Promise<unknown> }>;
  /** The toast after a delete that succeeded. */
  message: string;
  onDeleted?(): unknown;
  /** What the question adds about this record. */
  note?(): Promise<ReactNode>;
  label?: string;
  /** With its name beside the icon, as in the heading of a record. */
  named?: boolean;
}

/** The delete icon of a row: asks, deletes, and tells the outcome. */
export function DeleteButton({ action, message, onDeleted, note, label = "Delete", named }: DeleteButtonProps) {
  const dispatch = useAppDispatch();
  async function remove() {
    if (!(await confirmDelete(await note?.()))) return;
    await dispatch(action()).unwrap();
    notify.success(message);
    await onDeleted?.();
  }
  const Kind = named ? ToolButton : IconButton;
  return <Kind label={label} icon={IconTrash} color="red" onClick={remove} />;
}

type PresetProps = Partial<ActionProps> & Pick<ActionProps, "onClick">;

/** Stands right after the title of a list: see `beside` of `Page`. */
export const RefreshButton = (props: PresetProps) => <IconButton label="Refresh" icon={IconRefresh} {...props} />;
export const ResetButton = (props: PresetProps) => <ToolButton label="Reset Filters" icon={IconFilterOff} {...props} />;

/** Saves nothing while a filter refuses what was typed, since the rows still follow what it held before. */
export function ExportButton({ onClick, ...props }: PresetProps) {
  function save() {
    requireTakenTexts();
    return onClick();
  }
  return <ToolButton label="Export" icon={IconDownload} {...props} onClick={save} />;
}

/** It opens a dialog or a screen, so unlike the others it does not spin while it waits. */
export function CreateButton({ label, onClick, ...button }: Omit<ActionProps, "icon">) {
  const { run } = useBusy();
  return (
    <Button leftSection={<IconPlus size={16} />} onClick={() => run(onClick)} {...button}>
      {translate(label)}
    </Button>
  );
}
