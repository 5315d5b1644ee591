/*
 * Holds a business's files as blobs in its own database and serves them by name to callers who
 * need not sign in; an unknown business and an unknown name get the same answer.
 */
import { extname } from "node:path";
import { type FileFormat, mediaTypes } from "#shared/files/formats.ts";
import type { Area } from "../frame/area.ts";
import { notFound } from "../frame/refusal.ts";
import { openRoute } from "../frame/route.ts";

export const filesArea: Area = {
  name: "files",
  migrations: ["CREATE TABLE files (name TEXT PRIMARY KEY, content BLOB NOT NULL)"],
  routes: [
    openRoute("GET files/:id/:name", {}, ({ accounts, storage, request, pathId }) => {
      const name = request.param("name") ?? "";
      const file =
        accounts.get("SELECT 1 FROM tenants WHERE id = ?", pathId()) &&
        storage
          .business(pathId())
          .get<{ content: Buffer<ArrayBuffer> }>("SELECT content FROM files WHERE name = ?", name);
      if (!file) throw notFound("File");
      // The extension names the format: for "x.png", extname gives ".png" and the slice leaves
      // "png".
      const type = mediaTypes[extname(name).slice(1) as FileFormat];
      return new Response(file.content, { headers: { "Content-Type": type, "X-Content-Type-Options": "nosniff" } });
    }),
  ],
};
