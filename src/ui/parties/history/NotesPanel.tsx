import { ActionIcon, Group, Stack, Textarea } from "@mantine/core";
import { IconPencil, IconSend, IconTrash } from "@tabler/icons-react";
import { type KeyboardEvent, useEffect, useRef, useState } from "react";
import type { StoredDate } from "#shared/time/dates.ts";
import { IconButton } from "#ui/core/kit/buttons.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { EmptyState, Loaded } from "#ui/core/kit/states.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { useNavigationGuard } from "#ui/core/routing/useNavigationGuard.ts";
import type { Query } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { Bubble, nearDayName, Timeline } from "./Timeline.tsx";

interface NotesPanelProps<Note> {
  /** Oldest first. */
  query: Query<Note[]>;
  textOf(note: Note): string;
  /** The heading of a day before yesterday. */
  dateOf(day: string): string;
  /** What stands in place of no notes, if anything should. */
  empty?: string;
  newestFirst?: boolean;
  /** The box has the focus when its dialog opens. */
  takesFocus?: boolean;
  /** Shift+Enter then starts a new line. */
  sendsOnEnter?: boolean;
  /** What these three throw is shown, and the typed text stays. */
  onAdd(text: string): Promise<unknown>;
  onEdit(id: number, text: string): Promise<unknown>;
  onDelete(id: number): Promise<unknown>;
}

/** A text for the box: a new note, or the stored one with the id. */
interface Draft {
  id?: number;
  text: string;
}

/** The notes on a record, day by day, above the box in which one is written or edited. */
export function NotesPanel<Note extends { id: number; created_at: StoredDate }>(props: NotesPanelProps<Note>) {
  const { query, textOf, dateOf, empty, newestFirst, takesFocus, sendsOnEnter, onAdd, onEdit, onDelete } = props;
  const { busy, run } = useBusy();
  /** The first stands in the box. The others come back once that is free. */
  const [drafts, setDrafts] = useState<Draft[]>([]);
  const [draft = { text: "" }, ...waiting] = drafts;
  const { text } = draft;
  // A note that has been deleted meanwhile is written anew.
  const storedNote = ({ id }: Draft) => query.data?.find((note) => note.id === id);
  const editedId = storedNote(draft)?.id;
  const isUnsaved = (each: Draft) => {
    const note = storedNote(each);
    return each.text !== (note ? textOf(note) : "");
  };
  useNavigationGuard(() => drafts.some(isUnsaved));
  const list = useRef<HTMLDivElement>(null);
  const field = useRef<HTMLTextAreaElement>(null);

  const count = query.data?.length;
  useEffect(() => {
    if (count) list.current?.scrollTo({ top: newestFirst ? 0 : list.current.scrollHeight });
  }, [count, newestFirst]);

  function startEditing(note: Note) {
    setDrafts([{ id: note.id, text: textOf(note) }, ...drafts.filter(isUnsaved)]);
    field.current?.focus();
  }

  async function store(typed: string) {
    try {
      await (editedId ? onEdit(editedId, typed) : onAdd(typed));
      notify.success(editedId ? "Note updated successfully" : "Note added successfully");
    } catch (error) {
      setDrafts((held) => [...held, draft]);
      throw error;
    }
  }

  /** Whoever empties the box may rewrite the edited note. Only a box that is left empty edits it no longer. */
  function type(typed: string) {
    setDrafts(typed || editedId ? [{ id: editedId, text: typed }, ...waiting] : waiting);
  }

  function leave() {
    // The field keeps the focus while another window is in front.
    if (!text && document.activeElement !== field.current) setDrafts(waiting);
  }

  function send() {
    const typed = text.trim();
    if (!typed) return;
    setDrafts(waiting);
    field.current?.focus();
    void run(() => store(typed), draft);
  }

  async function remove({ id }: Note) {
    await onDelete(id);
    setDrafts((held) => held.filter((each) => each.id !== id));
    notify.success("Note deleted successfully");
  }

  function sendOnEnter(event: KeyboardEvent) {
    if (event.key !== "Enter" || event.shiftKey) return;
    event.preventDefault();
    send();
  }

  const bubbleOf = (note: Note) => (
    <Bubble text={textOf(note)} time={note.created_at} highlighted={note.id === editedId}>
      <IconButton label="Edit" icon={IconPencil} onClick={() => startEditing(note)} />
      <IconButton label="Delete" icon={IconTrash} color="red" deletesAtOnce onClick={() => remove(note)} />
    </Bubble>
  );

  return (
    <>
      <Stack ref={list} gap="xs" flex={1} mih={0} style={{ overflowY: "auto" }}>
        {count === 0 && empty && <EmptyState message={empty} />}
        <Loaded query={query}>
          {(notes) => (
            <Timeline
              entries={newestFirst ? notes.toReversed() : notes}
              headingOf={(day) => nearDayName(day) ?? dateOf(day)}
            >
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
          data-autofocus={takesFocus}
          minRows={sendsOnEnter ? 1 : 2}
          maxRows={4}
          aria-label={translate("Enter your note")}
          placeholder={translate("Enter your note")}
          value={text}
          onChange={(event) => type(event.currentTarget.value)}
          onBlur={leave}
          onKeyDown={sendsOnEnter ? sendOnEnter : undefined}
        />
        <ActionIcon
          variant="filled"
          size="lg"
          radius="xl"
          aria-label={translate("Send")}
          disabled={!text.trim()}
          loading={busy}
          onClick={send}
        >
          <IconSend size={16} />
        </ActionIcon>
      </Group>
    </>
  );
}
