import { Button, Group, Stack } from "@mantine/core";
import { type ReactNode, type SyntheticEvent, useRef, useState } from "react";
import { translate } from "#ui/i18n/index.ts";
import { notify } from "../notify.tsx";
import { ErrorListAlert } from "../states.tsx";
import { useFormLife } from "../useFormLife.ts";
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
  const form = useRef<HTMLFormElement>(null);
  // Back may have closed the dialog while its save ran.
  const life = useFormLife({ isDirty, onFailure: (reason) => (form.current ? setError : notify.error)(reason) });
  const isDisabled = submitDisabled || life.isSaved;
  const cancel = () => life.cancel(onClose);

  function submit(event: SyntheticEvent<HTMLFormElement>) {
    event.preventDefault();
    // React passes events up through portals, so this would also submit the form that opened the dialog.
    event.stopPropagation();
    if (isDisabled) return;
    setError("");
    void life.save(onSubmit, event.currentTarget);
  }

  return (
    <Dialog closeOnClickOutside={false} {...dialog} onClose={cancel}>
      <form ref={form} noValidate onSubmit={submit}>
        <Stack gap="sm">
          {error && <ErrorListAlert error={error} onClose={() => setError("")} />}
          {children}
        </Stack>
        <Group gap="sm" pos="sticky" bottom={0} bg="white" py="md" mb="-md" mt="xs" style={{ zIndex: 2 }}>
          {actions}
          <Button variant="default" ml="auto" onClick={cancel}>
            {translate("Cancel")}
          </Button>
          <Button type="submit" loading={life.busy} disabled={isDisabled}>
            {translate(submitLabel)}
          </Button>
        </Group>
      </form>
    </Dialog>
  );
}
