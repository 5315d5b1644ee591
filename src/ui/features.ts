import { attendance } from "./attendance/feature.ts";
import { customAttributes } from "./attributes/feature.ts";
import { bookings } from "./bookings/feature.ts";
import { catalogue } from "./catalogue/feature.ts";
import type { Feature } from "./core/routing/feature.ts";
import { dashboards } from "./dashboards/feature.ts";
import { expenses } from "./expenses/feature.ts";
import { imports } from "./imports/feature.ts";
import { invoices } from "./invoices/feature.ts";
import { jobs } from "./jobs/feature.ts";
import { leads } from "./leads/feature.ts";
import { memberships } from "./memberships/feature.ts";
import { notifications } from "./notifications/feature.ts";
import { parties } from "./parties/feature.ts";
import { payments } from "./payments/feature.ts";
import { pos } from "./pos/feature.ts";
import { reports } from "./reports/feature.ts";
import { settings } from "./settings/feature.ts";
import { signin } from "./signin/feature.ts";
import { staff } from "./staff/feature.ts";
import { training } from "./training/feature.ts";
import { vouchers } from "./vouchers/feature.ts";
import { workspace } from "./workspace/feature.ts";

/** The whole application. A new feature adds one line here and touches nothing else. */
export const features: Feature[] = [
  // In any order.
  workspace,
  dashboards,
  catalogue,
  vouchers,
  memberships,
  bookings,
  training,
  leads,
  parties,
  attendance,
  invoices,
  pos,
  jobs,
  expenses,
  reports,
  settings,
  imports,
  staff,
  signin,
  payments,
  notifications,
  customAttributes,
];
