import Sqlite from "better-sqlite3";
import type { Backend } from "#backend/context.ts";
import { closeBackend, createBackend } from "#backend/createBackend.ts";
import { openContext } from "#backend/handlers/frame/operation.ts";
import { type Operations, operations } from "#backend/handlers/index.ts";
import { keyFileSecrets } from "#shell/hostFiles.ts";
import { createFakeShell, createRecordingLogger } from "#testing/fakes.ts";
import { flavorOf, type Size } from "../business/generate.ts";
import { withInstallation, withServer } from "../business/installation.ts";

export type Member = keyof Operations["api"];
export type ArgumentOf<Name extends Member> = Parameters<Operations["api"][Name]>[0];

export interface Bench {
  backend: Backend;
  /** A second connection to the terminal's database, for hand-written SQL. */
  sqlite: Sqlite.Database;
  /** Runs an operation up to the JSON that the bridge would send. A refusal ends the run. */
  call<Name extends Member>(name: Name, argument: ArgumentOf<Name>): Promise<string>;
}

/** An installed terminal's back end in this process, with its server in another. */
export function withBackend<Result>(size: Size, work: (bench: Bench) => Promise<Result>): Promise<Result> {
  return withInstallation(size, (folder) =>
    withServer(folder, async ({ url }) => {
      const backend = createBackend({
        shell: { ...createFakeShell(folder), secrets: keyFileSecrets(folder) },
        logger: { ...createRecordingLogger(), error: console.error },
        config: { flavor: flavorOf(size), track: "stable", apiUrl: url },
      });
      const { db } = await openContext(backend);
      const sqlite = new Sqlite(db.client.config.connection.filename, { readonly: true });
      const call: Bench["call"] = async (name, argument) => {
        const answer = JSON.stringify(await operations.api[name](argument as never, backend));
        if (answer.startsWith('{"success":false')) throw new Error(`${name} answered ${answer}`);
        return answer;
      };
      try {
        return await work({ backend, sqlite, call });
      } finally {
        sqlite.close();
        await closeBackend(backend);
      }
    }),
  );
}
