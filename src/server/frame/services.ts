import type { OneTimePasswords } from "../accounts/oneTimePasswords.ts";
import type { Hub } from "../realtime/hub.ts";
import type { Storage } from "./storage.ts";
import type { Tasks } from "./tasks.ts";

/** What lives as long as the server does. */
export interface Services {
  storage: Storage;
  hub: Hub;
  passwords: OneTimePasswords;
  tasks: Tasks;
}
