import { expect, test } from "vitest";
import { blankItem, planFault } from "./plans.ts";

const monday = { day_title: "Monday", training_plan_items: [blankItem] };
const plan = { title: "Lean", isDynamic: true, hasFile: false, days: [monday] };

test.each([
  [{}, undefined],
  [{ title: " ", days: [] }, "Please enter a title"],
  [{ isDynamic: false }, "Please upload a file"],
  [{ isDynamic: false, hasFile: true, days: [] }, undefined],
  [{ days: [] }, "Please add plan days and associated plan items"],
  [{ days: [monday, { day_title: "Friday", training_plan_items: [] }] }, "Please add details for Friday"],
  [{ days: [monday, { day_title: "", training_plan_items: [] }] }, "Please add details for Day 2"],
])("a plan with %j", (change, fault) => {
  expect(planFault({ ...plan, ...change })).toBe(fault);
});
