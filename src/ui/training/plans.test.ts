/*
 * Checks which fault a plan form reports first, and how three states of a plan's days are merged.
 */
import { expect, test } from "vitest";
import { blankItem, mergeDays } from "#shared/planDays.ts";
import { planFault } from "./plans.ts";

const monday = { day_title: "Monday", training_plan_items: [blankItem] };
/**
 * Has no fault by itself, as the first case shows, so each message below comes from the change
 * laid over it.
 */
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

test("the form of a plan keeps what another desk has changed in its days meanwhile", () => {
  const days = (texts: Record<string, string>) =>
    Object.entries(texts).map(([day_title, names]) => ({
      day_title,
      training_plan_items: names.split(" ").map((name) => ({ ...blankItem, name })),
    }));
  const opened = days({ Monday: "Oats Tea", Tuesday: "Rice", Friday: "Fish" });
  const edited = days({ Monday: "Oats Tea Milk", Tuesday: "Rice", Saturday: "Eggs" });
  const stored = days({ Monday: "Oats Curd", Friday: "Fish", Sunday: "Soup" });
  // On Monday, one side added Milk and the other put Curd for Tea, and both changes hold. Tuesday
  // was removed from the stored days and Friday from the edited ones, so both go. Saturday and
  // Sunday were each added on one side and stay.
  const merged = days({ Monday: "Oats Milk Curd", Saturday: "Eggs", Sunday: "Soup" });
  expect(mergeDays({ opened, edited, stored })).toEqual(merged);
});
