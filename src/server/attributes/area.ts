/*
 * Keeps the definitions of the custom attributes that a business adds to its records. Anyone whom
 * the business route admits can list them, while creating, changing and deleting need the owner.
 * Each write is a single SQL statement whose result also tells whether the id existed, so no
 * separate lookup is made.
 */
import { z } from "zod";
import { attributeResources, attributeTypes, type CustomAttributeDefinition } from "#shared/customAttributes.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import type { Area } from "../frame/area.ts";
import { notFound } from "../frame/refusal.ts";
import { businessRoute } from "../frame/route.ts";

/**
 * Brings input into the form the table takes: missing options become an empty text because the
 * column allows no null, and is_active becomes 0 or 1. A name of spaces alone is refused after
 * trimming.
 */
const definition = z.object({
  name: z.string().trim().min(1),
  type: z.enum(attributeTypes.map(({ value }) => value)),
  options: z
    .string()
    .nullish()
    .transform((text) => text ?? ""),
  resource: z.enum(["", ...attributeResources.map(({ value }) => value)]),
  is_active: z.unknown().transform((flag) => Number(isFlagOn(flag))),
});

const ownerWrite = { needs: "owner", body: definition } as const;

export const attributesArea: Area = {
  name: "attributes",
  migrations: [
    // Records name a definition by its id, so an id is never used twice.
    `CREATE TABLE custom_attributes (
       id INTEGER PRIMARY KEY AUTOINCREMENT,
       name TEXT NOT NULL,
       type TEXT NOT NULL,
       options TEXT NOT NULL,
       resource TEXT NOT NULL,
       is_active INTEGER NOT NULL
     )`,
  ],
  routes: [
    businessRoute("GET custom-attribute/list", {}, ({ db }) => db.all("SELECT * FROM custom_attributes ORDER BY id")),

    businessRoute("POST custom-attribute/create", ownerWrite, ({ db, body }) => ({
      attribute: db.one<CustomAttributeDefinition>(
        `INSERT INTO custom_attributes (name, type, options, resource, is_active)
          VALUES (:name, :type, :options, :resource, :is_active) RETURNING *`,
        body,
      ),
    })),

    // The type stays: records hold values of it.
    businessRoute("PUT custom-attribute/update/:id", ownerWrite, ({ db, body, pathId }) => {
      // The body must still carry a valid type, but it is not written; the answer shows the stored
      // one.
      const stored = db.get<CustomAttributeDefinition>(
        `UPDATE custom_attributes SET name = :name, options = :options, resource = :resource, is_active = :is_active
         WHERE id = :id RETURNING *`,
        { ...body, id: pathId() },
      );
      // RETURNING gives no row when the id matches none.
      if (!stored) throw notFound("Attribute");
      return stored;
    }),

    businessRoute("DELETE custom-attribute/delete/:id", { needs: "owner" }, ({ db, pathId }) => {
      // Zero deleted rows means an unknown id, so deleting twice answers not found the second
      // time.
      if (db.run("DELETE FROM custom_attributes WHERE id = ?", pathId()) === 0) throw notFound("Attribute");
      return { message: "Attribute deleted successfully" };
    }),
  ],
};
