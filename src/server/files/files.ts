import { randomUUID } from "node:crypto";
import { type FilePurpose, judgeFile } from "#shared/files/formats.ts";
import { filePath } from "#shared/sync/serverAddresses.ts";
import { callersAddress } from "../frame/addresses.ts";
import type { Database } from "../frame/database.ts";
import { invalid } from "../frame/refusal.ts";
import type { BusinessCall } from "../frame/route.ts";

/**
 * Keeps a file that is fit for its purpose, and answers its name. Links are opened without a token, so the name cannot
 * be guessed.
 */
export function keepFile(db: Database, content: Buffer, purpose: FilePurpose): string {
  const verdict = judgeFile(content, purpose);
  if ("fault" in verdict) throw invalid(verdict.fault);
  const name = `${randomUUID()}.${verdict.format}`;
  db.run("INSERT INTO files (name, content) VALUES (?, ?)", name, content);
  return name;
}

/** Where the caller finds a kept file. Each terminal may know the server by another address. */
export function fileAddress({ member, request }: BusinessCall, name: string): string {
  return new URL(filePath(member.tenantId, name), callersAddress(request)).href;
}

/** Keeps a file and answers its address. */
export function storeFile(call: BusinessCall, content: Buffer, purpose: FilePurpose): string {
  return fileAddress(call, keepFile(call.db, content, purpose));
}
