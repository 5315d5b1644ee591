/** What can be done to a job. `changeBilled` is a change of its party or product. */
export type JobAction = "changeStatus" | "edit" | "changeBilled" | "delete" | "invoice" | "addPart" | "changePart";

type Refusals = Partial<Record<JobAction, { message: string }>>;

interface StatusRule {
  label: string;
  color: string;
  /** Reaching it makes the invoice. */
  makesInvoice?: boolean;
  refuses: Refusals;
}

const addPart = { message: "Consumables can be added only while the job is pending or in progress." };
const changePart = { message: "Consumables can be changed only while the job is in progress." };
const isFinal = { message: "This job order has been delivered and cannot be edited." };

const rules = {
  pending: {
    label: "Pending",
    color: "#FFB821",
    refuses: { changePart, invoice: { message: "Cannot generate invoice for pending jobs" } },
  },
  in_progress: { label: "In Progress", color: "#75c1ff", refuses: {} },
  completed: {
    label: "Completed",
    color: "#0AC074",
    makesInvoice: true,
    refuses: {
      addPart,
      changePart,
      delete: { message: "This job order cannot be deleted because it is in completed status." },
    },
  },
  delivered: {
    label: "Delivered",
    color: "#c498ff",
    makesInvoice: true,
    refuses: {
      addPart,
      changePart,
      changeStatus: isFinal,
      edit: isFinal,
      delete: { message: "This job order has been delivered and cannot be deleted." },
    },
  },
} satisfies Record<string, StatusRule>;

export type JobStatus = keyof typeof rules;

export const jobStatuses = Object.keys(rules) as JobStatus[];

/** A job without a status is pending. Another server may know further ones, which show as they are. */
export function jobStatusRule(status: string | null): StatusRule {
  const key = status || "pending";
  return Object.hasOwn(rules, key)
    ? rules[key as JobStatus]
    : { label: key, color: "#ADB5BD", refuses: { addPart, changePart } };
}

const isBilled = { message: "This job order has an invoice. Delete the invoice first." };

/** What an invoice says must stay true of its job. */
const refusedOnceInvoiced: Refusals = {
  changeBilled: isBilled,
  delete: isBilled,
  addPart: isBilled,
  changePart: isBilled,
};

/** Why this may not be done to the job now; nothing when it may. The page and the server both ask here. */
export function jobRefusal(job: { status: string | null; voucher_id: number | null }, action: JobAction) {
  const refusal = jobStatusRule(job.status).refuses[action];
  return (refusal ?? (job.voucher_id ? refusedOnceInvoiced[action] : undefined))?.message;
}
