/*
 * Lays out the details of a job: the customer, the service, a line of three dates and the custom
 * attributes. The `steps` table drives the date line: an entry tells how to get its time from the
 * job and in which statuses it is the active one, and `TimelineStep` draws it.
 */
import { Badge, Divider, Group, Paper, SimpleGrid, Stack, Text, ThemeIcon } from "@mantine/core";
import { IconCalendar, IconCheck, IconClock } from "@tabler/icons-react";
import { Fragment } from "react";
import type { ServiceJob } from "#shared/records/index.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { AttributesPanel } from "#ui/core/kit/figures/AttributesPanel.tsx";
import { Detail, DetailPanel } from "#ui/core/kit/figures/Detail.tsx";
import { translate } from "#ui/i18n/index.ts";
import { useStaffUsers } from "#ui/staff/index.ts";
import { deliveredAt, expectedAt, formatJobDateTime, orderedAt } from "../times.ts";

/**
 * No status appears in two `activeIn` lists, so at most one step is active. A status that is in
 * none of them highlights nothing.
 */
const steps = [
  { label: "Ordered Date", timeOf: orderedAt, icon: IconCalendar, color: "#4F8EF7", activeIn: ["pending"] },
  {
    label: "Expected Delivery Date",
    timeOf: expectedAt,
    icon: IconClock,
    color: "#E8A73C",
    activeIn: ["in_progress", "completed"],
  },
  {
    label: "Actual Delivery Date",
    timeOf: deliveredAt,
    icon: IconCheck,
    color: "#4CAF50",
    activeIn: ["delivered"],
    empty: "Not delivered yet",
  },
];

function TimelineStep({ job, step }: { job: ServiceJob; step: (typeof steps)[number] }) {
  const time = step.timeOf(job);
  // Becomes the text itself only if the time is `null` and the step has such a text. An
  // undelivered job thus gets a grey icon and "Not delivered yet", while a `null` expected time
  // keeps its colour and goes to `formatJobDateTime`.
  const empty = time === null && step.empty;
  // A job without a status counts as pending, so its ordered date is the active step.
  const isActive = step.activeIn.includes(job.status || "pending");
  return (
    <Stack gap={2} align="center" aria-current={isActive ? "step" : undefined}>
      <ThemeIcon variant={isActive ? "filled" : "outline"} color={empty ? "#D1D5DB" : step.color} size={34} radius="xl">
        <step.icon size={18} />
      </ThemeIcon>
      <Text size="xs" c="dimmed" mt={4}>
        {translate(step.label)}
      </Text>
      <Text fw={500}>{empty ? translate(empty) : formatJobDateTime(time)}</Text>
    </Stack>
  );
}

export function ServiceJobTimeline({ job }: { job: ServiceJob }) {
  // Undefined while the staff list is being read or if it lacks the user; the name kept on the job
  // is shown then.
  const assignee = useStaffUsers().data?.find((user) => user.zentrova_id === job.assigned_to);
  const inWarranty = isFlagOn(job.in_warranty);
  // The dividers' top margin of 17 is half the icon size of 34, which puts them level with the
  // middle of the icons. Change the two together.
  return (
    <>
      <SimpleGrid cols={2} spacing="sm">
        <DetailPanel title="Customer">
          <Detail label="Party Name">{job.party?.name}</Detail>
          <Detail label="Mobile Number">{job.party?.phone_number}</Detail>
          <Detail label="Email">{job.party?.email}</Detail>
        </DetailPanel>
        <DetailPanel title="Service">
          <Detail label="Product">{job.product?.name}</Detail>
          <Detail label="Assigned Staff">{assignee?.name ?? job.assigned_to_name}</Detail>
          <Detail label="Warranty">
            <Badge color={inWarranty ? "green" : "gray"}>{translate(inWarranty ? "Yes" : "No")}</Badge>
          </Detail>
        </DetailPanel>
      </SimpleGrid>
      <Paper withBorder py="md" px="xl">
        <Group gap={0} align="flex-start" wrap="nowrap">
          {steps.map((step, index) => (
            <Fragment key={step.label}>
              {index > 0 && <Divider flex={1} mt={17} size="sm" color="#E5E7EB" />}
              <TimelineStep job={job} step={step} />
            </Fragment>
          ))}
        </Group>
      </Paper>
      <AttributesPanel stored={job.custom_attributes} />
    </>
  );
}
