import { ActionIcon, Group, Stack, Textarea } from "@mantine/core";
import { IconPencil, IconSend, IconTrash } from "@tabler/icons-react";
import { type KeyboardEvent, useEffect, useRef, useState } from "react";
import { formatDate } from "#shared/dates.ts";
import type { PartyNoteRow } from "#shared/records/index.ts";
import { IconButton } from "#ui/core/kit/buttons.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { EmptyState, Loaded } from "#ui/core/kit/states.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { addPartyNote, deletePartyNote, partyNotes, updatePartyNote } from "./store.ts";
import { Bubble, nearDayName, Timeline } from "./Timeline.tsx";

const headingOf = (day: string) => nearDayName(day) ?? formatDate(day, "MMM D, YYYY");

export function PartyNotes({ partyId }: { partyId: number }) {
  const dispatch = useAppDispatch();
  const query = useQuery(partyNotes, partyId);
  const { busy, run } = useBusy();
  const [text, setText] = useState("");
  const [editedId, setEditedId] = useState<number>();
  const list = useRef<HTMLDivElement>(null);
  const field = useRef<HTMLTextAreaElement>(null);

  const count = query.data?.length;
  useEffect(() => {
    if (count) list.current?.scrollTo({ top: list.current.scrollHeight });
  }, [count]);

  function startEditing(note?: PartyNoteRow) {
    setEditedId(note?.id);
    setText(note?.notes ?? "");
    field.current?.focus();
  }

  async function send() {
    const notes = text.trim();
    if (!notes) return;
    await (editedId
      ? dispatch(updatePartyNote({ noteId: editedId, notes }))
      : dispatch(addPartyNote({ party_id: partyId, notes }))
    ).unwrap();
    notify.success(editedId ? "Note updated successfully" : "Note added successfully");
    startEditing();
  }

  async function remove(note: PartyNoteRow) {
    await dispatch(deletePartyNote(note.id)).unwrap();
    if (note.id === editedId) startEditing();
    notify.success("Note deleted successfully");
  }

  function sendOnEnter(event: KeyboardEvent) {
    if (event.key !== "Enter" || event.shiftKey || event.nativeEvent.isComposing) return;
    event.preventDefault();
    void run(send);
  }

  const bubbleOf = (note: PartyNoteRow) => (
    <Bubble text={note.notes} time={note.created_at} highlighted={note.id === editedId}>
      <IconButton label="Edit" icon={IconPencil} onClick={() => startEditing(note)} />
      <IconButton label="Delete" icon={IconTrash} color="red" onClick={() => remove(note)} />
    </Bubble>
  );

  return (
    <>
      <Stack ref={list} gap="xs" flex={1} mih={0} style={{ overflowY: "auto" }}>
        {count === 0 && <EmptyState message="No Records Found." />}
        <Loaded query={query}>
          {(notes) => (
            <Timeline entries={notes} headingOf={headingOf}>
              {bubbleOf}
            </Timeline>
          )}
        </Loaded>
      </Stack>
      <Group gap="sm" align="flex-end" wrap="nowrap">
        <Textarea
          ref={field}
          flex={1}
          autosize
          maxRows={4}
          aria-label={translate("Enter your note")}
          placeholder={translate("Enter your note")}
          value={text}
          onChange={(event) => setText(event.currentTarget.value)}
          onKeyDown={sendOnEnter}
        />
        <ActionIcon
          variant="filled"
          size="lg"
          radius="xl"
          aria-label={translate("Send")}
          disabled={!text.trim()}
          loading={busy}
          onClick={() => run(send)}
        >
          <IconSend size={16} />
        </ActionIcon>
      </Group>
    </>
  );
}
