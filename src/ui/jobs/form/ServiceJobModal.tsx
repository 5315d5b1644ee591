/*
 * Creates a service job, or edits a given one, in a form dialog. `form.values` holds what the user
 * entered, and `values` is the same with the usual times added, which the date fields get as their
 * `usual`. On saving, a new job is sent whole from `values`, while an edit goes out as the changes
 * between the form's initial and present values. Only a successful save closes the dialog with
 * `true`.
 */
import { Divider, Input, SimpleGrid, Switch } from "@mantine/core";
import { isNotEmpty, type UseFormReturnType, useForm } from "@mantine/form";
import { useMemo } from "react";
import { errorMessage } from "#shared/errors.ts";
import { jobRefusal } from "#shared/jobs.ts";
import type { ServiceJob } from "#shared/records/index.ts";
import { today } from "#shared/time/dates.ts";
import { CustomAttributeFields, useAttributeDefinitions } from "#ui/attributes/index.ts";
import { productKind, useProducts } from "#ui/catalogue/index.ts";
import { useOpenedAt } from "#ui/core/kit/calendar/useChosenDay.ts";
import { FormDialog } from "#ui/core/kit/dialogs/FormDialog.tsx";
import { MomentFields } from "#ui/core/kit/fields/MomentFields.tsx";
import { Picker } from "#ui/core/kit/fields/Picker.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { PartyPicker } from "#ui/parties/index.ts";
import { staffKind, useStaffUsers } from "#ui/staff/index.ts";
import { addJob, editJob } from "../store.ts";
import { type JobValues, jobChanges, jobValues, toJobPayload, withUsualTimes } from "./jobForm.ts";

const serviceKind = { ...productKind, empty: "No services found. Only services are listed here." };

interface FieldsProps {
  form: UseFormReturnType<JobValues>;
  /**
   * Missing while a new job is being made; nothing is locked then.
   */
  job?: ServiceJob;
}

/** The party and the product, which stand on the invoice and stay as they are while there is one. */
function BilledFields({ form, job }: FieldsProps) {
  const products = useProducts();
  // Stays undefined until the products have been read, which differs from an empty list: after a
  // failed read the picker gets `[]` together with the error.
  const services = useMemo(() => products.data?.filter(({ type }) => type === "service"), [products.data]);
  // With a refusal, both fields are disabled and give the reason as their description.
  const refusal = job && jobRefusal(job, "changeBilled");
  const locked = { disabled: Boolean(refusal), description: refusal && translate(refusal) };
  // `value` is looked up among the services, so it is undefined while they are being read or if
  // the job's product is no longer among them. The placeholder then shows the product's name as
  // kept on the job.
  return (
    <>
      <PartyPicker
        {...locked}
        customersOnly
        label={translate("Select Party")}
        placeholder={translate("Search by Name")}
        withAsterisk
        data-autofocus
        value={form.values.party}
        error={form.errors.party}
        onChange={(party) => form.setFieldValue("party", party)}
      />
      <Picker
        {...locked}
        kind={serviceKind}
        label={translate("Select Product")}
        placeholder={job?.product?.name ?? translate("Search Product...")}
        withAsterisk
        options={services ?? (products.error ? [] : undefined)}
        value={services?.find(({ id }) => id === form.values.product_id)}
        error={form.errors.product_id ?? (products.error && translate(products.error))}
        onChange={(product) => form.setFieldValue("product_id", product?.id ?? null)}
      />
    </>
  );
}

function StaffField({ form, job }: FieldsProps) {
  const { data, error } = useStaffUsers();
  const chosen = form.values.assigned_to;
  // The assignee may have left since.
  const former = chosen ? { zentrova_id: chosen, name: job?.assigned_to_name ?? "" } : null;
  // While the staff list is being read, or if it lacks the assignee, `former` is shown under the
  // name kept on the job. Otherwise the field would look empty although `assigned_to` is set.
  return (
    <Picker
      kind={staffKind}
      label={translate("Select Staff")}
      placeholder={translate("Search Staff")}
      clearable
      options={data ?? (error ? [] : undefined)}
      error={error && translate(error)}
      value={data?.find((user) => user.zentrova_id === chosen) ?? former}
      onChange={(user) => form.setFieldValue("assigned_to", user?.zentrova_id ?? null)}
    />
  );
}

