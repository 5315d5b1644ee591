/*
 * Draws a status as a coloured badge with a dot, taking the colours from a fixed palette and the
 * text from the status itself.
 */
import { Badge, Box } from "@mantine/core";
import { translate } from "#ui/i18n/index.ts";

const pending = { label: "pending", background: "#F3F4F6", text: "#374151", dot: "#9ca3af" };

const importStatusPalette = [
  { label: "completed", background: "#D1FAE5", text: "#065F46", dot: "#22c55e" },
  { label: "processing", background: "#DBEAFE", text: "#1E40AF", dot: "#3b82f6" },
  { label: "failed", background: "#FEE2E2", text: "#991B1B", dot: "#ef4444" },
  { label: "partial", background: "#FDE68A", text: "#78350F", dot: "#D97706" },
  { label: "stopped", background: "#FEF3C7", text: "#92400E", dot: "#f59e0b" },
  { label: "queued", background: "#E0E7FF", text: "#3730A3", dot: "#6366f1" },
];

export function StatusBadge({ status }: { status: string }) {
  // The match is exact. A status that is not in the palette, "pending" among them, gets the grey
  // colours but keeps its own translated text.
  const { background, text, dot } = importStatusPalette.find(({ label }) => label === status) ?? pending;
  return (
    <Badge bg={background} c={text} miw="max-content" leftSection={<Box w={6} h={6} bdrs="xl" bg={dot} />}>
      {translate(status)}
    </Badge>
  );
}
