import type { Knex } from "knex";
import { formatDate } from "#shared/dates.ts";
import type { AppConfigRow, DocumentSequenceRow, DocumentType } from "#shared/records/index.ts";
import { atomically } from "./resourceIds.ts";

/** What follows the terminal code: the day of issue (or, in older numbers, `0000`), then the sequence. */
const DAY_AND_SEQUENCE = /^(?:\d\d(?:0[1-9]|1[0-2])(?:0[1-9]|[12]\d|3[01])(?=.)|0000)(\d*)/;

const counterOf = (db: Knex, type: DocumentType) =>
  db<DocumentSequenceRow>("document_sequence").where("resource_name", type);

async function terminalCodeOf(db: Knex): Promise<string> {
  const config = await db<AppConfigRow>("app_config").where("id", 1).first("terminal_code");
  if (!config) throw new Error("App_config not found");
  if (!config.terminal_code) throw new Error("This terminal has no terminal code");
  return config.terminal_code;
}

export function formatDocNumber(prefix: string, terminalCode: string, sequence: number): string {
  return `${prefix}/${terminalCode}${formatDate(new Date(), "YYMMDD")}${sequence}`;
}

/** The number that was handed out last, as it would read today. Nothing is reserved. */
export async function lastDocNumber(db: Knex, type: DocumentType): Promise<string> {
  const counter = await counterOf(db, type).first();
  if (!counter) throw new Error(`Unknown document type: ${type}`);
  return formatDocNumber(counter.prefix, await terminalCodeOf(db), counter.sequence);
}

/** Reserves a number for good: a form that is then abandoned leaves a gap. */
export function getNextDocNumber(db: Knex, type: DocumentType): Promise<string> {
  return atomically(db, async (trx) => {
    await counterOf(trx, type).increment("sequence", 1);
    return lastDocNumber(trx, type);
  });
}

/** 0 for a number that this terminal did not issue. */
function extractDocSequenceFromDocNumber(docNumber: string, terminalCode: string): number {
  const afterPrefix = docNumber.slice(docNumber.indexOf("/") + 1);
  if (!afterPrefix.startsWith(terminalCode)) return 0;
  const sequence = Number(DAY_AND_SEQUENCE.exec(afterPrefix.slice(terminalCode.length))?.[1]);
  return Number.isSafeInteger(sequence) ? sequence : 0;
}

/** Raises a counter to the largest number of this terminal among `numbers`. */
export function alignDocSequence(db: Knex, type: DocumentType, numbers: string[]): Promise<void> {
  return atomically(db, async (trx) => {
    const terminalCode = await terminalCodeOf(trx);
    const sequence = numbers.reduce(
      (largest, number) => Math.max(largest, extractDocSequenceFromDocNumber(number, terminalCode)),
      0,
    );
    await counterOf(trx, type).where("sequence", "<", sequence).update({ sequence });
  });
}
