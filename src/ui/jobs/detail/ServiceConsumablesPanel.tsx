/*
 * Shows the parts and labour used on a job, with a form to add one and a table whose rows are
 * edited in place. The adding form and the table each keep a form state of their own, so an
 * addition and an edit can be under way together. Which buttons appear depends on jobRefusal for
 * the job, asked separately for adding and for changing. Saving goes through the store, and the
 * table draws what its query holds.
 */
import { Badge, Button, Group, Paper, SimpleGrid, Title } from "@mantine/core";
import { IconCheck, IconPencil, IconTrash, IconX } from "@tabler/icons-react";
import { type SyntheticEvent, useState } from "react";
import { jobRefusal } from "#shared/jobs.ts";
import type { LightJob, ServiceConsumable } from "#shared/records/index.ts";
import { IconButton } from "#ui/core/kit/buttons.tsx";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { Advice } from "#ui/core/kit/fields/advice.tsx";
import { without } from "#ui/core/kit/fields/edits.ts";
import { labelOf } from "#ui/core/kit/fields/options.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { actionsColumn, type Column } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { isAlreadySaved } from "#ui/core/server/apiRequest.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { addConsumable, deleteConsumable, editConsumable, serviceConsumables } from "./store.ts";
import { consumableTypes, useConsumableForm } from "./useConsumableForm.tsx";

function AddConsumableForm({ job, onClose }: { job: LightJob; onClose(): void }) {
  const dispatch = useAppDispatch();
  const form = useConsumableForm(job);

  async function add() {
    const fields = form.checked();
    // Fields that do not pass the check end the attempt here, with the form still open and nothing
    // sent.
    if (!fields) return;
    await dispatch(addConsumable({ jobId: job.id, fields }))
      .unwrap()
      .catch((error) => {
        // The first try has gone through.
        if (isAlreadySaved(error)) onClose();
        // The error is thrown on even after closing, so that form.run learns of it. It also keeps
        // a refused addition from reaching the onClose below, which would drop what was typed.
        throw error;
      });
    onClose();
  }

  function submit(event: SyntheticEvent) {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    void form.run(add);
  }

  return (
    <Paper withBorder component="form" aria-label={translate("Add New Consumable")} p="sm" onSubmit={submit}>
      <Title order={4} mb="xs">
        {translate("Add New Consumable")}
      </Title>
      <SimpleGrid style={{ gridTemplateColumns: "1fr 160px 180px auto", alignItems: "start" }} spacing="sm">
        {form.product({ label: translate("Product"), withAsterisk: true, autoFocus: true })}
        {form.type({ label: translate("Type"), withAsterisk: true })}
        {form.quantity({ label: translate("Qty"), withAsterisk: true })}
        <Group gap="sm" mt={22} wrap="nowrap">
          <Button type="submit" loading={form.busy}>
            {translate("Add")}
          </Button>
          <Button variant="default" onClick={onClose}>
            {translate("Cancel")}
          </Button>
        </Group>
      </SimpleGrid>
      <Advice>
        {translate(
          "Billed on top of the service's price. If that covers the part, take it out by a stock adjustment instead.",
        )}
      </Advice>
    </Paper>
  );
}

function ConsumablesTable({ job }: { job: LightJob }) {
  const dispatch = useAppDispatch();
  const query = useQuery(serviceConsumables, job.id);
  const form = useConsumableForm(job);
  const mayChange = !jobRefusal(job, "changePart");
  // The permission is part of the test, so a row goes back to plain text if the job stops allowing
  // changes during an edit.
  const isEdited = (row: ServiceConsumable) => mayChange && row.id === form.row?.id;

  async function save() {
    // The row is taken before the request is sent. By the time the answer comes another row may be
    // open, and form.end has to be told which edit was saved.
    const { row: opened } = form;
    const fields = form.checked();
    if (!opened || !fields) return;
    // A refusal is thrown by unwrap, so the line below is skipped and the edit stays open with its
    // values.
    await dispatch(editConsumable({ jobId: job.id, opened, fields })).unwrap();
    form.end(opened);
  }

  async function remove({ id }: ServiceConsumable) {
    const message = "Are you sure you want to delete this consumable?";
    // Anything but a yes leaves the consumable alone.
    if (!(await confirm({ title: "Delete", message, confirmLabel: "Yes", cancelLabel: "No", danger: true }))) return;
    // Because unwrap throws on failure, the success message appears only after the deletion has
    // gone through.
    await dispatch(deleteConsumable({ jobId: job.id, id })).unwrap();
    notify.success("Consumable deleted successfully");
  }

  // The row being edited swaps Edit and Delete for Save and Cancel. Saving goes through form.run,
  // as adding does.
  const buttons = (row: ServiceConsumable) =>
    isEdited(row) ? (
      <>
        <IconButton key="save" label="Save" icon={IconCheck} onClick={() => form.run(save)} />
        <IconButton key="cancel" label="Cancel" icon={IconX} onClick={form.cancel} />
      </>
    ) : (
      <>
        <IconButton key="edit" label="Edit" icon={IconPencil} onClick={() => form.edit(row)} />
        <IconButton key="delete" label="Delete" icon={IconTrash} color="red" onClick={() => remove(row)} />
      </>
    );

  // A record with an empty type is shown as a part, in gray; only labour gets the other color.
  const typeBadge = ({ type }: ServiceConsumable) => (
    <Badge color={type === "labour" ? "cyan" : "gray"}>{labelOf(consumableTypes, type || "part")}</Badge>
  );
  // The column header already names the field on screen, so inside a row the name is given to
  // screen readers only.
  const inRow = (name: string) => ({ size: "xs", "aria-label": name });

  // The cells close over the edit under way, and a job has few consumables: these columns are made with each drawing.
  const columns: Column<ServiceConsumable>[] = [
    {
      header: "Product",
      cell: (row) => (isEdited(row) ? form.product(inRow(translate("Product"))) : row.product?.name || "-"),
    },
    {
      header: "Type",
      width: 160,
      cell: (row) => (isEdited(row) ? form.type(inRow(translate("Type"))) : typeBadge(row)),
    },
    {
      header: "Qty",
      width: 180,
      align: "right",
      cell: (row) => (isEdited(row) ? form.quantity(inRow(translate("Qty"))) : row.quantity),
    },
    ...(mayChange ? [actionsColumn(buttons, "Actions")] : []),
  ];
  return (
    <DataTable
      label="Consumables"
      table={useTable(query.data, columns)}
      query={query}
      empty="No consumables added yet."
      pageSize={100}
      isHighlighted={isEdited}
      fill
    />
  );
}

export function ServiceConsumablesPanel({ job }: { job: LightJob }) {
  // Each opening of the form is another one, so that a late answer closes only its own.
  const [adding, setAdding] = useState<object>();
  // This guards both the button and the open form, so the form disappears too once the job no
  // longer takes parts.
  const mayAdd = !jobRefusal(job, "addPart");
  return (
    <>
      <Group justify="space-between" mih={30}>
        <Title order={3}>{translate("Consumables")}</Title>
        {mayAdd && (
          <Button size="xs" variant={adding ? "default" : "filled"} onClick={() => setAdding(adding ? undefined : {})}>
            {translate(adding ? "Cancel" : "+ Add Consumable")}
          </Button>
        )}
      </Group>
      {mayAdd && adding && <AddConsumableForm job={job} onClose={() => setAdding(without(adding))} />}
      <ConsumablesTable job={job} />
    </>
  );
}
