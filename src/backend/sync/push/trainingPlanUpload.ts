import { readFile } from "node:fs/promises";
import { win32 } from "node:path";
import { syncNames } from "#shared/sync/syncResources.ts";
import { isRecord, type UnknownRecord } from "#shared/values/json.ts";
import { planFilePath } from "../../db/planFiles.ts";
import { getSyncUploadTimeoutMs } from "../../session/serverClient.ts";
import type { SyncLink } from "../syncLink.ts";

/** Whether a plan's `pdf_path` names a file of this machine, on any system. The server's records never bring one. */
export function isLocalPath(path: unknown): path is string {
  return typeof path === "string" && win32.isAbsolute(path);
}

async function planForm({ db, logger }: SyncLink, plan: UnknownRecord): Promise<FormData> {
  const form = new FormData();
  for (const field of ["id", "trainer_id", "title", "type", "is_dynamic"]) form.set(field, String(plan[field] ?? ""));
  form.set("plan_days", JSON.stringify(plan.plan_days ?? []));
  if (plan.lost_stamp) form.set("lost_stamp", String(plan.lost_stamp));
  if (plan.changed_fields) form.set("changed_fields", JSON.stringify(plan.changed_fields));
  if (plan.is_dynamic) return form;

  const path = plan.pdf_path;
  const copy = isLocalPath(path) && (await readFile(planFilePath(db, path)).catch(() => null));
  if (copy) {
    form.set("pdf", new File([copy], win32.basename(path)));
  } else if (path && !isLocalPath(path)) {
    form.set("pdf_path", String(path));
  } else {
    logger.warn(`[sync] training_plan:${plan.id} has no valid pdf_path; skipping file upload`);
  }
  return form;
}

/** The server's address takes the place of the path that was sent, but not of a file that was chosen meanwhile. */
async function updateTrainingPlanFilePath({ db }: SyncLink, sent: UnknownRecord, pdf_path: unknown): Promise<void> {
  if (!isLocalPath(sent.pdf_path) || typeof pdf_path !== "string" || isLocalPath(pdf_path)) return;
  await db("training_plans")
    .where({ id: sent.id, pdf_path: sent.pdf_path })
    .update({ pdf_path })
    .catch((cause: unknown) => {
      throw new Error("Failed to update training plan file path", { cause });
    });
}

/** A plan goes as a form, with its file when the server does not have that yet. */
export async function syncTrainingPlan(link: SyncLink, plan: UnknownRecord): Promise<UnknownRecord> {
  try {
    const data = await planForm(link, plan);
    const answer = await link.request({
      method: "POST",
      url: syncNames.training_plan.push,
      data,
      timeout: getSyncUploadTimeoutMs(),
    });
    if (!isRecord(answer) || !isRecord(answer.data)) throw new Error("Failed to sync training plan");
    await updateTrainingPlanFilePath(link, plan, answer.data.pdf_path);
    return answer.data;
  } catch (error) {
    link.logger.error(`[sync] training_plan:${plan.id} push failed: `, error);
    throw error;
  }
}
