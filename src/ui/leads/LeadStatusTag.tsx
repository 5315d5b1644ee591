/*
 * Holds the statuses a lead can show, with their labels and colours, and draws a lead's status as
 * text or as a badge. Both look it up in the same list, so the badge and the text use the same
 * word.
 */
import { Badge } from "@mantine/core";
import type { EnquiryRow } from "#shared/records/index.ts";
import { translate } from "#ui/i18n/index.ts";

/** Those that the form does not offer come with an import or the conversion. */
export const leadStatuses = [
  { value: "new", label: "New", color: "blue", isOffered: true },
  { value: "open", label: "Open", color: "cyan", isOffered: false },
  { value: "interested", label: "Interested", color: "orange", isOffered: true },
  { value: "not_interested", label: "Not Interested", color: "red", isOffered: true },
  { value: "converted", label: "Converted", color: "green", isOffered: false },
  { value: "closed", label: "Closed", color: "gray", isOffered: false },
] as const;

type WithStatus = Pick<EnquiryRow, "lead_status">;

/**
 * Gives undefined for a status that is not in the list, and `LeadStatusTag` then draws nothing.
 */
const statusOf = (lead: WithStatus) => leadStatuses.find(({ value }) => value === lead.lead_status);

/** The word that is shown. */
export const leadStatusText = (lead: WithStatus) => translate(statusOf(lead)?.label ?? "");

export function LeadStatusTag({ lead }: { lead: WithStatus }) {
  const status = statusOf(lead);
  return (
    status && (
      <Badge color={status.color} flex="none">
        {leadStatusText(lead)}
      </Badge>
    )
  );
}
