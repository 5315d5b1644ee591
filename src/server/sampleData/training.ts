/*
 * Adds a training plan, weekly measurements and gym visits to the sample data, and takes the
 * visits out again. The plan and the measurements go in through the sample set, while visits are
 * recorded in the attendance table under the sample memberships found in the database. Removing
 * visits looks up the sample members and memberships by their flag, so it has to run while those
 * records still exist.
 */
import type { Dayjs } from "dayjs";
import { isMembershipActive } from "#shared/memberships/status.ts";
import { localDay } from "#shared/time/dates.ts";
import { recordVisit } from "../attendance/visits.ts";
import type { Database } from "../frame/database.ts";
import { memberIdsOf } from "../members/holders.ts";
import { requireMembership } from "../memberships/membership.ts";
import type { SampleSet } from "./sampleSet.ts";

const VISITED_DAYS = 45;
const MEASURED_WEEKS = 8;

const workouts = {
  "Monday: Chest and arms": {
    "Bench press": "4 sets of 10",
    "Push-ups": "3 sets of 15",
    "Biceps curls": "3 sets of 12",
  },
  "Wednesday: Legs": { Squats: "4 sets of 12", Lunges: "3 sets of 10 on each side", "Calf raises": "3 sets of 20" },
  "Friday: Back and core": { "Lat pull-downs": "4 sets of 10", Plank: "3 holds of 45 seconds" },
};

/** Answers the plan's id. */
export function addTrainingPlan(set: SampleSet, at: Dayjs): number {
  const plan_days = Object.entries(workouts).map(([day_title, items]) => ({
    day_title,
    training_plan_items: Object.entries(items).map(([name, description]) => ({ name, description, type: "exercise" })),
  }));
  const plan = { title: "Beginner Strength", type: "workout", is_dynamic: 1, trainer_id: set.books.user.id, plan_days };
  return set.add("training_plan", at, () => plan).id;
}

/** A measurement every week up to today, with the weight slowly falling. */
export function addProgress(set: SampleSet, member_id: number): void {
  // Drawn once, so that the height stays the same and the weights form one series.
  const [height_cm, weightToday] = [set.between(158, 180), set.between(62, 78)];
  for (let weeksAgo = MEASURED_WEEKS; weeksAgo >= 0; weeksAgo--) {
    const at = set.now.subtract(weeksAgo, "week");
    const minutes = set.between(45, 75);
    // Each week back adds 0.5 kg and the scatter is at most 0.4, so the weight falls every week:
    // 4.0 to 4.4 above the base eight weeks ago, 0 to 0.4 today.
    set.add("member_progress", at, () => ({
      member_id,
      height_cm,
      weight_kg: weightToday + (weeksAgo * 5 + set.between(0, 4)) / 10,
      workout_duration_minutes: minutes,
      calories_burned: minutes * 7,
      measured_at: localDay(at.toDate()),
    }));
  }
}

/** The members of the active sample memberships come today and on two days in three, and have all left again. */
export function addVisits(set: SampleSet): void {
  const { db } = set.books;
  const held = db
    .all<{ id: number }>("SELECT id FROM records WHERE type = 'subscription' AND is_sample")
    .map(({ id }) => requireMembership(db, id))
    .filter(({ status }) => isMembershipActive({ status }))
    .flatMap((membership) => memberIdsOf({ ...membership }).map((memberId) => [memberId, membership] as const));

  // The Map keeps one membership for each member, the last in the list, so nobody visits twice on
  // a day.
  for (const [member_id, { id: subscription_id, start_date }] of new Map(held)) {
    for (let age = VISITED_DAYS; age >= 0; age--) {
      const day = set.now.subtract(age, "day").startOf("day");
      const arrival = day.add(set.between(5 * 60 + 30, 8 * 60), "minute");
      const leaving = arrival.add(set.between(45, 100), "minute");
      const attendance_date = day.format("YYYY-MM-DD");
      // The draw is skipped for today, which therefore cannot be a day off.
      const staysAway = age > 0 && set.between(1, 3) === 1;
      // ISO dates compare correctly as text. The last test drops a visit of today that would not
      // be over yet, as when the samples are made early in the morning.
      if (staysAway || attendance_date < localDay(start_date) || leaving.isAfter(set.now)) continue;
      const times = { time: arrival.format("HH:mm:ss"), time_out: leaving.format("HH:mm:ss") };
      recordVisit(db, { member_id, subscription_id, attendance_date, ...times, notes: "" });
    }
  }
}

/** Also those that the user recorded for a sample member or membership. */
export function removeVisits(db: Database): void {
  const samples = "SELECT id FROM records WHERE is_sample AND type = ?";
  // The two subqueries take their types in order: first the members, then the subscriptions.
  db.run(
    `DELETE FROM attendance WHERE member_id IN (${samples}) OR subscription_id IN (${samples})`,
    "member",
    "subscription",
  );
}
