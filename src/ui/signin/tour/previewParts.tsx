/*
 * Supplies the building blocks of the tour's sample cards. PreviewCard is the frame, and the
 * figures, rows, charts and pills go into its slots, while SyncedDevices stands by itself without
 * a frame. The parts hold no state and react to no clicks: what they show follows from their props
 * alone. Tone names select a pair of text and background colours from the two tables, and those
 * tables also define which names the compiler accepts.
 */
import { Badge, Box, Group, Stack, Text } from "@mantine/core";
import { type Icon, IconDeviceDesktop, IconDeviceMobile, IconDeviceTablet, IconRefresh } from "@tabler/icons-react";
import type { ReactNode } from "react";
import classes from "./previews.module.css";

// The parts of the tour's mock cards. They take their colours from the tour's style variables.

export function PreviewCard(props: { title: ReactNode; control: ReactNode; pill: ReactNode; children: ReactNode }) {
  // The pill is a sibling of the padded Stack, not a child, so the Stack's gap and padding don't
  // apply to it and its place is left to its own class.
  return (
    <div className={classes.card}>
      <div className={classes.header}>
        {props.title}
        {props.control}
      </div>
      <Stack gap={10} px={16} pt={12} pb={54}>
        {props.children}
      </Stack>
      {props.pill}
    </div>
  );
}

/**
 * The icon is renamed to start with a capital because JSX reads a lower-case tag as an HTML
 * element. The other parts rename theirs for the same reason.
 */
export function FloatingPill({ icon: PillIcon, color, children }: { icon?: Icon; color?: string; children: string }) {
  // Without a colour, bg stays undefined and the background is left to the class.
  return (
    <Box className={classes.floating} bg={color}>
      {PillIcon && <PillIcon size={14} />} {children}
    </Box>
  );
}

/** The first label is the active one; a single label looks like a button. */
export function Tabs({ labels }: { labels: string[] }) {
  // Labels double as React keys, so they must differ within one strip.
  return (
    <div className={classes.tabs}>
      {labels.map((label) => (
        <span key={label}>{label}</span>
      ))}
    </div>
  );
}

/**
 * The keys make up the type of a figure's tone, so an entry added here can be used at once. Each
 * value is spread onto the tile as style props.
 */
const statTones = {
  plain: { c: "var(--tour-ink)", bg: "#f0f4ff" },
  green: { c: "#16a34a", bg: "#f0fdf4" },
  amber: { c: "#f59e0b", bg: "#fff8ed" },
};

interface StatProps {
  label: string;
  value: string;
  icon?: Icon;
  /**
   * Left out, it counts as "plain".
   */
  tone?: keyof typeof statTones;
}

export function Stats({ stats }: { stats: StatProps[] }) {
  // The tone's text colour is set on the tile and inherited by the icon and the value, while the
  // label overrides it with the dimmed one.
  return (
    <Group grow gap={10}>
      {stats.map(({ label, value, icon: StatIcon, tone = "plain" }) => (
        <Group key={label} className={classes.tile} gap={8} wrap="nowrap" {...statTones[tone]}>
          {StatIcon && <StatIcon size={20} />}
          <div>
            <Text fz={11} c="dimmed">
              {label}
            </Text>
            <Text fz={17} fw={700}>
              {value}
            </Text>
          </div>
        </Group>
      ))}
    </Group>
  );
}

export function ListRow(props: { lead: ReactNode; name: string; detail: string; children: ReactNode }) {
  // The middle box takes the spare width, which pushes the children to the right edge. They are
  // stacked there, and plain strings among them inherit the small bold text.
  return (
    <Group className={classes.row} gap={10} wrap="nowrap">
      {props.lead}
      <Box flex={1}>
        <Text fz={12} fw={600}>
          {props.name}
        </Text>
        <Text fz={11} c="dimmed">
          {props.detail}
        </Text>
      </Box>
      <Stack gap={2} align="flex-end" fz={11} fw={600}>
        {props.children}
      </Stack>
    </Group>
  );
}

/**
 * Separate from statTones, with its own shades: amber text is #d97706 here and #f59e0b there.
 * There is no default, so a pill must name its tone.
 */
const pillTones = {
  green: { c: "#16a34a", bg: "#dcfce7" },
  amber: { c: "#d97706", bg: "#fef9c3" },
  gray: { c: "#64748b", bg: "#f1f5f9" },
  red: { c: "#ef4444", bg: "#fee2e2" },
  blue: { c: "#3b82f6", bg: "#dbeafe" },
};

export function StatusPill({ tone, children }: { tone: keyof typeof pillTones; children: string }) {
  return (
    <Badge size="sm" radius="xl" {...pillTones[tone]}>
      {children}
    </Badge>
  );
}

/** The tallest bar stands out. */
export function BarChart({ heights }: { heights: number[] }) {
  // A height is both the bar's size in pixels and its React key, so the numbers in one chart must
  // differ. Of 40, 65, 50, 90, 70 and 85, only 90 equals the maximum and is drawn bright.
  return (
    <div className={classes.bars}>
      {heights.map((height) => (
        <Box key={height} h={height} bg={height === Math.max(...heights) ? "var(--tour-bright)" : "var(--tour-pale)"} />
      ))}
    </div>
  );
}

export function ReportRow({ icon: RowIcon, label, value }: { icon: Icon; label: string; value: string }) {
  // The automatic left margin moves the value to the far end of the row. It is green whatever it
  // says.
  return (
    <Group className={classes.tile} bg="#f8fafc" gap={8} fz={12}>
      <RowIcon size={16} color="var(--tour-ink)" /> {label}
      <Text fz={12} fw={700} c="#16a34a" ml="auto">
        {value}
      </Text>
    </Group>
  );
}

function DeviceCard({ name, icon: DeviceIcon }: { name: string; icon: Icon }) {
  // The two grey bars, one at full width and one at 60%, suggest lines of text on the device's
  // screen. The "Synced" pill is fixed.
  return (
    <div className={classes.device}>
      <header>{name}</header>
      <Stack align="center" gap={6} p={12}>
        <DeviceIcon size={32} stroke={1.4} color="var(--tour-bright)" />
        <Box h={5} w="100%" bdrs={3} bg="gray.2" />
        <Box h={5} w="60%" bdrs={3} bg="gray.2" />
        <StatusPill tone="green">Synced</StatusPill>
      </Stack>
    </div>
  );
}

export function SyncedDevices({ store, label }: { store: string; label: string }) {
  // Only the desktop card carries the store's name, as in "City Stores · Main". The automatic left
  // margin takes the closing badge out of the centred column and over to the right.
  return (
    <Stack align="center" gap={10}>
      <DeviceCard name={`${store} · Main`} icon={IconDeviceDesktop} />
      <IconRefresh size={24} color="var(--tour-bright)" />
      <Group gap={14} wrap="nowrap">
        <DeviceCard name="Mobile" icon={IconDeviceMobile} />
        <DeviceCard name="Tablet · Branch" icon={IconDeviceTablet} />
      </Group>
      <Badge variant="outline" color="#16a34a" bg="white" size="lg" radius="xl" ml="auto">
        {label}
      </Badge>
    </Stack>
  );
}
