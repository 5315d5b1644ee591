import type { Knex } from "knex";
import { isNumberedByParty, voucherTypes } from "#shared/documents/voucherTypes.ts";
import type { PaymentIntent, VoucherDraftRow } from "#shared/records/index.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { type Operation, openContext, reasonOf } from "../frame/operation.ts";
import { isOfType } from "../frame/queries/sources.ts";

const IN_PROGRESS = "in_progress";

/** A draft belongs to one user, one terminal and one voucher type. */
interface DraftScope {
  userId?: number | null;
  terminalId?: number | string | null;
  voucherType: string;
}

interface VoucherDraft extends DraftScope {
  id: string;
  payload: object;
  paymentIntent?: PaymentIntent | null;
}

type StoredDraft = Omit<VoucherDraftRow, "payload" | "payment_intent"> & {
  payload: unknown;
  payment_intent: PaymentIntent | null;
};

/** Drafts are local, so nothing is queued, and they answer a small record instead of the envelope. */
function draftOperation<Args, Answer extends object>(
  action: string,
  run: (args: Args, drafts: () => Knex.QueryBuilder<VoucherDraftRow>) => Promise<Answer>,
): Operation<Args, ({ success: true } & Answer) | { success: false; error: string }> {
  return async (args, backend) => {
    try {
      const { db } = await openContext(backend);
      return { success: true, ...(await run(args, () => db<VoucherDraftRow>("voucher_draft"))) };
    } catch (error) {
      backend.logger.error(`[voucherDraft] ${action} failed`, error);
      return { success: false, error: reasonOf(error) };
    }
  };
}

function scopeColumns({ userId, terminalId, voucherType }: DraftScope) {
  return { user_id: userId ?? null, terminal_id: terminalId?.toString() ?? null, voucher_type: voucherType };
}

function intentOf(row: VoucherDraftRow): PaymentIntent | null {
  return row.payment_intent ? JSON.parse(row.payment_intent) : null;
}

export const saveVoucherDraft = draftOperation("save", async (draft: VoucherDraft, drafts) => {
  if (!draft?.id || !draft.voucherType || !draft.payload) throw new Error("Invalid voucher draft");
  const now = nowTimestamp();
  const contents = {
    payload: JSON.stringify(draft.payload),
    payment_intent: draft.paymentIntent ? JSON.stringify(draft.paymentIntent) : null,
    status: IN_PROGRESS,
    updated_at: now,
  };
  await drafts()
    .insert({ id: draft.id, ...scopeColumns(draft), ...contents, created_at: now })
    .onConflict("id")
    .merge(contents);
  return {};
});

/**
 * A data folder that was put back from a copy may hold the draft of a bill that its user has saved since. A supplier's
 * bill that was there before the draft is another matter: its number may be mended. So is one of another supplier. A new
 * one has no id in a draft yet.
 */
const isUnbilled = `not exists (
  select 1 from voucher v join party on party.id = party_id
  where v.type = voucher_type and v.created_by is user_id and voucher_number = trim(payload ->> '$.voucherOrder.voucher_number')
    and (not ${isOfType(voucherTypes.filter(isNumberedByParty))} or
      coalesce(payload ->> '$.voucherOrder.party.id', payload ->> '$.voucherOrder.party.name') in (party.id, party.name))
    and v.created_at >= voucher_draft.created_at)`;

export const getVoucherDraft = draftOperation("read", async (scope: DraftScope, drafts) => {
  const row = await drafts()
    .where({ ...scopeColumns(scope), status: IN_PROGRESS })
    .whereRaw(isUnbilled)
    .orderByRaw("updated_at desc, rowid desc")
    .first();
  const data: StoredDraft | null = row
    ? { ...row, payload: JSON.parse(row.payload), payment_intent: intentOf(row) }
    : null;
  return { data };
});

export const discardVoucherDraft = draftOperation("discard", async ({ id }: { id: string }, drafts) => {
  await drafts().where({ id }).delete();
  return {};
});

/** Records what the operator found out about a card or UPI payment that was under way when the program stopped. */
export const resolveVoucherDraftPayment = draftOperation(
  "payment resolution",
  async ({ id, outcome }: { id: string; outcome: string }, drafts) => {
    const row = await drafts().where({ id, status: IN_PROGRESS }).first();
    if (!row) throw new Error("Voucher draft not found");
    const now = nowTimestamp();
    const paymentIntent: PaymentIntent = { ...intentOf(row), reconciliation_status: outcome, reconciled_at: now };
    await drafts()
      .where({ id })
      .update({ payment_intent: JSON.stringify(paymentIntent), updated_at: now });
    return { paymentIntent };
  },
);
