/*
 * Runs the training plan routes against a started business server with a connected terminal. One
 * test follows new days from the owner's request to the terminal and into the PDF; the other
 * checks which plans are refused.
 */
import { expect, test } from "vitest";
import { dataOf } from "#testing/backend.ts";
import { pageText, pdfPages } from "#testing/pdfPages.ts";
import { connectTerminal, startBusiness } from "#testing/terminal.ts";

const plan = { title: "Strength", type: "workout", trainer_id: 1 } as const;

test("new days reach every terminal, and the PDF holds them all however long they are", async () => {
  const server = await startBusiness();
  const terminal = await connectTerminal(server);
  const { id } = dataOf(
    await terminal.api.createTrainingPlan({ ...plan, is_dynamic: 1, plan_days: [{ day_title: "Old" }] }),
  );
  // The terminal creates the plan, and the owner's request below needs it on the server.
  await terminal.pushed();

  // Numbered words show in the PDF text whether one is lost, repeated or out of order at a page
  // break.
  const words = Array.from({ length: 900 }, (_, index) => `rep${index}`);
  // The second day has no title and the tenth a very long description, to reach the fallback
  // heading and the page turns.
  const plan_days = Array.from({ length: 30 }, (_, day) => ({
    day_title: day === 1 ? "" : `Session ${day + 1}`,
    training_plan_items: [{ name: `Lift ${day}`, description: day === 9 ? words.join(" ") : "", type: "exercise" }],
  }));
  await server.owner.call(`PUT training-plans/${id}/items`, { plan_days });
  await terminal.reconcile();
  const [pulled] = dataOf(await terminal.api.getTrainingPlan());
  expect(pulled).toMatchObject({ title: "Strength", plan_days });

  const editOf = async (known_days: unknown) =>
    (await server.owner.request(`PUT training-plans/${id}/items`, { plan_days, known_days })).status;
  // The first edit starts from "Old", which has been replaced by now, and gets 409. The second
  // starts from the days just pulled and gets 200.
  expect([await editOf([{ day_title: "Old" }]), await editOf(pulled?.plan_days)]).toEqual([409, 200]);

  const answer = await fetch(`${server.url}training-plans/${id}/generate-pdf`, { headers: server.owner.headers });
  const pages = await pdfPages(new Uint8Array(await answer.arrayBuffer()));
  const text = (await Promise.all(pages.map(pageText))).join(" ");
  expect(pages.length).toBeGreaterThan(2);
  // The headings must come in order, with "Day 2" standing in for the empty title.
  expect(text.match(/Session \d+|Day \d+/g)).toEqual(plan_days.map(({ day_title }) => day_title || "Day 2"));
  expect(text.match(/rep\d+/g)).toEqual(words);
});

test("a plan that is unknown or a file takes no days", async () => {
  const server = await startBusiness();
  await server.owner.call("POST training-plans", { ...plan, id: 7, is_dynamic: 0 });
  const statusFor = async (id: number) =>
    (await server.owner.request(`PUT training-plans/${id}/items`, { plan_days: [] })).status;
  // Plan 7 exists but is not dynamic, hence 422; plan 8 was never created, hence 404. An empty
  // list of days is valid in itself, so the plan alone decides.
  expect([await statusFor(7), await statusFor(8)]).toEqual([422, 404]);
});
