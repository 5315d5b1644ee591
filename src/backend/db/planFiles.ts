// A training plan's file is copied beside the database when the plan is saved, and is uploaded only from there.
import { randomUUID } from "node:crypto";
import { mkdir, readdir, rm, writeFile } from "node:fs/promises";
import { join, win32 } from "node:path";
import type { Knex } from "knex";
import { judgeFile } from "#shared/files/formats.ts";

const folderOf = (db: Knex) => `${db.client.config.connection.filename}.plans`;

/** Where the copy lies that a plan's `pdf_path` names. Only the name counts, since the data folder may have moved. */
export function planFilePath(db: Knex, pdfPath: string): string {
  return join(folderOf(db), win32.basename(pdfPath));
}

/** Answers the path of the copy. */
export async function keepPlanFile(db: Knex, planId: number, content: Buffer): Promise<string> {
  const verdict = judgeFile(content, "trainingPlan");
  if ("fault" in verdict) throw new Error(verdict.fault);
  await mkdir(folderOf(db), { recursive: true, mode: 0o700 });
  const path = join(folderOf(db), `${planId}-${randomUUID()}.${verdict.format}`);
  await writeFile(path, content, { flush: true });
  return path;
}

/** Removes the copies that a plan no longer names. One that cannot be removed only takes up room. */
export async function dropPlanFiles(db: Knex, planId: number, keptPath?: string | null): Promise<void> {
  const names = await readdir(folderOf(db)).catch(() => []);
  const stale = names.filter((name) => name.startsWith(`${planId}-`) && !keptPath?.endsWith(name));
  await Promise.allSettled(stale.map((name) => rm(join(folderOf(db), name))));
}
