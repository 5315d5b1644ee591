import { Button } from "@mantine/core";
import type { ReactNode } from "react";
import { translate } from "#ui/i18n/index.ts";
import type { Query } from "../../store/querySlice.ts";
import { FailedState, LoadingState } from "../states.tsx";
import { useRecordToEdit } from "../useRecordToEdit.ts";
import { Page } from "./Page.tsx";

/** The buttons in the title bar of a screen that is one form. */
export function FormActions({ formId, busy, onCancel }: { formId: string; busy: boolean; onCancel(): unknown }) {
  return (
    <>
      <Button variant="default" onClick={onCancel}>
        {translate("Cancel")}
      </Button>
      <Button type="submit" form={formId} loading={busy}>
        {translate("Save")}
      </Button>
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
