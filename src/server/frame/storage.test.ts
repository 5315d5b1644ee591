/*
 * Makes the `onOpen` hook throw the first time a business database opens, to check how `Storage`
 * cleans up and tries again.
 */
import { expect, test } from "vitest";
import { temporaryFolder } from "#testing/backend.ts";
import { businessForm } from "#testing/server.ts";
import type { Database } from "./database.ts";
import { Storage } from "./storage.ts";

test("a business that a full disk keeps from opening leaves no file open, and opens once there is room", () => {
  const opened: Database[] = [];
  function onOpen(db: Database): void {
    opened.push(db);
    if (opened.length === 1) throw new Error("The disk is full");
  }
  const storage = new Storage(temporaryFolder(), [{ name: "notes", onOpen }]);

  expect(() => storage.createBusiness(1, { ...businessForm, phone: "" })).toThrow("The disk is full");
  expect(() => opened[0]?.get("SELECT 1")).toThrow("not open");
  // The failed handle never reached the map of open businesses, so this call opens a second one.
  expect(storage.business(1)).toBe(opened[1]);
  storage.close();
});
