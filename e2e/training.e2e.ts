/*
 * Drives the training plan screens of one terminal and ends on a second one. The steps form a
 * chain: the plan "Strength" from the first step is the one whose Friday the next two edit, and
 * the picture plan made while the server is stopped is the one that the last step opens elsewhere.
 * In between, saves fail, lose their answer or are held back, and what was typed or stored has to
 * come through.
 */
import { rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { createCanvas } from "@napi-rs/canvas";
import { serverAwayMessage } from "#shared/errors.ts";
import type { TrainingPlanGraph } from "#shared/records/index.ts";
import { pageText, pdfPages } from "#testing/pdfPages.ts";
import { pulled } from "#testing/server.ts";
import { button, choose, downloadedBy, press } from "./pages/controls.ts";
import { allPushed, enterBusiness, expect, openScreen, test } from "./support/business.ts";
import { breakStorage } from "./support/staff.ts";

test.use({ flavor: "vestramolin" });

test("a plan of days and a plan that is a picture", async ({ page, server, business, workbench, openTerminal }) => {
  const day = (name: string) => page.getByRole("region", { name });
  // Pressed in the screen's header only, because an open item form in a day has a Save button of
  // its own, which `addItem` uses.
  const save = () => press(page.locator("main header"), "Save");

  async function addItem(dayName: string, name: string, description: string) {
    await press(day(dayName), "+ Add Details");
    await day(dayName).getByLabel("Name").fill(name);
    await day(dayName).getByLabel("Description").fill(description);
    await press(day(dayName), "Save");
  }

  await test.step("a dynamic plan is made, changed from its detail and downloaded", async () => {
    await openScreen(page, "/subscription/trainingPlans");
    await expect(page.getByText("Please create new training plan.")).toBeVisible();
    await press(page, "Create");
    await page.getByLabel(/^Title/).fill("Strength");
    await choose(page, "Plan Type", "Workout");
    await page.getByText("Dynamic").click();
    for (const title of ["Monday", "Friday"]) {
      await page.getByLabel("Day Title").fill(title);
      await page.keyboard.press("Enter");
    }
    await addItem("Monday", "Squats", "4 sets of 12");
    await save();
    await expect(page.getByText("Please add details for Friday")).toBeVisible();
    await addItem("Friday", "Plank", "45 seconds");
    await save();
    await expect(page.getByRole("link", { name: "Strength" })).toContainText("2 Days ● 2 Items");
    await allPushed(page);

    // A description of one blank counts as empty. The form stays open after the refusal, so the
    // next lines complete it and Enter submits it.
    await addItem("Monday", "Lunges", " ");
    await expect(page.getByText("Description field is required")).toBeVisible();
    await day("Monday").getByLabel("Description").fill("3 sets of 10");
    await page.keyboard.press("Enter");
    await expect(day("Monday").getByRole("listitem")).toHaveText(["Squats4 sets of 12", "Lunges3 sets of 10"]);
    await press(day("Monday").getByRole("listitem").first(), "Delete");
    await press(page, "Yes, Delete!");
    await expect(day("Monday").getByRole("listitem")).toHaveText(["Lunges3 sets of 10"]);

    // `join` puts a comma between pages, so the expected run of words, which has none, must stand
    // on a single page.
    const texts = await Promise.all((await pdfPages(await downloadedBy(button(page, "Download PDF")))).map(pageText));
    expect(texts.join()).toContain("Strength Workout plan Monday Lunges 3 sets of 10 Friday Plank 45 seconds");
  });

  await test.step("an item that is being typed outlasts a failed save and a change from elsewhere", async () => {
    const items = day("Friday").getByRole("listitem");
    await press(items, "Edit");
    await items.getByLabel("Description").fill("60 seconds");
    await press(page, "Create", "Continue editing");
    // Until `cure` runs, a trigger aborts each insert into the business's records, so the save
    // reaches a server that cannot store it.
    const cure = breakStorage(server, business);
    await press(items, "Save");
    await expect(page.getByText("Failed to update plan days and items")).toBeVisible();
    cure();

    const [plan] = await pulled<TrainingPlanGraph>(business, "training-plans");
    // The plan is replaced from elsewhere without Monday, with Warm-up before Plank and with
    // Plank's old description. The open edit has to follow Plank from first to second place and
    // keep "60 seconds".
    const training_plan_items = [{ name: "Warm-up" }, { name: "Plank", description: "45 seconds" }];
    await business.owner.call(`PUT training-plans/${plan?.id}/items`, {
      plan_days: [{ day_title: "Friday", training_plan_items }],
    });
    // Monday's disappearance shows that the change has reached the page. Saving earlier would not
    // test a draft that meets newer data.
    await expect(day("Monday")).toBeHidden();
    await press(items, "Save");
    await expect(items).toHaveText(["Warm-up-", "Plank60 seconds"]);

    // The server handles this request but its answer is dropped, so the page reports a failure for
    // an item that is already stored. Pressing Save again must not add Crunches twice: the list
    // ends with three items, not four.
    await page.route("**/items", (route) => route.fetch().then(() => route.abort()), { times: 1 });
    await addItem("Friday", "Crunches", "20 times");
    await expect(page.getByText("Failed to update plan days and items")).toBeVisible();
    await expect(page.getByRole("link", { name: "Strength" })).toContainText("3 Items");
    await press(day("Friday"), "Save");
    await expect(items).toHaveText(["Warm-up-", "Plank60 seconds", "Crunches20 times"]);
  });

  await test.step("items are entered while those before them are on their way", async () => {
    const [items, name] = [day("Friday").getByRole("listitem"), day("Friday").getByLabel("Name")];
    const line = Promise.withResolvers<void>();
    // Holds back the first save only, until `line` resolves, so Swimming is saved while Rowing is
    // still on its way.
    await page.route("**/items", (route) => line.promise.then(() => route.continue()), { times: 1 });
    for (const item of ["Rowing", "Swimming", "Rest"]) {
      await press(day("Friday"), "+ Add Details");
      await expect(name).toHaveValue("");
      await name.fill(item);
      await day("Friday").getByLabel("Description").fill("10 minutes");
      // Rest stays typed but unsaved, to show that the answers to the earlier saves leave an open
      // form alone.
      if (item !== "Rest") await press(day("Friday"), "Save");
    }
    line.resolve();
    await expect(items.filter({ hasText: "10 minutes" })).toHaveText(["Rowing10 minutes", "Swimming10 minutes"]);
    await press(day("Friday"), "Save");
    await expect(items.last()).toHaveText("Rest10 minutes");
  });

  const picture = createCanvas(20, 20).toBuffer("image/png");
  await test.step("offline, a picture is taken and a disguised file is not", async () => {
    await server.stop();
    // The items of a stored plan cannot be changed without the server, whereas a new plan can be
    // made, as below.
    await press(day("Friday"), "+ Add Details");
    await expect(page.getByText(serverAwayMessage)).toBeVisible();

    await press(page, "Create");
    await page.getByLabel(/^Title/).fill("Diet chart");
    const upload = page.locator("input[type=file]");
    // Name and type both claim a PNG; only the content gives the file away.
    await upload.setInputFiles({ name: "chart.png", mimeType: "image/png", buffer: Buffer.from("<script></script>") });
    await expect(page.getByText("Only PDF, JPG, PNG, DOC and DOCX files are allowed.")).toBeVisible();
    const original = join(workbench.newFolder(), "chart.png");
    writeFileSync(original, picture);
    await upload.setInputFiles(original);
    await expect(page.getByText("chart.png")).toBeVisible();
    await save();
    await expect(page.getByRole("link", { name: "Diet chart" })).toBeVisible();
    // With the source file gone, the download can only come from a copy that was kept when the
    // plan was saved.
    rmSync(original);
    expect(await downloadedBy(button(page, "Open"))).toEqual(picture);

    await press(page, "Edit");
    await expect(page.getByLabel(/^Title/)).toHaveValue("Diet chart");
    await page.reload();
    await page.getByLabel(/^Title/).fill("Lean diet");
    await save();
    await expect(page.getByRole("link", { name: "Lean diet" })).toBeVisible();
  });

  await test.step("the picture opens on a second terminal", async () => {
    await server.start();
    await page.reload();
    await allPushed(page);
    const second = (await openTerminal()).page;
    await enterBusiness(second, server);
    await openScreen(second, "/subscription/trainingPlans");
    await second.getByRole("link", { name: "Lean diet" }).click();
    // The wait for the new page starts together with the press, since a page that opens before
    // anyone waits for it would be missed.
    const [opened] = await Promise.all([second.context().waitForEvent("page"), press(second, "Open")]);
    await opened.waitForURL(/\/files\//);
    const answer = await fetch(opened.url());
    expect([answer.headers.get("Content-Type"), Buffer.from(await answer.arrayBuffer())]).toEqual([
      "image/png",
      picture,
    ]);
  });
});
