import { Button, Group, Text, Tooltip } from "@mantine/core";
import { IconInfoCircle } from "@tabler/icons-react";
import type { KeyboardEvent, ReactNode } from "react";
import { today } from "#shared/time/dates.ts";
import { translate } from "#ui/i18n/index.ts";
import { Dialog } from "./Dialog.tsx";
import { openDialog } from "./openDialog.tsx";

interface Question {
  title: string;
  message: ReactNode;
  confirmLabel: string;
  cancelLabel?: string;
  /** The confirming button is red, and Enter takes the safe one. */
  danger?: boolean;
  /** It comes up under a typist's hands, and neither answer is safe: the keyboard is on none, and no Enter gives one. */
  isUnasked?: boolean;
}

/**
 * Keeps a question from an Enter that was meant for something else: from any, or once somebody has typed there. That takes the
 * keyboard back from the buttons as well. A blank presses one, as does a click.
 */
function keepWaiting(isTyping = false) {
  return (event: KeyboardEvent<HTMLElement>) => {
    const { key, currentTarget } = event;
    if (key === "Enter" && isTyping) event.preventDefault();
    else if (key.length > 1 || key === " " || event.ctrlKey || event.altKey || event.metaKey) return;
    isTyping = true;
    currentTarget.querySelector<HTMLElement>("[role=dialog]")?.focus();
  };
}

/** Asks a question whose two buttons are both choices: true, false, or nothing when the dialog is just closed. */
export function ask({ title, message, confirmLabel, cancelLabel = "Cancel", danger, isUnasked }: Question) {
  return openDialog<boolean>((close) => (
    <Dialog
      title={title}
      size={420}
      closeOnClickOutside={false}
      onKeyDown={isUnasked || danger ? keepWaiting(isUnasked) : undefined}
      onClose={() => close()}
    >
      <Text component="div" {...(isUnasked && { tabIndex: -1, "data-autofocus": true, style: { outline: "none" } })}>
        {typeof message === "string" ? translate(message) : message}
      </Text>
      <Group justify="flex-end" gap="sm" mt="lg">
        <Button variant="default" data-autofocus={danger || undefined} onClick={() => close(false)}>
          {translate(cancelLabel)}
        </Button>
        <Button
          color={danger ? "red" : undefined}
          data-autofocus={!(danger || isUnasked) || undefined}
          onClick={() => close(true)}
        >
          {translate(confirmLabel)}
        </Button>
      </Group>
    </Dialog>
  ));
}

/** Resolves with true when the user confirms. */
export const confirm = async (question: Question) => (await ask(question)) === true;

const agreed = new Set<string>();

/** For an answer that holds beyond the record on show: once confirmed, `subject` is not asked about again on that day. */
export async function confirmOnceADay(subject: string, question: Question): Promise<boolean> {
  const key = `${today()} ${subject}`;
  const isMeant = agreed.has(key) || (await confirm(question));
  if (isMeant) agreed.add(key);
  return isMeant;
}

/** The note says what else would go. */
export const confirmDelete = (note?: ReactNode) =>
  confirm({
    title: "Delete",
    message: (
      <>
        {translate("areYouSureWantToDelete")} {note}
      </>
    ),
    confirmLabel: "Yes, Delete",
    cancelLabel: "No, Cancel",
    danger: true,
  });

export const confirmDiscard = () =>
  confirm({
    title: "Discard changes?",
    message: "Are you sure you want to discard? Your changes have not been saved.",
    confirmLabel: "Discard changes",
    cancelLabel: "Continue editing",
    danger: true,
  });

/** For an edit of figures that somebody else has changed since its form opened. */
export const confirmReplace = ({ title }: { title: string }) =>
  confirm({
    title,
    message:
      "The party, items or amounts have been changed elsewhere since you opened this. Do you want to replace them with yours?",
    confirmLabel: "Yes, Replace",
  });

function LeaveQuestion() {
  return (
    <Group gap="xs">
      {translate("Are you sure you want to leave?")}
      <Tooltip label={translate("Press Esc Key Again to Discard Changes")}>
        <IconInfoCircle size={16} color="var(--mantine-color-orange-6)" />
      </Tooltip>
    </Group>
  );
}

/** For a full-page form that the user is about to navigate away from. */
export const confirmLeave = () =>
  confirm({ title: "Alert", message: <LeaveQuestion />, confirmLabel: "YES", cancelLabel: "NO" });
