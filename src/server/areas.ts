import { accountsArea } from "./accounts/area.ts";
import { attendanceArea } from "./attendance/area.ts";
import { attributesArea } from "./attributes/area.ts";
import { bookingsArea } from "./bookings/area.ts";
import { businessesArea } from "./businesses/area.ts";
import { combosArea } from "./combos/area.ts";
import { documentsArea } from "./documents/series.ts";
import { expensesArea } from "./expenses/area.ts";
import { filesArea } from "./files/area.ts";
import type { Area } from "./frame/area.ts";
import { historyArea } from "./history/area.ts";
import { importsArea } from "./imports/area.ts";
import { jobsArea } from "./jobs/area.ts";
import { leadFormArea } from "./leadForm/area.ts";
import { leadsArea } from "./leads/area.ts";
import { membersArea } from "./members/area.ts";
import { membershipsArea } from "./memberships/area.ts";
import { notificationsArea } from "./notifications/area.ts";
import { portalArea } from "./portal/area.ts";
import { priceListsArea } from "./priceLists/area.ts";
import { realtimeArea } from "./realtime/area.ts";
import { recycleBinArea } from "./recycleBin/area.ts";
import { rewardsArea } from "./rewards/area.ts";
import { sampleDataArea } from "./sampleData/area.ts";
import { settingsArea } from "./settings/area.ts";
import { sharingArea } from "./sharing/area.ts";
import { staffArea } from "./staff/area.ts";
import { statementsArea } from "./statements/area.ts";
import { stockArea } from "./stock/area.ts";
import { supportArea } from "./support/area.ts";
import { syncArea } from "./sync/area.ts";
import { taxesArea } from "./taxes/area.ts";
import { terminalsArea } from "./terminals/area.ts";
import { trainingPlansArea } from "./trainingPlans/area.ts";

/** Everything the server does. Migrations and seeds run, and routes are matched, in this order. */
export const areas: readonly Area[] = [
  accountsArea,
  businessesArea,
  terminalsArea,
  staffArea,
  settingsArea,
  taxesArea,
  attributesArea,
  leadFormArea,
  supportArea,
  realtimeArea,
  syncArea,
  documentsArea,
  stockArea,
  combosArea,
  membershipsArea,
  leadsArea,
  trainingPlansArea,
  priceListsArea,
  rewardsArea,
  historyArea,
  recycleBinArea,
  filesArea,
  sharingArea,
  notificationsArea,
  statementsArea,
  membersArea,
  attendanceArea,
  expensesArea,
  jobsArea,
  bookingsArea,
  importsArea,
  sampleDataArea,
  portalArea,
];
