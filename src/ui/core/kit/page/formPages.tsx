import { Button } from "@mantine/core";
import { type ReactNode, type SyntheticEvent, useEffect, useId } from "react";
import { translate } from "#ui/i18n/index.ts";
import { useNavigateFromHere } from "../../routing/useNavigateFromHere.ts";
import { isAlreadySaved } from "../../server/apiRequest.ts";
import type { Query } from "../../store/querySlice.ts";
import { FailedState, LoadingState } from "../states.tsx";
import { type FormLife, useFormLife } from "../useFormLife.ts";
import { useRecordToEdit } from "../useRecordToEdit.ts";
import { Page } from "./Page.tsx";

interface FormPageOptions extends FormLife {
  /** Where Cancel leads. */
  exit: string;
  /** What goes along in the next screen's location. */
  state?: unknown;
  /**
   * Runs on Save, never twice at once, and answers the next screen, or true for `exit`. Without an answer, the form stays.
   * What it throws is shown. A form with a Save button of its own may offer a preview.
   */
  onSave(withPreview?: boolean): Promise<string | true | undefined>;
  /** Clears up after a form that is cancelled. */
  onDiscard?(): unknown;
}

/** The life of a form that fills a screen, as `FormDialog` has it for one in a dialog. */
export function useFormPage({ exit, state, onSave, onDiscard, ...life }: FormPageOptions) {
  const id = useId();
  const navigate = useNavigateFromHere();
  const { busy, save, cancel, end } = useFormLife(life);
  const leave = (path = exit) => end(() => navigate(path, { replace: true, state }));

  // What is typed takes the place of the text in the field that has the keyboard at first.
  useEffect(() => {
    if (document.activeElement instanceof HTMLInputElement) document.activeElement.select();
  }, []);

  async function discard() {
    await onDiscard?.();
    await leave();
  }

  async function saveAndLeave(withPreview?: boolean) {
    try {
      const next = await onSave(withPreview);
      if (next) await leave(next === true ? exit : next);
    } catch (error) {
      if (isAlreadySaved(error)) await leave();
      throw error;
    }
  }

  return {
    busy,
    /** For the screen's `<form>`, in which Enter then presses Save, as in a dialog. */
    form: { id, noValidate: true, onSubmit: (event: SyntheticEvent) => event.preventDefault() },
    save: (withPreview?: boolean) => save(() => saveAndLeave(withPreview)),
    /** Asks first if something would be lost. */
    cancel: () => cancel(discard),
    leave,
  };
}

export type FormPage = ReturnType<typeof useFormPage>;

interface FormActionsProps {
  page: FormPage;
  isReady?: boolean;
  onCancel?(): unknown;
  /** Stands in place of Save. */
  children?: ReactNode;
}

/** The buttons in the title bar of a screen that is one form. */
export function FormActions({ page, isReady = true, onCancel = page.cancel, children }: FormActionsProps) {
  return (
    <>
      <Button variant="default" disabled={page.busy} onClick={() => onCancel()}>
        {translate("Cancel")}
      </Button>
      {children ?? (
        <Button type="submit" form={page.form.id} loading={page.busy} disabled={!isReady} onClick={() => page.save()}>
          {translate("Save")}
        </Button>
      )}
    </>
  );
}

interface RecordToEditProps<Data> {
  title: string;
  query: Query<Data>;
  children(record: Data): ReactNode;
}

/** Holds a form back until its record is read. Give it the record's id as its key. */
export function RecordToEdit<Data>({ title, query, children }: RecordToEditProps<Data>) {
  const { error, refresh } = query;
  const record = useRecordToEdit(query);
  if (record) return children(record);
  return <Page title={title}>{error ? <FailedState message={error} onRetry={refresh} /> : <LoadingState />}</Page>;
}