/** Edits the job, or creates one. */
export function ServiceJobModal({ job, onClose }: { job?: ServiceJob; onClose(saved?: boolean): void }) {
  const dispatch = useAppDispatch();
  // Decides only on the divider; the attribute fields themselves are rendered either way.
  const hasAttributes = useAttributeDefinitions("service_job").length > 0;
  // The initial values are taken on the first render, so another `job` passed later would not
  // refill the form. They are also what an edit is compared with on saving.
  const form = useForm<JobValues>({
    initialValues: jobValues(job),
    validate: {
      party: isNotEmpty(translate("Party is required")),
      product_id: isNotEmpty(translate("Product is required")),
    },
  });
  const openedAt = useOpenedAt();
  // Worked out on each render and kept out of the form's state, so a usual time alone does not
  // make the form dirty.
  const values = withUsualTimes(form.values, openedAt);

  async function save() {
    if (form.validate().hasErrors) return;
    try {
      // An edit compares `form.values` and not `values`, so that a usual time the user never
      // entered is not sent as a change. A new job does take the usual times along.
      await (job
        ? dispatch(editJob({ id: job.id, changes: jobChanges(form.getInitialValues(), form.values) }))
        : dispatch(addJob(toJobPayload(values)))
      ).unwrap();
    } catch (error) {
      // An edit's error goes on as it is, while a creation's gets a translated lead-in and keeps
      // the original as `cause`. Either way the throw skips the notice and the closing, so what
      // was entered stays.
      throw job
        ? error
        : new Error(`${translate("Error creating service job")}: ${translate(errorMessage(error))}`, { cause: error });
    }
    notify.success(job ? "Service Job Edited Successfully" : "Service Job Created Successfully");
    // Tells the caller that something was saved; closing without a save passes nothing.
    onClose(true);
  }

  // The limits at today hold for a new job only. A job ordered on the 3rd and due on the 5th can
  // thus be edited on the 10th without its own due date falling outside the range.
  return (
    <FormDialog
      title={job ? "Edit Service Job" : "Create New Service Job"}
      size={680}
      isDirty={!job && form.isDirty()}
      onSubmit={save}
      onClose={() => onClose()}
    >
      <SimpleGrid cols={2} verticalSpacing="sm">
        <MomentFields
          dayLabel="Ordered Date"
          timeLabel="Ordered Time"
          maxDate={job ? undefined : today()}
          value={form.values.ordered}
          usual={values.ordered}
          onChange={(moment) => form.setFieldValue("ordered", moment)}
        />
        <MomentFields
          dayLabel="Expected Delivery Date"
          timeLabel="Expected Delivery Time"
          minDate={job ? undefined : today()}
          clearable
          value={form.values.expected}
          usual={values.expected}
          onChange={(moment) => form.setFieldValue("expected", moment)}
        />
        <BilledFields form={form} job={job} />
        <StaffField form={form} job={job} />
        <Input.Wrapper label={translate("Warranty")}>
          <Switch
            mt={8}
            aria-label={translate("Warranty")}
            label={translate(form.values.in_warranty ? "Yes" : "No")}
            {...form.getInputProps("in_warranty", { type: "checkbox" })}
          />
        </Input.Wrapper>
      </SimpleGrid>
      {hasAttributes && <Divider label={translate("Custom Attributes")} labelPosition="left" />}
      <CustomAttributeFields
        resource="service_job"
        value={form.values.custom_attributes}
        onChange={(stored) => form.setFieldValue("custom_attributes", stored)}
      />
    </FormDialog>
  );
}
