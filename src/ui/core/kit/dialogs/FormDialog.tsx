import { Button, Group, Stack } from "@mantine/core";
import { type ReactNode, type SyntheticEvent, useRef, useState } from "react";
import { isAlreadySaved } from "#ui/core/server/apiRequest.ts";
import { translate } from "#ui/i18n/index.ts";
import { useNavigationGuard } from "../../routing/useNavigationGuard.ts";
import { requireTakenTexts } from "../fields/refusal.ts";
import { ErrorListAlert } from "../states.tsx";
import { useBusy } from "../useBusy.ts";
import { confirmDiscard } from "./confirm.tsx";
import { Dialog, type DialogProps } from "./Dialog.tsx";

interface FormDialogProps extends Omit<DialogProps, "onSubmit"> {
  /** Runs on Save and on Enter, never twice at once. It closes the dialog when it has saved; what it throws is shown. */
  onSubmit(): unknown;
  /** Closing, and leaving the screen, asks first while this is true. */
  isDirty?: boolean;
  submitLabel?: string;
  submitDisabled?: boolean;
  /** Further buttons, at the left of the foot. */
  actions?: ReactNode;
}

export function FormDialog(props: FormDialogProps) {
  const { onSubmit, onClose, isDirty, submitLabel = "Save", submitDisabled, actions, children, ...dialog } = props;
  const [error, setError] = useState("");
  const [isSaved, setSaved] = useState(false);
  const { busy, run } = useBusy(setError);
  const isDisabled = submitDisabled || isSaved;
  const isUnsaved = isDirty && !isSaved;
  // On some routes closing is itself a move to another screen, and so it is at the end of a save.
  const hasEnded = useRef(false);
  useNavigationGuard(() => Boolean(isUnsaved) && !busy && !hasEnded.current);

  async function cancel() {
    if (busy || (isUnsaved && !(await confirmDiscard()))) return;
    hasEnded.current = true;
    onClose();
  }

  function submit(event: SyntheticEvent<HTMLFormElement>) {
    event.preventDefault();
    // React passes events up through portals, so this would also submit the form that opened the dialog.
    event.stopPropagation();
    if (isDisabled) return;
    setError("");
    const form = event.currentTarget;
    void run(() => save(form));
  }

  async function save(form: HTMLFormElement) {
    try {
      requireTakenTexts(form);
      await onSubmit();
    } catch (error) {
      // Another save would enter a second record next to the one that the user has just been told of.
      setSaved(isAlreadySaved(error));
      throw error;
    }
  }

  return (
    <Dialog closeOnClickOutside={false} {...dialog} onClose={cancel}>
      <form noValidate onSubmit={submit}>
        <Stack gap="sm">
          {error && <ErrorListAlert error={error} onClose={() => setError("")} />}
          {children}
        </Stack>
        <Group gap="sm" pos="sticky" bottom={0} bg="white" py="md" mb="-md" mt="xs" style={{ zIndex: 2 }}>
          {actions}
          <Button variant="default" ml="auto" onClick={cancel}>
            {translate("Cancel")}
          </Button>
          <Button type="submit" loading={busy} disabled={isDisabled}>
            {translate(submitLabel)}
          </Button>
        </Group>
      </form>
    </Dialog>
  );
}
