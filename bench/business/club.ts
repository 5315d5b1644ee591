import { randomBytes } from "node:crypto";
import type { Dayjs } from "dayjs";
import { addMember, addPackage } from "#server/sampleData/club.ts";
import type { Party } from "#server/sampleData/masters.ts";
import { addMembership } from "#server/sampleData/memberships.ts";
import type { SampleSet } from "#server/sampleData/sampleSet.ts";

const MEMBERS = 10_000;
const PER_COMMIT = 250;
const PHOTO_BYTES = 12_000;

/** Monthly memberships sold evenly over this many days have six bills each. */
const SELLING_DAYS = 335;

/**
 * 10,000 members, one in five with a photo, and as many memberships with 60,000 bills. One membership in ten has its
 * latest bill unpaid, and one in twenty each is a group's or cancelled.
 */
export function addClub(set: SampleSet, opened: Dayjs, customers: Party[], commit: (work: () => void) => void): void {
  const offer = addPackage(set, opened, "GST_18");
  const photo = `data:image/png;base64,${randomBytes(PHOTO_BYTES).toString("base64")}`;
  for (let first = 0; first < MEMBERS; first += PER_COMMIT) {
    commit(() => {
      const parties = customers.slice(first, first + PER_COMMIT);
      const members = parties.map((party, at) => addMember(set, opened, party, at % 5 === 0 ? photo : undefined));
      members.forEach((_, at) => {
        addMembership(set, offer, members.slice(at, at + (at % 20 === 3 ? 2 : 1)), {
          age: Math.floor(((MEMBERS - 1 - first - at) * SELLING_DAYS) / MEMBERS),
          plan: 0,
          hasLocker: at % 4 === 0,
          paidShare: at % 10 === 1 ? 0 : 1,
          isCancelled: at % 20 === 7,
        });
      });
    });
  }
}
