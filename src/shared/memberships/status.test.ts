/*
 * Runs each of four membership statuses through `isMembershipActive` and expects only `active` to
 * pass.
 */
import { expect, test } from "vitest";
import { isMembershipActive } from "./status.ts";

test("only an active membership admits its members", () => {
  const statuses = ["pending", "active", "inactive", "cancelled"] as const;
  expect(statuses.filter((status) => isMembershipActive({ status }))).toEqual(["active"]);
});
