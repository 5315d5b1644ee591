/*
 * Serves an account page to whoever holds a short-lived code. A signed-in user fetches the code,
 * the page is opened with it in the query, and renaming or deleting sends it back in the body. On
 * these open routes the code alone tells who is asking, so each of them resolves it through
 * `visitorOf` before doing anything else with the accounts. The two changes also demand the
 * owner's right.
 */
import { randomBytes } from "node:crypto";
import { z } from "zod";
import { toFlavor } from "#shared/editions.ts";
import { businessesOf } from "../businesses/businesses.ts";
import {
  openTerminals,
  requireMember,
  requireRight,
  requireSelf,
  sha256,
  signedOut,
  type User,
} from "../frame/access.ts";
import type { Area } from "../frame/area.ts";
import type { Database } from "../frame/database.ts";
import { optionalText } from "../frame/fields.ts";
import { Refusal } from "../frame/refusal.ts";
import { openRoute, userRoute } from "../frame/route.ts";
import { writeSettings } from "../settings/settings.ts";
import { noticePage, portalPage } from "./page.ts";

const CODE_LIFETIME_MS = 30 * 60 * 1000;
const EXPIRED = "This page has expired. Please open Manage Account again.";

/** A code lives for half an hour, and no longer than the sign-in that asked for it. */
function visitorOf(accounts: Database, code: string): User | undefined {
  // The table holds only hashes, so the code is hashed before the lookup. Reading does not use it
  // up: the same code serves reloads and several changes. Unknown, expired and revoked all give
  // undefined.
  return accounts.get<User>(
    `SELECT users.id, name, phone, email FROM portal_codes
     JOIN tokens ON tokens.id = token_id AND NOT revoked JOIN users ON users.id = user_id
     WHERE portal_codes.hash = ? AND expires_at > ?`,
    sha256(code),
    Date.now(),
  );
}

function requireOwner(accounts: Database, code: string, tenantId: number): void {
  const visitor = visitorOf(accounts, code);
  if (!visitor) throw new Refusal(401, "auth.invalid", EXPIRED);
  requireRight(requireMember(accounts, tenantId, visitor.id), "owner");
}

const visit = z.object({ code: optionalText, currentTenant: optionalText, flavor: optionalText });
/**
 * For renaming, `business_name` is the new name; for deleting, it is the typed proof. Trimming
 * comes before the length check, so blanks alone are refused.
 */
const change = z.object({ code: z.string(), business_name: z.string().trim().min(1) });

export const portalArea: Area = {
  name: "portal",
  accountMigrations: [
    `CREATE TABLE portal_codes (
       hash TEXT PRIMARY KEY,
       token_id INTEGER NOT NULL REFERENCES tokens ON DELETE CASCADE,
       expires_at INTEGER NOT NULL
     )`,
  ],
  routes: [
    userRoute("GET authentication/get-authenticate/:id", {}, ({ accounts, user, tokenId, pathId }) => {
      requireSelf(user, pathId());
      // The code opens every business of the user, but the request names none.
      if (!openTerminals(accounts, tokenId).length) throw signedOut();
      // The plain code exists only in this answer; the row below stores its hash.
      const code = randomBytes(32).toString("base64url");
      // Clearing happens whenever a code is issued, so no timer is needed. Codes still running are
      // kept, and pages opened earlier go on working.
      accounts.run("DELETE FROM portal_codes WHERE expires_at <= ?", Date.now());
      accounts.run(
        "INSERT INTO portal_codes (hash, token_id, expires_at) VALUES (?, ?, ?)",
        sha256(code),
        tokenId,
        Date.now() + CODE_LIFETIME_MS,
      );
      return { code };
    }),

    openRoute("GET account", { query: visit }, ({ accounts, query }) => {
      const flavor = toFlavor(query.flavor);
      const visitor = visitorOf(accounts, query.code);
      if (!visitor) return noticePage(flavor, EXPIRED);
      const businesses = businessesOf(accounts, visitor.id).filter((business) => business.flavor === flavor);
      // A `currentTenant` that is not a number becomes NaN, which equals no id, so no business is
      // marked as current.
      return portalPage(flavor, visitor, businesses, Number(query.currentTenant));
    }),

    openRoute(
      "PUT account/businesses/:id",
      { body: change, fromOwnPage: true },
      ({ accounts, storage, hub, body, pathId, afterCommit }) => {
        const tenantId = pathId();
        requireOwner(accounts, body.code, tenantId);
        accounts.run("UPDATE tenants SET business_name = ? WHERE id = ?", body.business_name, tenantId);
        // The name is kept both in the accounts and in the business's own settings, so both must
        // change together.
        writeSettings(storage.business(tenantId), { business_name: body.business_name });
        // Told only after the commit, so that a terminal reacting at once does not still find the
        // old name.
        afterCommit(() => hub.toBusiness(tenantId, "settings.changed", {}));
        return { message: "Business renamed" };
      },
    ),

    // The business's own file stays on the server's disk: books of account must be kept for years.
    openRoute("DELETE account/businesses/:id", { body: change, fromOwnPage: true }, ({ accounts, body, pathId }) => {
      requireOwner(accounts, body.code, pathId());
      // The name is part of the condition, so check and deletion are one step. If no row matches,
      // nothing is deleted and the request is refused.
      if (!accounts.run("DELETE FROM tenants WHERE id = ? AND business_name = ?", pathId(), body.business_name)) {
        throw new Refusal(422, "validation", "That is not the name of this business.");
      }
      return { message: "Business deleted" };
    }),
  ],
};
