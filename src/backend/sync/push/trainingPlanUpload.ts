import { lstat, readFile } from "node:fs/promises";
import { basename, extname, win32 } from "node:path";
import { isRecord, type UnknownRecord } from "#shared/json.ts";
import { getSyncUploadTimeoutMs } from "../../session/serverClient.ts";
import type { SyncLink } from "../syncLink.ts";

/**
 * Whether a plan's `pdf_path` names a file of this machine, on any system. Such a path is never stored from a server
 * record, so the only files that get uploaded are those that the user picked.
 */
export function isLocalPath(path: unknown): path is string {
  return typeof path === "string" && win32.isAbsolute(path);
}

async function isPdfFile(path: string): Promise<boolean> {
  const entry = await lstat(path).catch(() => null);
  return extname(path).toLowerCase() === ".pdf" && entry?.isFile() === true;
}

async function planForm({ logger }: SyncLink, plan: UnknownRecord): Promise<FormData> {
  const form = new FormData();
  for (const field of ["id", "trainer_id", "title", "type", "is_dynamic"]) form.set(field, String(plan[field] ?? ""));
  form.set("plan_days", JSON.stringify(plan.plan_days ?? []));
  if (plan.is_dynamic) return form;

  const path = plan.pdf_path;
  if (isLocalPath(path) && (await isPdfFile(path))) {
    form.set("pdf", new File([await readFile(path)], basename(path), { type: "application/pdf" }));
  } else if (path && !isLocalPath(path)) {
    form.set("pdf_path", String(path));
  } else {
    logger.warn(`[sync] training_plan:${plan.id} has no valid pdf_path; skipping file upload`);
  }
  return form;
}

/** A plan goes as a form, with its file when the server does not have that yet. */
export async function syncTrainingPlan(link: SyncLink, plan: UnknownRecord): Promise<UnknownRecord> {
  try {
    const data = await planForm(link, plan);
    const answer = await link.request({
      method: "POST",
      url: "training-plans",
      data,
      timeout: getSyncUploadTimeoutMs(),
    });
    if (!isRecord(answer) || !isRecord(answer.data)) throw new Error("Failed to sync training plan");
    return answer.data;
  } catch (error) {
    link.logger.error(`[sync] training_plan:${plan.id} push failed: `, error);
    throw error;
  }
}
