/*
 * Shows that a user who is not the owner gets a 403 on creating an attribute but may still list
 * them, and that an update renames an attribute while its type stays as first defined.
 */
import { expect, test } from "vitest";
import { startBusiness } from "#testing/terminal.ts";

test("only the owner defines attributes, and a definition keeps its type", async () => {
  const server = await startBusiness();
  const manager = await server.addUser(["setting"]);
  const batch = { name: "Batch", type: "text", options: "", resource: "catalog", is_active: true };

  expect((await manager.request("POST custom-attribute/create", batch)).status).toBe(403);
  const { attribute } = await server.owner.call<{ attribute: { id: number } }>("POST custom-attribute/create", batch);
  await server.owner.call(`PUT custom-attribute/update/${attribute.id}`, { ...batch, name: "Lot", type: "date" });
  expect(await manager.call("GET custom-attribute/list")).toMatchObject([{ name: "Lot", type: "text", is_active: 1 }]);
});
