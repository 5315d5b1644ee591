import type { Knex } from "knex";
import type { ImportKind } from "#shared/imports/kinds.ts";
import type { BackendCore } from "../core.ts";
import { runningJobs } from "./guard.ts";
import { createMissedResults } from "./missedResults.ts";
import { createImportNavigation } from "./navigation.ts";
import { createAnnouncer } from "./notices.ts";
import { type Job, jobs } from "./queue.ts";
import { createSpacedRefresh } from "./refresh.ts";

export type ImportService = ReturnType<typeof createImportService>;

/** Follows the imports that the server works on. Synchronisation pulls a batch's records, and then has it announced. */
export function createImportService(backend: BackendCore) {
  const refresh = createSpacedRefresh(backend);
  const navigation = createImportNavigation(backend.shell);

  /** A kind's newest running job, else its newest. */
  async function currentJob(db: Knex, type: ImportKind): Promise<Job | undefined> {
    const running = (await runningJobs(db)).find((job) => job.type === type);
    return running ? refresh(db, running) : jobs(db).where({ type }).orderBy("id", "desc").first();
  }

  return {
    navigation,
    currentJob,
    replay: { isDone: false },
    ...createAnnouncer(backend, navigation),
    ...createMissedResults(backend, refresh),
  };
}
