/*
 * Signs users in and out by phone number. A login sends a one-time password to the number;
 * redeeming it finds or makes the account, issues a token and answers with the user and their
 * businesses. Signing out works on the token that the request came with. Users and tokens live in
 * the accounts database, while the answers table is part of both lists of migrations.
 */
import { z } from "zod";
import { businessesOf } from "../businesses/businesses.ts";
import { issueToken } from "../frame/access.ts";
import { callingMachine } from "../frame/addresses.ts";
import type { Area } from "../frame/area.ts";
import { phoneField } from "../frame/fields.ts";
import { answersTable } from "../frame/repeats.ts";
import { openRoute, userRoute } from "../frame/route.ts";
import { accountOf } from "./accounts.ts";

export const accountsArea: Area = {
  name: "accounts",
  accountMigrations: [
    `CREATE TABLE users (
       id INTEGER PRIMARY KEY AUTOINCREMENT,
       phone TEXT NOT NULL UNIQUE,
       name TEXT NOT NULL,
       email TEXT,
       created_at TEXT NOT NULL
     );
     CREATE TABLE tokens (
       id INTEGER PRIMARY KEY AUTOINCREMENT,
       hash TEXT NOT NULL UNIQUE,
       user_id INTEGER NOT NULL REFERENCES users ON DELETE CASCADE,
       revoked INTEGER NOT NULL DEFAULT 0,
       created_at TEXT NOT NULL
     )`,
    answersTable,
  ],
  migrations: [answersTable],
  routes: [
    openRoute("POST auth/login", { body: z.object({ phone: phoneField }) }, ({ body, passwords, request }) => {
      passwords.send(body.phone, callingMachine(request));
      return { message: "OTP sent successfully" };
    }),

    openRoute(
      "POST auth/verify-otp",
      { body: z.object({ phone: phoneField, otp: z.coerce.string() }) },
      ({ body: { phone, otp }, accounts, passwords, request }) => {
        // The result is not read, so a wrong password can stop the sign-in only by throwing here,
        // before an account is made or a token issued.
        passwords.redeem(phone, otp, callingMachine(request));
        const user = accountOf(accounts, phone);
        const tenants = businessesOf(accounts, user.id);
        return {
          access_token: issueToken(accounts, user.id),
          token_type: "Bearer",
          user: { ...user, tenants },
          tenants,
        };
      },
    ),

    userRoute("POST auth/logout", { afterSignOut: true }, ({ accounts, tokenId, hub, afterCommit }) => {
      accounts.run("UPDATE terminals SET is_open = 0 WHERE token_id = ?", tokenId);
      accounts.run("DELETE FROM tokens WHERE id = ?", tokenId);
      // Waits for the commit, so the hub hears nothing of a sign-out that was rolled back.
      afterCommit(() => hub.withdraw(tokenId));
      return { message: "Logged out successfully" };
    }),
  ],
};
