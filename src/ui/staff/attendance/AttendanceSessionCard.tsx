/*
 * Draws one attendance session as a card with its check-in and check-out side by side, and lets
 * the notes of either be edited in place. The text being typed isn't kept here: it lives in the
 * EditedNotes object passed down, which holds one draft at a time. Each half compares that draft
 * with its own session and type to decide whether to show the editor. Typing, cancelling and
 * saving all go back through the same object.
 */
import {
  ActionIcon,
  Badge,
  Divider,
  Group,
  Paper,
  Stack,
  Text,
  TextInput,
  Tooltip,
  UnstyledButton,
} from "@mantine/core";
import { IconPencil } from "@tabler/icons-react";
import { type SyntheticEvent, useRef, useState } from "react";
import type { EntryType, StaffAttendance } from "#shared/records/staff.ts";
import { limited } from "#ui/core/kit/fields/inputFilters.ts";
import { requireTakenTexts } from "#ui/core/kit/fields/refusal.ts";
import { Detail } from "#ui/core/kit/figures/Detail.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { translate } from "#ui/i18n/index.ts";
import { CheckTime, entryLabels } from "./CheckTime.tsx";
import { checkOf, sessionDuration } from "./sessions.ts";
import type { EditedNotes } from "./useEditedNotes.ts";

interface NotesEditorProps {
  /**
   * The draft's text, not the saved one. The editor keeps no copy.
   */
  notes: string;
  onChange(notes: string): void;
  /** What it throws is shown under the text, which stays. */
  onSave(): Promise<void>;
  /**
   * Called by the cancel button only. A successful save doesn't call it from here.
   */
  onClose(): void;
}

function NotesEditor({ notes, onChange, onSave, onClose }: NotesEditorProps) {
  // Holds the untranslated message. It is translated when drawn, and the empty string means no
  // error.
  const [error, setError] = useState("");
  const form = useRef<HTMLDivElement>(null);
  // Another note may be open by then in place of this one.
  const { busy, run } = useBusy((message) => (form.current ? setError(message) : notify.error(message)));

  function submit(event: SyntheticEvent) {
    // Keeps the browser from submitting the form itself, which would reload the page.
    event.preventDefault();
    // The check of the texts runs inside run, so whatever it throws is reported in the same way as
    // a failed save.
    void run(() => {
      requireTakenTexts(form.current);
      return onSave();
    });
  }

  // The field's onChange comes after the spread, so it wins over anything the spread holds under
  // that name.
  return (
    <Group ref={form} component="form" gap={2} wrap="nowrap" align="flex-start" onSubmit={submit}>
      <TextInput
        autoFocus
        flex={1}
        size="xs"
        aria-label={translate("Notes")}
        {...limited({ value: notes, error: error && translate(error) }, 1000)}
        onChange={(event) => onChange(event.currentTarget.value)}
      />
      <ActionIcon type="submit" color="green" aria-label={translate("Save")} loading={busy}>
        ✓
      </ActionIcon>
      <ActionIcon aria-label={translate("Cancel")} onClick={onClose}>
        ✕
      </ActionIcon>
    </Group>
  );
}

interface SessionProps {
  session: StaffAttendance;
  /**
   * Both halves of a card get the same object, so opening one note replaces the draft of the
   * other.
   */
  edited: EditedNotes;
}

function Check({ type, session, edited }: SessionProps & { type: EntryType }) {
  const { time, location, notes } = checkOf(session, type);
  const { draft, change, leave, save } = edited;
  // What a draft starts from, with the saved notes. Typing adds isChanged by comparing with those
  // notes: "Late" edited to "Later" counts as changed, and going back to "Late" doesn't.
  const opened = { sessionId: session.id, type, notes };
  const empty = type === "Check In" ? "No check-in notes" : "No check-out notes";
  // Used both inside the edit button and alone. Empty notes give way to a dimmed placeholder.
  const shownNotes = (
    <Text span inherit c={notes ? undefined : "dimmed"}>
      {notes || translate(empty)}
    </Text>
  );
  // The notes have three forms: the editor if the draft belongs to this half, a button if there is
  // a time, and otherwise plain text. A check-out that hasn't happened yet therefore can't be
  // given notes. Opening goes through leave, since another note may hold unsaved text.
  return (
    <Stack role="group" aria-label={translate(entryLabels[type])} gap="xs" flex={1} miw={0}>
      <Detail label={entryLabels[type]}>
        <CheckTime type={type}>{time ?? "--"}</CheckTime>
      </Detail>
      <Detail label="LOCATION">{location || "--"}</Detail>
      <Detail label="NOTES">
        {draft?.sessionId === session.id && draft.type === type ? (
          <NotesEditor
            notes={draft.notes}
            onChange={(typed) => change({ ...opened, notes: typed, isChanged: typed !== notes })}
            onSave={save}
            onClose={() => change(undefined)}
          />
        ) : time ? (
          <Tooltip label={translate("Click to edit")}>
            <UnstyledButton fz="inherit" onClick={() => leave(() => change(opened))}>
              {shownNotes} <IconPencil size={13} />
            </UnstyledButton>
          </Tooltip>
        ) : (
          shownNotes
        )}
      </Detail>
    </Stack>
  );
}

export function AttendanceSessionCard({ heading, ...props }: SessionProps & { heading: string }) {
  // If this is empty, the time in the header is left out.
  const duration = sessionDuration(props.session.time_in, props.session.time_out);
  return (
    <Paper withBorder component="article" aria-label={heading} p="sm">
      <Group justify="space-between" wrap="nowrap" mb="xs">
        <Badge>{heading}</Badge>
        {duration && <Text fw={600} flex="none">{`${translate("Time")} : ${duration}`}</Text>}
      </Group>
      <Group align="stretch" wrap="nowrap">
        <Check type="Check In" {...props} />
        <Divider orientation="vertical" />
        <Check type="Check Out" {...props} />
      </Group>
    </Paper>
  );
}
