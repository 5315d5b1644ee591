/*
 * Terminal operations that create a business's local database, make one the current one, tell
 * whether one is chosen and list the sync queue. The first two take the same choice of business
 * and user, refuse it when either is missing, and hand both to tenants as strings.
 */
import { FormatResponse } from "#shared/bridge/envelope.ts";
import type { SyncQueueRow } from "#shared/records/index.ts";
import { guardedOperation, type Operation, operation } from "../frame/operation.ts";

type TenantChoice =
  { businessId?: string | number | null; userId?: string | number | null; foundedAt?: string } | undefined;

export const createTenant = guardedOperation({
  async run(choice: TenantChoice, { tenants }) {
    // A missing choice, null, an empty string and the number 0 are all refused here.
    if (!choice?.businessId || !choice.userId) {
      throw new Error("Business and user identifiers are required to create the local database.");
    }
    await tenants.createDbForTenant(String(choice.businessId), String(choice.userId), choice.foundedAt);
    return true as const;
  },
  logAs: "Error while creating tenant database: ",
  failed: (error) => FormatResponse(false, "Error while creating tenant db!", { error }),
});

export const setCurrentTenant = guardedOperation({
  async run(choice: TenantChoice, { tenants }) {
    if (!choice?.businessId || !choice.userId) throw new Error("Invalid businessId to create db!");
    await tenants.bookmarkCurrentTenantDb(String(choice.businessId), String(choice.userId), choice.foundedAt);
    // Comes after the awaited database bookmark, so a failure there leaves the user's bookmark
    // untouched.
    tenants.bookmarkCurrentUser(String(choice.userId));
    // The identifier goes back in the type it came in, not as the string used above.
    return choice.businessId;
  },
  logAs: "Error while creating tenant for set current tenant",
  failed: (reason) => FormatResponse(false, "Error while creating tenant db for set current tenant!", reason),
});

export const hasCurrentTenant: Operation<void, boolean> = (_, { tenants }) => tenants.hasCurrentTenantDb();

export const getSyncQueue = operation({
  success: "Successfully retrieved sync queue",
  failure: "Error while retrieving sync queue from db",
  logAs: "Error while retrieving sync queue",
  run: async (_, { db }): Promise<SyncQueueRow[]> => db("sync_queue").orderBy("id"),
});
