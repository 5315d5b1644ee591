/*
 * Tables of addresses check that a stored file address moves to the current server by its path
 * alone, and that only a loopback host counts as local.
 */
import { expect, test } from "vitest";
import { fileAddressOn, isOnThisMachine } from "./serverAddresses.ts";

// The third row stays as it is because its path begins with /plans, not /files/7/.
test.each([
  ["http://127.0.0.1:43357/files/7/plan.pdf", "https://club.example/files/7/plan.pdf"],
  ["http://127.0.0.1:43357/files/8/plan.pdf", "http://127.0.0.1:43357/files/8/plan.pdf"],
  ["https://elsewhere.example/plans/files/7/plan.pdf", "https://elsewhere.example/plans/files/7/plan.pdf"],
  ["", ""],
])("a file that was stored as %s opens as %s", (stored, opened) => {
  expect(fileAddressOn("https://club.example/", 7, stored)).toBe(opened);
});

test.each([
  ["http://127.0.0.1:8470/lead-form/x", true],
  ["http://localhost/lead-form/x", true],
  ["http://192.168.1.10:8470/lead-form/x", false],
  ["https://localhost.example/lead-form/x", false],
])("%s leads nowhere from another machine: %s", (address, isLocal) => {
  expect(isOnThisMachine(address)).toBe(isLocal);
});
