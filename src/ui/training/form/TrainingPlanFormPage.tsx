/*
 * Creates a training plan, or edits a stored one, with the same form. The content is either an
 * uploaded file or a list of days, and the switch between them decides which field is drawn,
 * checked and sent. Saving checks the values, turns them into the fields of the server, stores
 * them and returns the path of the saved plan. When editing, only what differs from the opened
 * plan is passed on as changes.
 */
import { Group, Input, Paper, SegmentedControl, Select, Stack, TextInput } from "@mantine/core";
import { useForm } from "@mantine/form";
import { useParams } from "react-router";
import { errorMessage } from "#shared/errors.ts";
import type { TrainingPlanGraph } from "#shared/records/index.ts";
import { changedFields } from "#ui/core/kit/fields/edits.ts";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { FormActions, RecordToEdit, useFormPage } from "#ui/core/kit/page/formPages.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { planFault } from "../plans.ts";
import { addPlan, editPlan, PLANS_PATH, planPath, planToEdit } from "../store.ts";
import { DaysField } from "./DaysField.tsx";
import { PlanFileField } from "./PlanFileField.tsx";
import { planFieldsOf, planFormOf } from "./planForm.ts";

const planTypes = [
  { value: "diet", label: "Diet" },
  { value: "workout", label: "Workout" },
] as const;

const contentTypes = [
  { value: "file", label: "File" },
  { value: "dynamic", label: "Dynamic" },
] as const;

function TrainingPlanForm({ plan }: { plan?: TrainingPlanGraph }) {
  const dispatch = useAppDispatch();
  // The initial values are taken when the form first mounts, so a plan that arrives later would
  // not fill it.
  const form = useForm({ initialValues: planFormOf(plan) });
  const page = useFormPage({ isDirty: form.isDirty(), exit: plan ? planPath(plan) : PLANS_PATH, onSave: save });
  const { title, content, file, days } = form.values;
  const isDynamic = content === "dynamic";

  /** A file just chosen is dropped. The one that the plan has stays until it is saved. */
  function chooseContent(chosen: string) {
    // Only a newly chosen file has `content`. Choosing a file, then Dynamic, then File again
    // leaves the field empty, while the file of a stored plan, which has just a name, is still
    // there.
    form.setValues({ content: chosen, file: file?.content ? null : file });
  }

  async function save() {
    // `hasFile` is also true for the file that the plan already has, so an edit need not upload it
    // again.
    const fault = planFault({ title, isDynamic, hasFile: file !== null, days });
    if (fault) throw new Error(fault);
    const fields = planFieldsOf(form.values, plan);
    // The opened values take the same way as the current ones, so both sides have the same shape
    // and trimmed titles. Adding a blank after the title is then no change.
    const opened = planFieldsOf(form.getInitialValues(), plan);
    const changes = changedFields(opened, fields, ["is_dynamic", "plan_days", "pdf_path", "file_content"]);
    // `unwrap` makes a failed save throw, so neither the success message nor the new path is
    // reached.
    const saved = await (plan ? dispatch(editPlan({ opened: plan, changes })) : dispatch(addPlan(fields)))
      .unwrap()
      .catch((error) => {
        // A failed edit gets a translated lead before its cause. A failed creation is passed on as
        // it is.
        throw plan ? new Error(`${translate("Failed to update:")} ${translate(errorMessage(error))}`) : error;
      });
    notify.success(plan ? "Training Plans updated successfully" : "Training Plans created successfully");
    return planPath(saved);
  }

  return (
    <Page title={plan ? "Edit Training Plan" : "Create Training Plan"} actions={<FormActions page={page} />}>
      <Paper component="form" withBorder p="md" {...page.form}>
        <Stack gap="sm">
          <Group align="flex-start">
            <TextInput flex={1} label={translate("Title")} withAsterisk autoFocus {...form.getInputProps("title")} />
            <Select label={translate("Plan Type")} data={translateOptions(planTypes)} {...form.getInputProps("type")} />
            <Input.Wrapper label={translate("Content Type")}>
              <SegmentedControl
                display="flex"
                size="xs"
                aria-label={translate("Content Type")}
                data={translateOptions(contentTypes)}
                value={content}
                onChange={chooseContent}
              />
            </Input.Wrapper>
          </Group>
          {isDynamic ? (
            <DaysField days={days} onChange={(changed) => form.setFieldValue("days", changed)} />
          ) : (
            <PlanFileField file={file} onChange={(chosen) => form.setFieldValue("file", chosen)} />
          )}
        </Stack>
      </Paper>
    </Page>
  );
}

/**
 * The form is built only from the plan handed to the function below, so its initial values are
 * those of a loaded record.
 */
function EditTrainingPlan({ id }: { id: number }) {
  return (
    <RecordToEdit title="Edit Training Plan" query={useQuery(planToEdit, id)}>
      {(plan) => <TrainingPlanForm plan={plan} />}
    </RecordToEdit>
  );
}

export default function TrainingPlanFormPage() {
  const { id } = useParams();
  // The create route has no id. The key makes another id mount a fresh form, which would otherwise
  // keep the values of the plan before.
  return id ? <EditTrainingPlan key={id} id={Number(id)} /> : <TrainingPlanForm />;
}
