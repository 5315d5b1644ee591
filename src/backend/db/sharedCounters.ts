import { existsSync, readdirSync } from "node:fs";
import { basename, dirname, join } from "node:path";
import Database from "better-sqlite3";
import type { Knex } from "knex";
import type { DocumentSequenceRow } from "#shared/records/index.ts";
import type { Logger } from "../logging/logger.ts";
import { damagedFilesOf } from "./damagedFiles.ts";

function readCounters(dbPath: string): DocumentSequenceRow[] {
  const db = new Database(dbPath, { fileMustExist: true });
  try {
    return db.prepare<[], DocumentSequenceRow>("select * from document_sequence").all();
  } finally {
    db.close();
  }
}

/**
 * Users who take turns at this machine have a database each, under one terminal code. Whoever comes next counts on from
 * the others' document numbers, of which the server may not have heard yet. So does a database that takes the place of a
 * damaged one, where that can still be read.
 */
export async function takeOverCounters(db: Knex, dbPath: string, logger: Logger): Promise<void> {
  const dataFolder = dirname(dirname(dbPath));
  const others = readdirSync(dataFolder)
    .map((userFolder) => join(dataFolder, userFolder, basename(dbPath)))
    .filter((path) => path !== dbPath && existsSync(path));
  for (const path of [...others, ...damagedFilesOf(dbPath)]) {
    try {
      for (const { resource_name, sequence } of readCounters(path)) {
        await db("document_sequence").where({ resource_name }).where("sequence", "<", sequence).update({ sequence });
      }
    } catch (error) {
      logger.error(`Unable to take over the document counters of ${path}`, error);
    }
  }
}
