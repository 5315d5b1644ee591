/*
 * Tests training plans through the terminal's interface, first on a single backend and then across
 * two terminals with a server between them. The first test follows one plan through creation,
 * refused edits, a change from days to a file, and deletion. The second checks that a plan's file
 * travels with it.
 */
import { existsSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { createTestBackend, dataOf, temporaryFolder } from "#testing/backend.ts";
import { connectTerminal, startBusiness } from "#testing/terminal.ts";

const plan = { trainer_id: 1, title: "Lean", type: "diet" } as const;
/**
 * Wraps the text as a data URL, the form in which file_content may arrive.
 */
const asContent = (text: string) => `data:application/pdf;base64,${Buffer.from(text).toString("base64")}`;

test("an edit replaces a plan's whole content, and a bad plan changes nothing", async () => {
  const { api, db } = await createTestBackend();
  const plan_days = [{ day_title: "Monday", training_plan_items: [{ name: "Idli", type: "meal" as const }] }];
  const { id, planDays } = dataOf(await api.createTrainingPlan({ ...plan, is_dynamic: true, plan_days }));
  expect(planDays).toMatchObject([{ day_title: "Monday", trainingPlanItems: [{ name: "Idli" }] }]);

  const edit = (change: object) => api.editTrainingPlan({ data: { ...plan, id, plan_days, ...change } });
  expect(await edit({ trainer_id: null })).toMatchObject({ data: "A training plan needs a trainer" });
  expect(await edit({ file_content: asContent("<script>") })).toMatchObject({
    data: expect.stringContaining("Only PDF"),
  });
  // Both refused edits left the single item of the first version in place.
  expect(await db("plan_items")).toHaveLength(1);

  // The edit still sends plan_days, but without is_dynamic the plan keeps its file and loses its
  // days.
  const copy = String(dataOf(await edit({ file_content: asContent("%PDF-1.7") })).pdf_path);
  expect([await db("plan_items"), existsSync(copy)]).toEqual([[], true]);
  await api.deleteTrainingPlan(id);
  expect([dataOf(await api.getTrainingPlan(undefined)), existsSync(copy)]).toEqual([[], false]);
});

test("a file chosen offline reaches a second terminal although the original is gone", async () => {
  const server = await startBusiness();
  const [desk, office] = [await connectTerminal(server), await connectTerminal(server)];
  const pdf_path = join(temporaryFolder(), "diet");
  writeFileSync(pdf_path, "%PDF-1.7 diet");
  // With the server down, the plan can only be stored on the desk's own terminal.
  await server.stop();
  dataOf(await desk.api.createTrainingPlan({ ...plan, pdf_path }));
  await desk.pushed();
  // From here on the content can come only from the copy made at creation.
  rmSync(pdf_path);
  await server.resume();
  await desk.reconcile();
  await office.reconcile();
  const [pulled] = dataOf(await office.api.getTrainingPlan(undefined));
  expect(await (await fetch(String(pulled?.pdf_path))).text()).toBe("%PDF-1.7 diet");
});
