import { randomUUID } from "node:crypto";
import type { Area } from "../frame/area.ts";
import { notFound, Refusal } from "../frame/refusal.ts";
import { type BusinessCall, openRoute } from "../frame/route.ts";

/** Keeps a PDF file and answers its address. Links are opened without a token, so the address cannot be guessed. */
export function storeFile({ db, member, request }: BusinessCall, pdf: Buffer): string {
  if (!pdf.subarray(0, 1024).includes("%PDF-")) throw new Refusal(422, "validation", "The file is not a PDF.");
  const name = `${randomUUID()}.pdf`;
  db.run("INSERT INTO files (name, content) VALUES (?, ?)", name, pdf);
  return new URL(`/files/${member.tenantId}/${name}`, request.url).href;
}

export const filesArea: Area = {
  name: "files",
  migrations: ["CREATE TABLE files (name TEXT PRIMARY KEY, content BLOB NOT NULL)"],
  routes: [
    openRoute("GET files/:id/:name", {}, ({ accounts, storage, request, pathId }) => {
      const file =
        accounts.get("SELECT 1 FROM tenants WHERE id = ?", pathId()) &&
        storage
          .business(pathId())
          .get<{ content: Buffer<ArrayBuffer> }>("SELECT content FROM files WHERE name = ?", request.param("name"));
      if (!file) throw notFound("File");
      return new Response(file.content, { headers: { "Content-Type": "application/pdf" } });
    }),
  ],
};
