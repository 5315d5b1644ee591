/*
 * Keeps a job's notes, photos and consumables in the store, with the writes to them. `jobList`
 * makes each list as a query slice that is read by job id, and adds a `write` maker for its
 * actions. Such an action sends its request and then reads the list again, provided that the store
 * still holds the list of the same job. A failed write starts that read too, and then passes the
 * error on.
 */
import type { ServiceConsumable, ServiceNote, ServicePhoto } from "#shared/records/index.ts";
import { changedFields, storedIn } from "#ui/core/kit/fields/edits.ts";
import { isAlreadySaved } from "#ui/core/server/apiRequest.ts";
import { selectUserId } from "#ui/core/session/selectors.ts";
import { type ActionTools, asyncAction } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";

interface Texts {
  logAs?: string;
  /** What a failure tells the user, in place of the server's text. */
  failure?: string;
}

/** One of the lists that hang on a job, with a maker of the writes, which read it again: a refused one may go by an old list. */
function jobList<Row>(storeKey: string, name: string, { failure }: Texts = {}) {
  // The rows are expected under a key made from the list's name: for "notes" and job 7,
  // `/service-jobs/notes/7` is read and `services_notes` taken from the answer. A missing key
  // gives an empty list.
  const list = querySlice(
    storeKey,
    `${storeKey}/fetch`,
    async (jobId: number, { server }) =>
      (await server.get<Record<string, Row[] | undefined>>(`/service-jobs/${name}/${jobId}`))[`services_${name}`] ?? [],
    // Another desk that completes the job makes its invoice, of whatever was entered there too.
    { watches: ["voucher"], failure },
  );
  // Each write takes the `jobId`, even where its request needs only the row's id, because the read
  // afterwards goes by it.
  const write = <Arg>(
    verb: string,
    send: (arg: Arg & { jobId: number }, tools: ActionTools) => Promise<unknown>,
    texts: Texts = {},
  ) =>
    asyncAction(
      `${storeKey}/${verb}`,
      async (arg: Arg & { jobId: number }, tools) => {
        // `argKey` is compared as text, so job 7 is looked for as "7".
        async function readAgain() {
          // Another job may have been opened meanwhile, whose list must stay.
          if (list.select(tools.getState()).argKey === String(arg.jobId)) await tools.dispatch(list.fetch(arg.jobId));
        }
        // The read is not awaited here, so the failure is reported without delay. An error that
        // `isAlreadySaved` recognises keeps its own text; others get the fixed one, if there is
        // one, with the original as `cause`.
        await send(arg, tools).catch((cause) => {
          void readAgain();
          throw texts.failure && !isAlreadySaved(cause) ? new Error(texts.failure, { cause }) : cause;
        });
        // Awaited after a success, so a caller that waits for the write also waits for this read.
        await readAgain();
      },
      texts,
    );
  return { ...list, write };
}

export const serviceNotes = jobList<ServiceNote>("serviceNotes", "notes", { failure: "Error fetching notes" });

export const addNote = serviceNotes.write<{ note: string }>(
  "add",
  ({ jobId, note }, { server, getState }) =>
    server.create("/service-jobs/notes", {
      user_id: selectUserId(getState()),
      service_job_id: jobId,
      note,
      type: "status_update",
    }),
  { failure: "Error adding note" },
);

export const editNote = serviceNotes.write<{ id: number; note: string }>(
  "edit",
  ({ id, note }, { server, getState }) =>
    server.put(`/service-jobs/notes/${id}`, { user_id: selectUserId(getState()), note }),
  { failure: "Error editing note" },
);

export const deleteNote = serviceNotes.write<{ id: number }>(
  "delete",
  ({ id }, { server }) => server.delete(`/service-jobs/notes/${id}`),
  { logAs: "Error deleting note", failure: "Failed to delete note" },
);

export const servicePhotos = jobList<ServicePhoto>("servicePhotos", "photos");

export const addPhoto = servicePhotos.write<{ file: File }>(
  "add",
  ({ jobId, file }, { server, getState }) => {
    // A form carries the file along with its fields. Its other values are text, hence `String`.
    const form = new FormData();
    form.set("photo", file);
    form.set("service_job_id", String(jobId));
    form.set("uploaded_by", String(selectUserId(getState())));
    return server.create("/service-jobs/photos", form);
  },
  { logAs: "Unable to upload service photo" },
);

export const deletePhoto = servicePhotos.write<{ id: number }>(
  "delete",
  ({ id }, { server }) => server.delete(`/service-jobs/photos/${id}`),
  { logAs: "Unable to delete service photo" },
);

export const serviceConsumables = jobList<ServiceConsumable>("serviceConsumables", "consumables");

type ConsumableFields = Pick<ServiceConsumable, "product_id" | "quantity" | "type">;

export const addConsumable = serviceConsumables.write<{ fields: ConsumableFields }>(
  "add",
  ({ jobId, fields }, { server }) =>
    server.create("/service-jobs/consumables", { service_job_id: jobId, job_id: jobId, ...fields }),
);

/**
 * Narrows a whole row to the fields that are sent, so that its other columns do not go into the
 * request.
 */
const fieldsOf = ({ product_id, quantity, type }: ConsumableFields) => ({ product_id, quantity, type });

/** `opened` is the row as it was when its edit began. */
export const editConsumable = serviceConsumables.write<{ opened: ServiceConsumable; fields: ConsumableFields }>(
  "edit",
  async ({ jobId, opened, fields }, { server, dispatch }) => {
    // The request sends all three fields, so the untouched ones come from the row as stored now.
    // Say the row was opened with quantity 2, another desk has since stored 5, and the user
    // changes only the type: the new type goes out with quantity 5, not 2. If this fetch fails,
    // nothing is sent.
    const stored = storedIn(await dispatch(serviceConsumables.fetch(jobId)).unwrap(), opened.id);
    const changes = changedFields(fieldsOf(opened), fields);
    await server.put(`/service-jobs/consumables/${opened.id}`, { ...fieldsOf(stored), ...changes });
  },
);

export const deleteConsumable = serviceConsumables.write<{ id: number }>(
  "delete",
  ({ id }, { server }) => server.delete(`/service-jobs/consumables/${id}`),
  { logAs: "Unable to delete consumable" },
);
