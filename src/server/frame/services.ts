import type { Resources } from "./books/books.ts";
import type { Hub } from "./hub.ts";
import type { OneTimePasswords } from "./oneTimePasswords.ts";
import type { Storage } from "./storage.ts";
import type { Tasks } from "./tasks.ts";

/** What lives as long as the server does. */
export interface Services {
  storage: Storage;
  hub: Hub;
  passwords: OneTimePasswords;
  tasks: Tasks;
  /** Where the public reaches the server, ending with a slash, if that was set. */
  publicUrl?: string;
  /** What each kind of synchronised record brings with it. */
  resources: Resources;
}
