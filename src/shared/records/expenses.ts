/** Money spent outside the vouchers. Expenses live only on the server. */
export interface Expense {
  id: number;
  purpose: string;
  amount: number | string;
  spent_at: string;
  payment_mode: string;
  category_id: number | null;
  category_name: string | null;
  /** The staff user who was paid. */
  recipient_user_id: number | null;
  recipient_name: string | null;
  /** A payee who is no staff user. */
  payee_name: string | null;
  reference: string;
  notes: string;
  version: number;
}

/** One page of the expenses that match a request's filters. */
export interface ExpenseListAnswer {
  success: boolean;
  message?: string;
  data: Expense[];
  pagination: { total: number; last_page: number };
  /** The sum over all pages. */
  filtered_total: string;
}

export const EXPENSE_PAYMENT_MODES = ["cash", "upi", "card", "bank_transfer", "other"] as const;

/** A period's expenses beside those of the period that it is compared with. */
export interface ExpenseSummary {
  current_total: number | string;
  current_count: number;
  previous_total: number | string;
}
