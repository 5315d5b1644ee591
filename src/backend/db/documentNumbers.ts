import type { Knex } from "knex";
import { extractDocSequenceFromDocNumber, formatDocNumber } from "#shared/documents/numbers.ts";
import type { AppConfigRow, DocumentSequenceRow, DocumentType } from "#shared/records/index.ts";
import { atomically } from "./resourceIds.ts";

const counterOf = (db: Knex, type: DocumentType) =>
  db<DocumentSequenceRow>("document_sequence").where("resource_name", type);

async function terminalCodeOf(db: Knex): Promise<string> {
  const config = await db<AppConfigRow>("app_config").where("id", 1).first("terminal_code");
  if (!config) throw new Error("App_config not found");
  if (!config.terminal_code) throw new Error("This terminal has no terminal code");
  return config.terminal_code;
}

/** The number that was handed out last, as it would read today. Nothing is reserved. */
export async function lastDocNumber(db: Knex, type: DocumentType): Promise<string> {
  const counter = await counterOf(db, type).first();
  if (!counter) throw new Error(`Unknown document type: ${type}`);
  return formatDocNumber(counter.prefix, await terminalCodeOf(db), counter.sequence);
}

/** Reserves a number for good: a form that is then abandoned leaves a gap. */
export function getNextDocNumber(db: Knex, type: DocumentType): Promise<string> {
  const table = type === "payment_in" || type === "payment_out" ? "payment" : "voucher";
  return atomically(db, async (trx) => {
    for (;;) {
      await counterOf(trx, type).increment("sequence", 1);
      const number = await lastDocNumber(trx, type);
      // A terminal that was set up afresh cannot tell how far a sequence that started again had come today.
      if (!(await trx(table).where(`${table}_number`, number).first("id"))) return number;
    }
  });
}

/** Raises each counter to the largest number of its type that this terminal has issued among `documents`. */
export function alignDocSequences(db: Knex, documents: { type: DocumentType; number: string }[]): Promise<void> {
  return atomically(db, async (trx) => {
    const terminalCode = await terminalCodeOf(trx);
    const largest = new Map<DocumentType, number>();
    for (const { type, number } of documents) {
      const sequence = extractDocSequenceFromDocNumber(number, terminalCode);
      if (sequence > (largest.get(type) ?? 0)) largest.set(type, sequence);
    }
    for (const [type, sequence] of largest) {
      await counterOf(trx, type).where("sequence", "<", sequence).update({ sequence });
    }
  });
}
