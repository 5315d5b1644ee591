import { jobRequests } from "#testing/jobs.ts";
import type { TestServer } from "#testing/server.ts";
import { type Dice, type Ledger, noteNew } from "./shopWork.ts";

type Listed = { id: number; type?: string };

async function someOf(server: TestServer, path: string, { pick }: Dice, type: string) {
  const { data } = await server.owner.call<{ data: Listed[] }>(`GET sync/${path}`);
  return pick(data.filter((record) => record.type === type))?.id;
}

/** Undefined when the server refuses: a terminal's deletion of what was picked may have arrived at this moment. */
async function unlessRefused<Answer>(request: Promise<Answer>): Promise<Answer | undefined> {
  try {
    return await request;
  } catch (error) {
    if (!/ answered 4\d\d/.test(String(error))) throw error;
    return undefined;
  }
}

/** Completes a job for some customer, with some goods as its part. */
export async function invoiceJob(server: TestServer, dice: Dice, ledger: Ledger): Promise<void> {
  const party_id = await someOf(server, "parties", dice, "customer");
  if (!party_id) return;
  const part = await someOf(server, "products", dice, "goods");
  const service = { id: 1000 + dice.step, type: "service", name: dice.label, sale_price: 100 };
  await server.owner.call("POST catalog/products", service);
  noteNew(ledger, service.id, "server", dice.label);

  const jobs = jobRequests(server.owner);
  const job = await unlessRefused(jobs.create({ party_id, product_id: service.id }));
  if (!job) return;
  if (part) await unlessRefused(jobs.use(job.id, part, dice.size));
  noteNew(ledger, Number((await jobs.setStatus(job.id, "completed")).voucher_id), "server", "");
  ledger.billedParties.add(party_id);
}

export async function payJobInvoice({ owner }: TestServer, { pick, size, label }: Dice, ledger: Ledger): Promise<void> {
  const voucher_id = pick((await owner.call<{ vouchers: Listed[] }>("GET service-jobs/all-invoices")).vouchers)?.id;
  const payment = { voucher_id, amount: size, mode: "cash", reference_number: label };
  // A refusal is fine: there may be no invoice, or terminals have paid it off.
  const { status, body } = await owner.request<{ data: Listed }>("POST service-jobs/payment", payment);
  if (status === 200) noteNew(ledger, body.data.id, "server", label);
}
