/*
 * Creates or edits a member in a dialog. The outer component gathers what the form starts from: a
 * reserved number for a new member, or the record and its plans for an existing one, and in both
 * cases the member list to validate against. Only then does it mount the editor, which owns the
 * form state. A save sends all values of a new member, but only the changed fields of an edited
 * one.
 */
import { useForm } from "@mantine/form";
import { type KeyboardEvent, useEffect, useState } from "react";
import type { LightMember, MemberRow } from "#shared/records/index.ts";
import { mergeEntries } from "#shared/sync/listItems.ts";
import { FormDialog } from "#ui/core/kit/dialogs/FormDialog.tsx";
import { UnreadRecordDialog } from "#ui/core/kit/dialogs/RecordDialog.tsx";
import { changedFields } from "#ui/core/kit/fields/edits.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { useRecordToEdit } from "#ui/core/kit/useRecordToEdit.ts";
import { selectIsTrainer, selectUserId } from "#ui/core/session/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { createMember, editMember, memberPlans, reserveMemberNumber, shownMember, useMembers } from "../store.ts";
import { MemberFormFields } from "./MemberFormFields.tsx";
import { autoFilled, type MemberForm, memberFormOf, memberRules } from "./memberForm.ts";

export interface MemberDialogOptions {
  /** The member to edit; without one, a new member is made. */
  memberId?: number;
  /** The text typed into a search: the new member's mobile number or name. */
  autoFill?: string;
  /** The new member's trainer is the signed-in user. */
  isAssigned?: boolean;
}

/**
 * A save passes the stored row to onClose and a cancel passes nothing, which is how a caller tells
 * them apart.
 */
type MemberDialogProps = MemberDialogOptions & { onClose(saved?: MemberRow): void };

/**
 * The editor takes its mode from edited: with a row it updates that member, without one it
 * creates.
 */
interface EditorProps extends Pick<MemberDialogProps, "isAssigned" | "onClose"> {
  title: string;
  initialValues: MemberForm;
  members: readonly LightMember[];
  edited?: MemberRow;
}

/**
 * Handles the key wherever the focus is inside the dialog. Unlike submit, requestSubmit fires the
 * submit event, so the save takes the same path as the button.
 */
function saveOnAltEnter(event: KeyboardEvent<HTMLElement>) {
  if (event.key !== "Enter" || !event.altKey) return;
  event.preventDefault();
  event.currentTarget.querySelector("form")?.requestSubmit();
}

function MemberEditor({ title, initialValues, members, edited, isAssigned, onClose }: EditorProps) {
  const dispatch = useAppDispatch();
  // The initial values count at the first render only, so a later read of the record does not
  // overwrite what the user has typed.
  const form = useForm({
    initialValues,
    validate: memberRules(members, edited),
    // Not the name, which starts with the focus: its message would move Cancel away from under the first click.
    validateInputOnBlur: ["mobile", "member_id"],
    validateInputOnChange: ["age", "weight", "height"],
  });

  async function saveEdit({ id }: MemberRow) {
    const [opened, values] = [form.getInitialValues(), form.getValues()];
    const fields = changedFields(opened, values);
    // The plans are one list, so sending it as edited would ignore changes made elsewhere since
    // the dialog opened. Say it opened with 1 and 2, the user added 3, and 4 was added elsewhere:
    // the edited list lacks 4. So the stored ids are fetched again and merged with both versions.
    // If that fetch fails, unwrap throws and nothing is saved.
    if (fields.training_plan_ids) {
      const stored = (await dispatch(memberPlans.fetch(id)).unwrap()).map((plan) => plan.id);
      const versions = { opened: opened.training_plan_ids, edited: values.training_plan_ids, stored };
      fields.training_plan_ids = mergeEntries(versions, (ids) => ids.map(String));
    }
    return dispatch(editMember({ id, fields })).unwrap();
  }

  // Invalid values end the save here, with the messages set on the fields by validate. A failed
  // request throws at unwrap, before the message and onClose, so the dialog stays open with its
  // values.
  async function save() {
    if (form.validate().hasErrors) return;
    const saved = await (edited ? saveEdit(edited) : dispatch(createMember(form.getValues())).unwrap());
    notify.success(edited ? "Member updated successfully!" : "Member created successfully");
    onClose(saved);
  }

  // The wrapper around onClose drops any argument, so that a cancel can't be taken for a saved
  // row.
  return (
    <FormDialog
      title={title}
      size={720}
      isDirty={form.isDirty()}
      onKeyDown={saveOnAltEnter}
      onSubmit={save}
      onClose={() => onClose()}
    >
      <MemberFormFields form={form} isAssigned={isAssigned} />
    </FormDialog>
  );
}

/** The number of a new member. When none can be reserved it is empty, and the user types one. */
function useMemberNumber(isWanted: boolean): string | undefined {
  const dispatch = useAppDispatch();
  const [number, setNumber] = useState<string>();
  // Until the answer comes the number is undefined, and that is what holds the form back. A
  // failure sets a string as well, so the form opens instead of waiting for good. While editing,
  // isWanted is false and no number is used up.
  useEffect(() => {
    if (!isWanted) return;
    dispatch(reserveMemberNumber())
      .unwrap()
      .then(setNumber, () => setNumber(""));
  }, [dispatch, isWanted]);
  return number;
}

/** The form opens only when all that it saves or tests against has been read. */
export function MemberDialog({ memberId, autoFill, isAssigned, onClose }: MemberDialogProps) {
  const members = useMembers();
  // Without a memberId both reads are skipped, as a new member has neither a record nor plans.
  const memberQuery = useQuery(shownMember, memberId ?? skip);
  const plansQuery = useQuery(memberPlans, memberId ?? skip);
  const member = useRecordToEdit(memberQuery);
  const plans = useRecordToEdit(plansQuery);
  const member_id = useMemberNumber(memberId === undefined);
  const userId = useAppSelector(selectUserId);
  const isTrainer = useAppSelector(selectIsTrainer);
  const title = memberId === undefined ? "Create Member" : "Edit Member";

  function startingValues(): MemberForm | undefined {
    // Matters for a new member only. An edited one takes its trainer from the record, whoever is
    // signed in.
    const trainer_id = isAssigned || isTrainer ? Number(userId) : null;
    // A defined number means a new member, since none is asked for during an edit. The fields
    // after the spread win over those from autoFilled.
    if (member_id !== undefined)
      return memberFormOf({ ...autoFilled(autoFill), member_id, trainer_id, gender: "male" });
    // An empty list is truthy, so a member without plans still opens. Only plans that have not
    // been read hold the form back.
    const planIds = plans?.map(({ id }) => id);
    return member && planIds && memberFormOf(member, planIds);
  }

  const initialValues = startingValues();
  // The member list is needed as well, because the editor's rules test the values against it.
  if (initialValues && members.data) {
    return (
      <MemberEditor
        title={title}
        initialValues={initialValues}
        isAssigned={isAssigned}
        onClose={onClose}
        members={members.data}
        edited={member}
      />
    );
  }
  // While reads are still running without an error this is undefined, and the same dialog is shown
  // without a query.
  const failed = [memberQuery, plansQuery, members].find((query) => query.error);
  return <UnreadRecordDialog title={title} query={failed} onClose={() => onClose()} />;
}
