/*
 * Keeps the attribute definitions as one shared list, with actions that create, edit and delete
 * them on the server. `readAttributes` serves both the list's own fetch and the edit. Forms take
 * their part of the list through `useAttributeDefinitions`.
 */
import { useMemo } from "react";
import type { AttributeResource, CustomAttributeDefinition } from "#shared/customAttributes.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { storedIn } from "#ui/core/kit/fields/edits.ts";
import type { ServerClient } from "#ui/core/server/serverClient.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { keptList, useKeptFresh } from "#ui/core/store/keptList.ts";

export type AttributeFields = Omit<CustomAttributeDefinition, "id">;

const readAttributes = (server: ServerClient) => server.get<CustomAttributeDefinition[]>("custom-attribute/list");

export const attributes = keptList("attributes", "attributes/fetch", ({ server }) => readAttributes(server));

export const createAttribute = attributes.change("attributes/create", (fields: AttributeFields, server) =>
  server.create("custom-attribute/create", fields),
);

export const editAttribute = attributes.change(
  "attributes/edit",
  async ({ id, changes }: { id: number; changes: Partial<AttributeFields> }, server) => {
    // The update sends a whole record, so the current one is read first and the changes are spread
    // last to win: stored name A and type text with a change to name B sends B and text.
    const stored = storedIn(await readAttributes(server), id);
    await server.put(`custom-attribute/update/${id}`, { ...stored, ...changes });
  },
);

export const deleteAttribute = attributes.change("attributes/delete", (id: number, server) =>
  server.delete(`custom-attribute/delete/${id}`),
);

/** The active definitions for one kind of record, read afresh as its form opens: another terminal may have changed them. */
export function useAttributeDefinitions(resource: AttributeResource): CustomAttributeDefinition[] {
  useKeptFresh(attributes);
  const all = useAppSelector(attributes.select);
  // The filter makes a new array, so `useMemo` holds on to it until the list or the resource
  // changes.
  return useMemo(() => all.filter((item) => item.resource === resource && isFlagOn(item.is_active)), [all, resource]);
}
