/*
 * Registers the devices on which a business is used and serves what they need: installation,
 * permissions, sign-out and a backup of their number sequences. The rows live in the accounts
 * database and not in the books of one business, so a request can reach a user's terminals in
 * other businesses too. Most handlers therefore limit their query to the tenant of the caller.
 */
import { z } from "zod";
import { type Member, requireSelf } from "../frame/access.ts";
import type { Area } from "../frame/area.ts";
import { idField, optionalText } from "../frame/fields.ts";
import { notFound } from "../frame/refusal.ts";
import { businessRoute } from "../frame/route.ts";
import { installTerminal, listTerminals, signOutTerminal, terminalCode, terminalOfDevice } from "./terminals.ts";

const device = z.object({
  device_id: z.string().min(1),
  device_name: optionalText,
  device_type: z.enum(["desktop", "mobile", "web"]).default("desktop"),
});

/**
 * Fields beyond the two named are kept, so a terminal gets its backup back with whatever else it
 * stored there.
 */
const sequences = z.array(z.looseObject({ resource_name: z.string(), sequence: z.coerce.number() }));

/**
 * Installing and asking for permissions later give the same answer, built from the caller's
 * current role.
 */
function installation(id: number, { role, permissions }: Member) {
  return { terminal_id: id, terminal_code: terminalCode(id), acl: { role: { name: role }, permissions } };
}

/**
 * Terminal ids are unique within a tenant only, so a query by id needs the tenant as well. A
 * device has one row per business but may appear in several. When a token is deleted its terminal
 * stays, with token_id set to null.
 */
export const terminalsArea: Area = {
  name: "terminals",
  accountMigrations: [
    `CREATE TABLE terminals (
       tenant_id INTEGER NOT NULL REFERENCES tenants ON DELETE CASCADE,
       id INTEGER NOT NULL,
       device_id TEXT NOT NULL,
       device_name TEXT NOT NULL,
       device_type TEXT NOT NULL,
       user_id INTEGER NOT NULL REFERENCES users,
       token_id INTEGER REFERENCES tokens ON DELETE SET NULL,
       is_open INTEGER NOT NULL DEFAULT 1,
       sequences TEXT NOT NULL DEFAULT '{"resource_sequence":[],"document_sequence":[]}',
       PRIMARY KEY (tenant_id, id),
       UNIQUE (tenant_id, device_id)
     )`,
    // Those of users who were deleted stayed open.
    `UPDATE terminals SET is_open = 0
     WHERE (tenant_id, user_id) IN (SELECT tenant_id, user_id FROM memberships WHERE is_deleted)`,
  ],
  routes: [
    businessRoute("POST tenants/init-install", { beforeEntry: true, body: device }, (call) =>
      installation(installTerminal(call, call.body), call.member),
    ),

    businessRoute("PUT tenants/get-acl", { body: device }, (call) => {
      const id = terminalOfDevice(call, call.body.device_id);
      // Unlike the route above, this one does not install an unknown device.
      if (id === undefined) throw notFound("Terminal");
      return installation(id, call.member);
    }),

    // Reports filter by terminal, so every member may read the list.
    businessRoute("GET terminals", {}, (call) => ({ data: listTerminals(call) })),

    businessRoute("GET terminals/user/:id", { afterSignOut: true }, (call) => {
      // The id in the path is a user's, and must be the caller's own.
      requireSelf(call.user, call.pathId());
      return { terminal: listTerminals(call).filter(({ user_id }) => user_id === call.user.id) };
    }),

    businessRoute("POST auth/logout-device", { needs: "setting", body: z.array(z.object({ id: idField })) }, (call) => {
      for (const { id } of call.body) signOutTerminal(call, id);
      return { message: "Devices logged out successfully" };
    }),

    businessRoute("PUT auth/other-logout-device", { body: device }, ({ accounts, body, member, user }) => {
      // The inequality spares the terminal of the current business and closes those that the same
      // user has on this device elsewhere.
      accounts.run(
        "UPDATE terminals SET is_open = 0 WHERE user_id = ? AND device_id = ? AND tenant_id <> ?",
        user.id,
        body.device_id,
        member.tenantId,
      );
      return { message: "Logged out of the other businesses" };
    }),

    businessRoute(
      "PUT terminals/update-resources/:id",
      { body: z.object({ sequence: sequences, document_sequence: sequences }) },
      ({ accounts, body, member, user, tokenId, pathId }) => {
        // The path again names the user. The row is found by the caller's token instead, so a
        // terminal can overwrite no backup but its own.
        requireSelf(user, pathId());
        const stored = accounts.run(
          "UPDATE terminals SET sequences = ? WHERE tenant_id = ? AND token_id = ?",
          JSON.stringify({ resource_sequence: body.sequence, document_sequence: body.document_sequence }),
          member.tenantId,
          tokenId,
        );
        // No changed row means that no terminal of this business holds the token.
        if (!stored) throw notFound("Terminal");
        return { message: "Resources updated successfully" };
      },
    ),

    businessRoute("GET terminals/resources/:id", {}, ({ accounts, member, pathId }) => {
      // Here the id is a terminal's, and any member may read it, which lets one terminal take over
      // the sequences of another. The tenant in the condition keeps other businesses out.
      const terminal = accounts.get<{ sequences: string }>(
        "SELECT sequences FROM terminals WHERE tenant_id = ? AND id = ?",
        member.tenantId,
        pathId(),
      );
      if (!terminal) throw notFound("Terminal");
      const backup = JSON.parse(terminal.sequences);
      // The lists are given twice, at the top level and under data. A terminal that has stored
      // nothing yields two empty lists from the column's default.
      return { ...backup, data: backup };
    }),
  ],
};
