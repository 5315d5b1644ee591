export { JobStatusBadge, jobPaymentStatus } from "./status.tsx";
export { periodJobs } from "./store.ts";
export { deliveredAt, expectedAt, orderedAt } from "./times.ts";
