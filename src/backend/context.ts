import type { BackendCore } from "./core.ts";
import type { ImportService } from "./imports/service.ts";
import type { BusinessNotifications } from "./notifications/businessNotifications.ts";
import type { ProcessManager } from "./sync/processManager.ts";
import type { UpdateManager } from "./updates/updateManager.ts";

/**
 * One running back end. All state hangs on this record and none on modules,
 * so a test can run several terminals in one process.
 */
export interface Backend extends BackendCore {
  imports: ImportService;
  sync: ProcessManager;
  notifications: BusinessNotifications;
  updates: UpdateManager;
}
