/*
 * Shows the customer, product, invoice amount and status of a job as a strip of cards. The status
 * is the only part that can be changed: its menu passes the choice to steps, which carries out the
 * change and whose busy flag locks the control meanwhile.
 */
import { Button, Menu, Text } from "@mantine/core";
import { IconChevronDown } from "@tabler/icons-react";
import { jobRefusal, jobStatuses, jobStatusRule } from "#shared/jobs.ts";
import type { LightJob } from "#shared/records/index.ts";
import { MetricCard, SummaryStrip } from "#ui/core/kit/figures/MetricCard.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { translate } from "#ui/i18n/index.ts";
import { JobStatusBadge, jobPaymentStatus } from "../status.tsx";
import type { JobSteps } from "./useJobSteps.tsx";

interface SummaryProps {
  job: LightJob;
  steps: JobSteps;
}

/**
 * The keys have to match the results of jobPaymentStatus, which are used both to pick the color
 * and as the text under the amount.
 */
const paymentColors = { Paid: "#198754", "Partially Paid": "orange.7", Unpaid: "#dc3545" };

function StatusControl({ job, steps }: SummaryProps) {
  // A job whose status may not be changed gets a plain badge instead of the menu.
  if (jobRefusal(job, "changeStatus")) return <JobStatusBadge status={job.status} />;
  const { label, color } = jobStatusRule(job.status);
  return (
    <Menu position="bottom-start" disabled={steps.busy}>
      <Menu.Target>
        <Button
          variant="default"
          size="compact-xs"
          display="block"
          bd={`2px solid ${color}`}
          disabled={steps.busy}
          rightSection={<IconChevronDown size={14} />}
        >
          {translate(label)}
        </Button>
      </Menu.Target>
      <Menu.Dropdown>
        {jobStatuses.map((status) => (
          <Menu.Item key={status} onClick={() => steps.changeStatus(status)}>
            {translate(jobStatusRule(status).label)}
          </Menu.Item>
        ))}
      </Menu.Dropdown>
    </Menu>
  );
}

/**
 * A long name is cut to one line, and the title shows it in full under the pointer. A missing
 * record or name prints a dash.
 */
const nameOf = (record: { name: string | null } | null) => (
  <Text inherit lineClamp={1} title={record?.name ?? undefined}>
    {record?.name || "-"}
  </Text>
);

export function ServiceInvoiceSummary({ job, steps }: SummaryProps) {
  // This is worked out even for a job without a voucher, but the note is shown only when there is
  // one, so an unbilled job is not labelled as unpaid.
  const payment = jobPaymentStatus(job);
  return (
    <SummaryStrip>
      <MetricCard label="Customer" value={nameOf(job.party)} />
      <MetricCard label="Product" value={nameOf(job.product)} />
      <MetricCard
        label="Invoice Amount"
        value={<PriceText price={job.voucher?.grand_total} c={paymentColors[payment]} />}
        note={job.voucher ? translate(payment) : undefined}
      />
      <MetricCard label="Status" value={<StatusControl job={job} steps={steps} />} />
    </SummaryStrip>
  );
}
