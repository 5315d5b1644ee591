/*
 * Draws the fields of the member form: name, numbers and photo, then measures, personal data,
 * training and custom attributes. All of them write to the one form object that the caller owns,
 * either through its input props or, where a control needs its own wiring, through setFieldValue.
 * The user's role and isAssigned decide which fields appear. Only the plan search keeps a state of
 * its own, for text that has not become a choice yet.
 */
import { Button, MultiSelect, Select, SimpleGrid, Stack, Text, TextInput } from "@mantine/core";
import type { UseFormReturnType } from "@mantine/form";
import { useState } from "react";
import { flushSync } from "react-dom";
import { today } from "#shared/time/dates.ts";
import { CustomAttributeFields, useAttributeDefinitions } from "#ui/attributes/index.ts";
import { DateField } from "#ui/core/kit/fields/DateField.tsx";
import { FigureInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { phoneInput } from "#ui/core/kit/fields/inputFilters.ts";
import { findMatches, toSearchable } from "#ui/core/kit/fields/matching.ts";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { Picker } from "#ui/core/kit/fields/Picker.tsx";
import { refusing, shownError } from "#ui/core/kit/fields/refusal.ts";
import { markedEntry } from "#ui/core/kit/page/useFormKeys.ts";
import { selectIsOwner, selectIsTrainer } from "#ui/core/session/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { staffKind, useTrainersWith } from "#ui/staff/index.ts";
import { useTrainingPlans } from "#ui/training/index.ts";
import { MemberPhotoField } from "./MemberPhotoField.tsx";
import { genders, type MemberForm, measurementUnits } from "./memberForm.ts";

interface FieldsProps {
  form: UseFormReturnType<MemberForm>;
  /** The member is the signed-in trainer's own, so there is no trainer to choose. */
  isAssigned?: boolean;
}

/**
 * An owner gets the date of birth, age and gender. A trainer who is no owner gets the date alone,
 * and other users get nothing. The early return may come only after both selectors, as hooks must
 * run on each render.
 */
function PersonalFields({ form }: FieldsProps) {
  const isOwner = useAppSelector(selectIsOwner);
  const isTrainer = useAppSelector(selectIsTrainer);
  if (!isOwner && !isTrainer) return null;
  // Goes into the date field for trainers only. The negative tabIndex takes it out of the Tab
  // order, so Tab leads from the date straight on to the next field.
  const todayButton = (
    <Button tabIndex={-1} variant="subtle" size="compact-xs" onClick={() => form.setFieldValue("dob", today())}>
      {translate("Today")}
    </Button>
  );
  return (
    <SimpleGrid cols={3}>
      <DateField
        label={translate("DOB")}
        placeholder={translate("Select Date")}
        valueFormat="DD/MM/YYYY"
        maxDate={today()}
        clearable
        {...(isTrainer && { rightSection: todayButton, rightSectionWidth: 60 })}
        {...form.getInputProps("dob")}
      />
      {isOwner && (
        <>
          <FigureInput
            decimals={0}
            label={translate("Age")}
            placeholder={translate("Enter age")}
            {...form.getInputProps("age")}
          />
          <Select label={translate("Gender")} data={translateOptions(genders)} {...form.getInputProps("gender")} />
        </>
      )}
    </SimpleGrid>
  );
}

/** Enter and Tab take the best match of what was typed. A text that was not taken stays and is refused. */
function PlansField({ form }: FieldsProps) {
  const plans = useTrainingPlans();
  const { training_plan_ids } = form.values;
  // The text is what stands in the search box. The isLeft flag turns true on blur and false with
  // the next input, and goes to shownError together with the fault.
  const [typed, setTyped] = useState({ text: "", isLeft: false });
  // Any text left over is a fault, even one that equals a plan's title, because typing alone
  // chooses nothing. Spaces alone don't count.
  const fault = typed.text.trim() ? translate("Please choose from the list") : null;
  // A plan may lack a title, and the label must still be a string.
  const entries = (plans.data ?? []).map(({ id, title }) => ({
    value: id,
    label: title ?? "",
    ...toSearchable(title),
  }));
  // The limit is the full number of entries, so no match is cut off. The matching is done here,
  // and the filter prop below returns its options unchanged; otherwise MultiSelect would filter
  // them again by its own rule.
  const matches = findMatches(entries, typed.text, entries.length).map(({ entry }) => entry);
  // Undefined when nothing matches, which also keeps the first option from being marked.
  const [best] = matches;
  // The search text is controlled and no onSearchChange is passed, so MultiSelect can't empty the
  // box by itself: the text changes by typing or by taking an option. With a fault, Tab clicks the
  // marked option before the focus moves on; without one it just leaves the field. On taking an
  // option, flushSync renders at once, so the fault is gone before a following key is handled.
  return (
    <MultiSelect
      label={translate("Select Training Plans")}
      placeholder={training_plan_ids.length > 0 ? undefined : translate("Select training plans")}
      searchable
      data={matches}
      filter={({ options }) => options}
      {...form.getInputProps("training_plan_ids")}
      {...refusing(fault)}
      error={shownError(plans.error && translate(plans.error), fault, typed.isLeft)}
      searchValue={typed.text}
      // A plan that is chosen already would be taken off.
      selectFirstOptionOnChange={Boolean(fault && best && !training_plan_ids.includes(best.value))}
      onInput={({ currentTarget }) => setTyped({ text: currentTarget.value, isLeft: false })}
      // Alt+Enter saves right behind it.
      onOptionSubmit={() => flushSync(() => setTyped({ text: "", isLeft: false }))}
      onKeyDown={({ key }) => fault && key === "Tab" && markedEntry()?.click()}
      onBlur={() => setTyped(({ text }) => ({ text, isLeft: true }))}
    />
  );
}

function TrainingFields({ form, isAssigned }: FieldsProps) {
  const isTrainer = useAppSelector(selectIsTrainer);
  const { trainer_id } = form.values;
  // The trainer the form opened with is passed, not the current choice, so the argument stays the
  // same while the user picks another.
  const trainers = useTrainersWith(form.getInitialValues().trainer_id);
  // The form stores just the zentrova_id, while the picker works with whole staff records. This
  // finds the record for the id, and onChange goes the other way, with null for a cleared picker.
  const trainer = trainers.find(({ zentrova_id }) => zentrova_id === trainer_id);
  // There are three cases. Without isAssigned the trainer can be chosen, also by a trainer who
  // edits a member. With it, a trainer sees the name as read-only text, and any other user sees no
  // trainer field at all, just the plans.
  return (
    <SimpleGrid cols={2}>
      {!isAssigned && (
        <Picker
          kind={staffKind}
          label={translate("Trainer")}
          placeholder={translate("Search and select trainer")}
          clearable
          options={trainers}
          value={trainer}
          onChange={(chosen) => form.setFieldValue("trainer_id", chosen?.zentrova_id ?? null)}
        />
      )}
      {isAssigned && isTrainer && (
        <TextInput
          readOnly
          label={translate("Trainer")}
          placeholder={translate("No trainer selected")}
          value={trainer?.name ?? ""}
        />
      )}
      <PlansField form={form} />
    </SimpleGrid>
  );
}

export function MemberFormFields({ form, isAssigned }: FieldsProps) {
  // Decides on the heading alone, so that it does not stand over an empty section. The attribute
  // fields are rendered either way.
  const hasAttributes = useAttributeDefinitions("subscription_member").length > 0;
  // Taken from the initial values so that the focus target is settled when the form opens and does
  // not move with the typing. If a search for Ann filled in the name, the mobile number gets the
  // focus; with both empty, the name does.
  const { member_name, mobile } = form.getInitialValues();
  // A name that was typed into a search is here already.
  const awaitsMobile = member_name !== "" && !mobile;
  // In the autofocus attributes, false is turned into undefined because React would write a data
  // attribute as the text "false", and a selector for the attribute would still match. The warning
  // under the member number shows while it differs from the initial one, so typing the old number
  // back removes it. Photo and attributes are wired by hand, each replacing its whole value on a
  // change.
  return (
    <>
      <SimpleGrid cols={2}>
        <Stack gap="sm">
          <TextInput
            data-autofocus={!awaitsMobile || undefined}
            withAsterisk
            label={translate("Member Name")}
            placeholder={translate("Enter the Name")}
            {...form.getInputProps("member_name")}
          />
          <TextInput
            withAsterisk
            label={translate("Mobile Number")}
            placeholder={translate("Enter the Phone Number")}
            data-autofocus={awaitsMobile || undefined}
            {...phoneInput(form.getInputProps("mobile"))}
          />
          <TextInput
            label={translate("MEMBER NO")}
            placeholder={translate("Enter No")}
            description={form.isDirty("member_id") && translate(" Warning !, This will affect document uniqueness.")}
            descriptionProps={{ c: "orange.8" }}
            inputWrapperOrder={["label", "input", "description", "error"]}
            {...form.getInputProps("member_id")}
          />
        </Stack>
        <MemberPhotoField value={form.values.photo} onChange={(photo) => form.setFieldValue("photo", photo)} />
      </SimpleGrid>
      <SimpleGrid cols={2}>
        <FigureInput
          rightSectionWidth={36}
          label={translate("Weight")}
          placeholder={translate("Enter weight")}
          rightSection={measurementUnits.weight}
          {...form.getInputProps("weight")}
        />
        <FigureInput
          rightSectionWidth={36}
          label={translate("Height")}
          placeholder={translate("Enter height")}
          rightSection={measurementUnits.height}
          {...form.getInputProps("height")}
        />
      </SimpleGrid>
      <PersonalFields form={form} />
      <TrainingFields form={form} isAssigned={isAssigned} />
      {hasAttributes && <Text fw={600}>{translate("Attributes")}</Text>}
      <CustomAttributeFields
        resource="subscription_member"
        value={form.values.custom_attributes}
        onChange={(text) => form.setFieldValue("custom_attributes", text)}
      />
    </>
  );
}
