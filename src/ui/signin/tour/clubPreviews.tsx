/*
 * Draws the club side of the tour: memberships, leads, a dashboard and synced devices, as sample
 * cards built from the shared parts in previewParts.tsx. The two lists feed ListRow, with an
 * initial in a coloured circle as the lead. Everything shown is fixed sample data, and the summary
 * figures aren't counted from the lists.
 */
import { Avatar, Text } from "@mantine/core";
import { IconBrandWhatsapp, IconCalendarCheck, IconRefresh, IconTrendingUp, IconUsers } from "@tabler/icons-react";
import {
  BarChart,
  FloatingPill,
  ListRow,
  PreviewCard,
  ReportRow,
  Stats,
  StatusPill,
  SyncedDevices,
  Tabs,
} from "./previewParts.tsx";

/**
 * The const assertion keeps each tone a literal such as "green". Without it tone would widen to
 * string, which StatusPill doesn't accept. The code is the row's React key as well as its detail
 * text, so it must be unique.
 */
const members = [
  { name: "Arjun Nair", code: "MEM-4K7Q2A", status: "Active", tone: "green", avatar: "#4ade80", amount: "₹2,500" },
  { name: "Divya Rao", code: "MEM-9T3B6X", status: "Due Soon", tone: "amber", avatar: "#fbbf24", amount: "₹1,800" },
  { name: "Imran Ali", code: "MEM-2P8D5L", status: "Pending", tone: "gray", avatar: "#cbd5e1", amount: "₹3,200" },
] as const;

/**
 * The const assertion is needed here for the same reason as in members. Status and tone are set
 * separately, so a new row has to repeat the pairing by hand, as both "New" leads do with blue.
 * The phone number is the row key and must not occur twice.
 */
const leads = [
  { name: "Kiran Das", phone: "+91 90000 00011", date: "12 Mar", status: "Not Interested", tone: "red" },
  { name: "Neha Joshi", phone: "+91 90000 00012", date: "14 Mar", status: "New", tone: "blue" },
  { name: "Rahul Menon", phone: "+91 90000 00013", date: "15 Mar", status: "Interested", tone: "green" },
  { name: "Sana Khan", phone: "+91 90000 00014", date: "18 Mar", status: "New", tone: "blue" },
] as const;

/**
 * Takes the first character of the name, so "Arjun Nair" gives "A". An empty name would leave the
 * circle blank.
 */
const initial = (name: string, color: string) => (
  <Avatar size={36} variant="filled" color={color}>
    {name[0]}
  </Avatar>
);

export function MembershipsPreview() {
  // Three sample members stand under a figure of 86 active ones, as the list is only an excerpt.
  // The amount is a bare string below the pill and takes its text size from ListRow's right-hand
  // column.
  return (
    <PreviewCard
      title="Memberships"
      control={<Tabs labels={["+ Add"]} />}
      pill={<FloatingPill icon={IconRefresh}>Auto Renew</FloatingPill>}
    >
      <Stats
        stats={[
          { label: "Monthly Revenue", value: "₹1,24,500" },
          { label: "Active Subs", value: "86", tone: "green" },
        ]}
      />
      {members.map(({ name, code, status, tone, avatar, amount }) => (
        <ListRow key={code} lead={initial(name, avatar)} name={name} detail={code}>
          <StatusPill tone={tone}>{status}</StatusPill>
          {amount}
        </ListRow>
      ))}
    </PreviewCard>
  );
}

export function LeadsPreview() {
  // The avatars share one colour here, unlike those of the members, so a lead's state shows in its
  // pill alone.
  return (
    <PreviewCard
      title="Leads"
      control={<Tabs labels={["All", "Open", "Closed"]} />}
      pill={
        <FloatingPill icon={IconBrandWhatsapp} color="#22c55e">
          WhatsApp Follow
        </FloatingPill>
      }
    >
      {leads.map(({ name, phone, date, status, tone }) => (
        <ListRow key={phone} lead={initial(name, "#2d4db0")} name={name} detail={phone}>
          <Text fz={11} c="dimmed">
            {date}
          </Text>
          <StatusPill tone={tone}>{status}</StatusPill>
        </ListRow>
      ))}
    </PreviewCard>
  );
}

export function ClubDashboardPreview() {
  // The fourth bar, 90, is the highest and gets the bright colour.
  return (
    <PreviewCard
      title="Dashboard"
      control={<Tabs labels={["This Month"]} />}
      pill={<FloatingPill icon={IconTrendingUp}>Growth Insights</FloatingPill>}
    >
      <Stats
        stats={[
          { label: "Members", value: "248", icon: IconUsers },
          { label: "Renewals", value: "32", icon: IconRefresh, tone: "amber" },
        ]}
      />
      <BarChart heights={[40, 65, 50, 90, 70, 85]} />
      <ReportRow icon={IconCalendarCheck} label="Attendance Report" value="87%" />
    </PreviewCard>
  );
}

export function ClubSyncPreview() {
  return <SyncedDevices store="City Fitness" label="Live Sync" />;
}
