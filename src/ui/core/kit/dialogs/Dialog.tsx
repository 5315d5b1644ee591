import { Modal, type ModalProps } from "@mantine/core";
import {
  type FocusEvent,
  type ReactNode,
  useEffect,
  useId,
  useLayoutEffect,
  useState,
  useSyncExternalStore,
} from "react";
import { translate } from "#ui/i18n/index.ts";
import { askToLeave, DialogGuards, type Guards, isHeld } from "../../routing/unsavedWork.ts";

let stack: readonly string[] = [];
const listeners = new Set<() => void>();

function setStack(next: readonly string[]): void {
  stack = next;
  for (const listener of listeners) listener();
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** A screen's own shortcuts stand down while a dialog covers it, or more dialogs than it `allows`. */
export const isDialogOpen = (allows = 0) => stack.length > allows;

/** Counts the dialog as open. One that `staysOnTop` also covers the dialogs that open after it. */
export function useStackPlace(staysOnTop = false): { depth: number; isTop: boolean } {
  const id = useId();
  const ids = useSyncExternalStore(subscribe, () => stack);
  const isInPlace = staysOnTop ? ids.at(-1) === id : ids.includes(id);
  useLayoutEffect(() => {
    if (!isInPlace) setStack([...stack.filter((other) => other !== id), id]);
  }, [id, isInPlace]);
  useLayoutEffect(() => () => setStack(stack.filter((other) => other !== id)), [id]);
  return { depth: Math.max(0, ids.indexOf(id)), isTop: !ids.includes(id) || ids.at(-1) === id };
}

/** Hands the focus back, unless the code that awaited the dialog has already put it somewhere else. */
export function useFocusRestored(): void {
  const [opener] = useState(document.activeElement);
  useEffect(
    () => () => {
      if (opener instanceof HTMLElement && document.activeElement === document.body)
        opener.focus({ preventScroll: true });
    },
    [opener],
  );
}

/** The library does so a moment later, and the first key of a quick typist would go to the field behind the dialog. */
function focusFirstField(dialog: HTMLElement | null): void {
  const field = dialog?.querySelector<HTMLElement>("[data-autofocus]");
  field?.focus({ preventScroll: true });
  if (field instanceof HTMLInputElement) field.select();
}

/** When the library focuses the first field, a quick typist may have left it. So the mark of that field goes along. */
function markFocused({ currentTarget, target }: FocusEvent<HTMLElement>): void {
  currentTarget.querySelector("[data-autofocus]")?.removeAttribute("data-autofocus");
  target.setAttribute("data-autofocus", "true");
}

export interface DialogProps extends Omit<ModalProps, "opened" | "title"> {
  title?: ReactNode;
}

/** A modal dialog, open for as long as it is mounted. Dialogs stack, and only the top one answers Escape. */
export function Dialog({ title, closeOnEscape = true, onClose, ...props }: DialogProps) {
  const { depth, isTop } = useStackPlace();
  const [guards] = useState<Guards>(() => new Set());
  useFocusRestored();

  async function close() {
    if (!isHeld(guards) || (await askToLeave(guards))) onClose();
  }

  return (
    <DialogGuards value={guards}>
      <Modal
        ref={focusFirstField}
        onFocusCapture={markFocused}
        opened
        centered
        title={typeof title === "string" ? translate(title) : title}
        zIndex={200 + depth}
        closeOnEscape={closeOnEscape && isTop}
        returnFocus={false}
        transitionProps={{ duration: 0 }}
        overlayProps={{ backgroundOpacity: 0.4 }}
        closeButtonProps={{ "aria-label": translate("Close") }}
        styles={{ title: { fontSize: 15, fontWeight: 600 }, header: { minHeight: 50 } }}
        onClose={close}
        {...props}
      />
    </DialogGuards>
  );
}
