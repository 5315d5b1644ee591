import { Group } from "@mantine/core";
import { IconCash } from "@tabler/icons-react";
import { type ReactNode, useState } from "react";
import { useNavigate, useParams } from "react-router";
import { toPaise } from "#shared/values/money.ts";
import { ToolButton } from "#ui/core/kit/buttons.tsx";
import { PaymentStatusBadge } from "#ui/core/kit/figures/PaymentStatusBadge.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { Loaded } from "#ui/core/kit/states.tsx";
import { type ShownBill, useMembershipBill, VoucherPaymentsDialog } from "#ui/vouchers/index.ts";
import { billStatusOf } from "../columns.tsx";
import { billPayments } from "./billPayments.ts";

interface BillPageProps {
  backTo: string;
  /** The view's own buttons, after "Payments". */
  actions(bill: ShownBill): ReactNode;
  children(bill: ShownBill): ReactNode;
}

/** What the two views of a bill share: reading it by the route's id, its title, and its payments. */
export function BillPage({ backTo, actions, children }: BillPageProps) {
  const navigate = useNavigate();
  const query = useMembershipBill(Number(useParams().id));
  // Drawing the document anew holds up the screen, so it stays as it was until the payments are closed.
  const [beforePaying, setBeforePaying] = useState<ShownBill>();
  const voucher = query.data?.voucher;
  const payments = voucher && toPaise(voucher.grand_total) !== toPaise(voucher.paid_amount) && (
    <ToolButton label="Payments" primary icon={IconCash} onClick={() => setBeforePaying(query.data)} />
  );
  return (
    <Page
      title={`#${voucher?.voucher_number ?? ""}`}
      beside={voucher && <PaymentStatusBadge status={billStatusOf(voucher)} />}
      onBack={() => navigate(backTo)}
    >
      <Loaded query={query}>
        {(bill) => (
          <>
            <Group gap="sm">
              {payments}
              {actions(bill)}
            </Group>
            {children(beforePaying ?? bill)}
            {beforePaying && (
              <VoucherPaymentsDialog
                voucher={bill.voucher}
                actions={billPayments}
                onClose={() => setBeforePaying(undefined)}
              />
            )}
          </>
        )}
      </Loaded>
    </Page>
  );
}
