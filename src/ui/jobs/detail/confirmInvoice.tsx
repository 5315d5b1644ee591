import { Text } from "@mantine/core";
import type { ServiceConsumable, ServiceJob, VoucherGraph } from "#shared/records/index.ts";
import { localDay, today } from "#shared/time/dates.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { toNumber } from "#shared/values/money.ts";
import { api, dataOf } from "#ui/core/bridge.ts";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { translate } from "#ui/i18n/index.ts";
import { orderedAt } from "../times.ts";

/** The invoices that were entered by hand for the job's service since the job came in. Those of other jobs are not. */
async function billedByHand(job: ServiceJob): Promise<VoucherGraph[]> {
  const days = { startDate: localDay(orderedAt(job)), endDate: today() };
  const request = { ...days, types: ["sales_invoice" as const], partyId: job.party_id, rowsOnly: true };
  const { data } = await dataOf(api.getSalesOrder(request));
  return data.filter(
    ({ is_service, items }) => !isFlagOn(is_service) && items.some(({ product_id }) => product_id === job.product_id),
  );
}

/** Whether the job's invoice would charge for a repair under warranty. A service for such repairs costs nothing. */
async function chargesForWarranty(job: ServiceJob, consumables: readonly ServiceConsumable[]): Promise<boolean> {
  if (!isFlagOn(job.in_warranty)) return false;
  const service = await api.getProductById(job.product_id);
  return consumables.length > 0 || !service.success || toNumber(service.data.sale_price) > 0;
}

export const coveredMessage =
  "If a warranty or a yearly contract covers the work, delete the invoice after the delivery, and take fitted parts out by a stock adjustment.";

/** Asks before a step that makes the job's invoice. Some steps ask anyhow, with the `usual` text. */
export async function confirmInvoice(
  job: ServiceJob,
  consumables: readonly ServiceConsumable[],
  usual?: { message: string },
): Promise<boolean> {
  const question = { title: "Generate Invoice", confirmLabel: "Yes", cancelLabel: "No" };
  const billed = await billedByHand(job);
  const isInWarranty = await chargesForWarranty(job, consumables);
  const isDoubtful = billed.length > 0 || isInWarranty;
  if (!isDoubtful && !usual) return true;
  return confirm({
    ...question,
    message: (
      <>
        {isInWarranty && <Text fw={600}>{translate("This job is under warranty.")}</Text>}
        {billed.length > 0 && (
          <Text fw={600}>
            {translate("This service has been billed since the job came in:")}{" "}
            {billed.map(({ voucher_number }) => voucher_number).join(", ")}
          </Text>
        )}
        {billed.length > 0
          ? translate(
              "This step makes the job's own invoice. If there is nothing more to pay, delete that one after the delivery.",
            )
          : `${usual ? translate(usual.message) : ""} ${translate(coveredMessage)}`}
      </>
    ),
    danger: isDoubtful,
  });
}
