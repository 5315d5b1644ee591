// Measures the program on a large business: `npm run bench`, or some rows only: `npm run bench -- save reports`.
import { availableParallelism, cpus, loadavg, totalmem } from "node:os";
import { allTargets, buildStaleApart } from "../scripts/build/buildStale.ts";
import { bookings } from "./rows/bookings.ts";
import { club, renewals } from "./rows/club.ts";
import { counter, opening } from "./rows/counter.ts";
import { frontDesk } from "./rows/frontDesk.ts";
import { imports } from "./rows/imports.ts";
import { jobs } from "./rows/jobs.ts";
import { lists } from "./rows/lists.ts";
import { members } from "./rows/members.ts";
import { membershipSale } from "./rows/membershipSale.ts";
import { pdf } from "./rows/pdf.ts";
import { pickers } from "./rows/pickers.ts";
import { refill } from "./rows/refill.ts";
import { reports } from "./rows/reports.ts";
import { save } from "./rows/save.ts";
import { screens } from "./rows/screens.ts";
import { staff } from "./rows/staff.ts";
import { start } from "./rows/start.ts";
import { pull, reconcile } from "./rows/sync.ts";
import { type Figure, missesGoal, type Row, tableHead, tableLine } from "./support/figures.ts";

/**
 * The keys are the names accepted on the command line, and their order is the order of a full run.
 */
const rows: Record<string, Row> = {
  pull,
  reconcile,
  refill,
  save,
  reports,
  screens,
  start,
  lists,
  pickers,
  opening,
  counter,
  pdf,
  club,
  renewals,
  frontDesk,
  members,
  membershipSale,
  staff,
  jobs,
  imports,
  bookings,
};

const chosen = process.argv.slice(2);
/**
 * `Object.hasOwn` also turns down names that every object inherits, such as `toString`. A misspelt
 * name ends the run here, before the build and before any row has spent time.
 */
const unknown = chosen.filter((name) => !Object.hasOwn(rows, name));
if (unknown.length > 0) {
  console.error(`There is no row ${unknown.join(", ")}. The rows are: ${Object.keys(rows).join(", ")}.`);
  process.exit(1);
}

// Done before the first row, so that building takes no part in the measured times.
buildStaleApart(allTargets);
const memory = Math.round(totalmem() / 2 ** 30);
console.log(`${availableParallelism()} cores (${cpus()[0]?.model}), ${memory} GB, Node ${process.versions.node}`);

const figures: Figure[] = [];
// Named rows run in the order given, and one named twice runs twice.
for (const name of chosen.length > 0 ? chosen : Object.keys(rows)) {
  const before = figures.length;
  await rows[name]?.((figure) => {
    // The heading waits for the row's first figure. What a row logs while it prepares thus stands
    // above its table, and the load shown is the one-minute average at that moment.
    if (figures.length === before) console.log(`\n${tableHead(`${name} (load ${loadavg()[0]?.toFixed(1)})`)}`);
    figures.push(figure);
    console.log(tableLine(figure));
  });
}
console.log(`\n${figures.filter(missesGoal).length} of ${figures.length} figures missed their goal.`);
