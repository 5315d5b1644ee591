import { join } from "node:path";
import { areas } from "#server/areas.ts";
import type { User } from "#server/frame/access.ts";
import { Books } from "#server/frame/books/books.ts";
import { Storage } from "#server/frame/storage.ts";
import { resources } from "#server/sync/resources/index.ts";
import { SERVER_TERMINAL } from "#shared/sync/terminals.ts";

/** The one business of a data folder's server, to be written past its routes in its owner's name. */
export function openServerBooks(dataDir: string) {
  const storage = new Storage(join(dataDir, "server"), areas);
  const db = storage.business(storage.accounts.one<{ id: number }>("SELECT id FROM tenants").id);
  const user = storage.accounts.one<User>("SELECT * FROM users");
  const openBooks = () => new Books({ db, user, terminalId: SERVER_TERMINAL, resources });
  return { db, user, openBooks, close: () => storage.close() };
}
