import type { BridgeTable, internalMembers } from "#shared/bridge/table.ts";
import type { Operation } from "../helpers/operation.ts";
import * as labels from "../printing/labels/operations.ts";
import * as receipts from "../printing/receipts/operations.ts";
import * as appConfig from "./appConfig/operations.ts";
import * as category from "./category/operations.ts";
import * as dashboard from "./dashboard/operations.ts";
import * as device from "./device/operations.ts";
import * as log from "./log/operations.ts";
import * as metrics from "./metrics/operations.ts";
import { notificationHistory } from "./notificationHistory.ts";
import * as party from "./party/operations.ts";
import * as payment from "./payment/operations.ts";
import { savePosOrder } from "./pos/savePosOrder.ts";
import * as products from "./products/operations.ts";
import * as reports from "./reports/operations.ts";
import * as sampleData from "./sampleData/operations.ts";
import * as subProduct from "./subProduct/operations.ts";
import { checkPartyHasMemberPricing } from "./subscription/checkPartyHasMemberPricing.ts";
import { forceSyncPendingItems, getAppStatus, sync, syncStatus } from "./synchronisation.ts";
import * as tax from "./tax/operations.ts";
import * as tenant from "./tenant/operations.ts";
import * as sequences from "./tenant/sequences.ts";
import * as user from "./user/operations.ts";
import * as utils from "./utils/operations.ts";
import * as voucher from "./voucher/operations.ts";
import * as clearData from "./window/clearData.ts";
import * as desktop from "./window/desktop.ts";
import * as importArchive from "./window/importArchive.ts";
import * as updates from "./window/updates.ts";

type Answering<Members> = { [Member in keyof Members]?: Operation<never, unknown> };

/**
 * Every operation under the bridge member that it answers. An area adds its modules here
 * (`...category`), and the page can then call them with their types.
 */
export const operations = {
  api: {
    ...category,
    ...tax,
    ...products,
    ...subProduct,
    ...party,
    ...voucher,
    ...payment,
    savePosOrder,
    checkPartyHasMemberPricing,
    ...reports,
    ...dashboard,
    ...metrics,
    forceSyncPendingItems,
    ...tenant,
    ...sequences,
    ...user,
    ...device,
    ...utils,
    ...labels,
    ...sampleData,
  },
  ele: { ...desktop, ...receipts, ...importArchive, getAppStatus },
  config: { ...updates, ...appConfig },
  sync,
  syncStatus,
  log: { ...log },
  notificationHistory,
  internal: { ...clearData },
} satisfies { [Name in keyof BridgeTable]?: Answering<BridgeTable[Name]> } & {
  internal: Answering<typeof internalMembers>;
};

export type Operations = typeof operations;
