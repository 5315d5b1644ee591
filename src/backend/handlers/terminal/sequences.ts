/*
 * Hands out document numbers and lets the counters behind them be read and set. Counters from the
 * page are validated as a whole before the database is opened, then written to the two sequence
 * tables within one write.
 */
import Joi from "joi";
import type { Knex } from "knex";
import type { DocumentSequenceRow, DocumentType, ResourceSequenceRow } from "#shared/records/index.ts";
import { guardedOperation, openContext, operation } from "../frame/operation.ts";

type Counter = Pick<ResourceSequenceRow, "resource_name" | "sequence">;
type Counters = Record<"resourceSequence" | "documentSequence", Counter[]>;

/**
 * `sequence` must be a whole number from 0 up, so NaN, -1 and 1.5 are refused. Further fields are
 * allowed, so whole rows can be passed back; they are not written.
 */
const counterList = Joi.array()
  .items(
    Joi.object({
      resource_name: Joi.string().required(),
      sequence: Joi.number().integer().min(0).required(),
    }).unknown(),
  )
  .required();
const countersSchema = Joi.object<Counters>({ resourceSequence: counterList, documentSequence: counterList })
  .unknown()
  .required();

async function setCounters(db: Knex, table: string, counters: Counter[]): Promise<void> {
  // Updates existing rows only. A name without a row changes nothing and raises no error.
  for (const { resource_name, sequence } of counters) await db(table).where({ resource_name }).update({ sequence });
}

export const getDocNumber = operation({
  success: "",
  failure: "Unable to get DocNumber",
  logAs: "error while getting docNumber",
  run: ({ resource }: { resource: DocumentType }, { backend, db }) => backend.ids.getNextDocNumber(db, resource),
});

export const getResources = guardedOperation({
  async run(_, backend) {
    const { db } = await openContext(backend);
    const resourceSequences: ResourceSequenceRow[] = await db("resource_sequence");
    const documentSequences: DocumentSequenceRow[] = await db("document_sequence");
    return { resourceSequences, documentSequences };
  },
  logAs: "error getresources",
  failed: () => undefined,
});

export const updateResources = guardedOperation({
  async run(counters: Counters, backend) {
    // `abortEarly: false` collects the faults of both lists into one error. Below, `value` is used
    // rather than `counters`, since Joi may have converted it: "12" becomes 12.
    const { value, error } = countersSchema.validate(counters, { abortEarly: false });
    if (error) throw error;
    const { write } = await openContext(backend);
    // Both tables are set through the same `tx`. Two separate writes could leave the first done
    // and the second not.
    await write(async (tx) => {
      await setCounters(tx.db, "resource_sequence", value.resourceSequence);
      await setCounters(tx.db, "document_sequence", value.documentSequence);
    });
    return { success: true as const, message: "Resources updated successfully" };
  },
  logAs: "Error updating resources:",
  failed: (error) => ({ success: false as const, error }),
});
