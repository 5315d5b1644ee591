import { useMemo } from "react";
import type { AttributeResource, CustomAttributeDefinition } from "#shared/customAttributes.ts";
import { isFlagOn } from "#shared/flags.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { keptList, useKeptFresh } from "#ui/core/store/keptList.ts";

export type AttributeFields = Omit<CustomAttributeDefinition, "id">;

export const attributes = keptList("attributes", "attributes/fetch", ({ server }) =>
  server.get<CustomAttributeDefinition[]>("custom-attribute/list"),
);

export const createAttribute = attributes.change("attributes/create", (fields: AttributeFields, server) =>
  server.create("custom-attribute/create", fields),
);

export const editAttribute = attributes.change("attributes/edit", (definition: CustomAttributeDefinition, server) =>
  server.put(`custom-attribute/update/${definition.id}`, definition),
);

export const deleteAttribute = attributes.change("attributes/delete", (id: number, server) =>
  server.delete(`custom-attribute/delete/${id}`),
);

/** The active definitions for one kind of record, read afresh as its form opens: another terminal may have changed them. */
export function useAttributeDefinitions(resource: AttributeResource): CustomAttributeDefinition[] {
  useKeptFresh(attributes);
  const all = useAppSelector(attributes.select);
  return useMemo(() => all.filter((item) => item.resource === resource && isFlagOn(item.is_active)), [all, resource]);
}
