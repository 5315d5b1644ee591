/*
 * Draws the billing side of the tour: an invoice, a product list, a sales dashboard and a set of
 * synced devices, built from the shared parts in previewParts.tsx. The cards take no props and
 * load nothing, because their figures are constants or literals in the markup. No sum is
 * calculated, so related figures have to be kept in agreement by hand. Tabs, badges and pills are
 * only drawn here and have no handlers.
 */
import { Badge, Divider, Group, Text, ThemeIcon } from "@mantine/core";
import {
  IconAlertTriangle,
  IconBox,
  IconBulb,
  IconClock,
  IconFileText,
  IconPrinter,
  IconShare,
  IconTrendingUp,
} from "@tabler/icons-react";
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
 * Label and amount of each invoice line, drawn in the order written. The amounts are finished
 * strings, and the total is a separate literal in the card: 900 + 500 + 100 = 1,500, 18% of that
 * is 270, and together they make ₹1,770. Change one amount and the tax line and total must follow.
 */
const invoiceLines = {
  "Steel Bottle (x2)": "₹900",
  "Lunch Box (x1)": "₹500",
  "Service Charge": "₹100",
  "GST (18%)": "₹270",
};

/**
 * Apart from label and icon, the fields of an entry are spread onto its Badge as props, so a field
 * added here reaches the Badge too unless the card takes it out first.
 */
const invoiceActions = [
  { label: "Print", icon: <IconPrinter size={13} />, c: "#2563eb", bg: "#eff6ff" },
  { label: "Share", icon: <IconShare size={13} />, c: "#16a34a", bg: "#f0fdf4" },
  { label: "PDF", icon: <IconFileText size={13} />, c: "#ea580c", bg: "#fff7ed" },
];

/**
 * The sign of stock decides the row's look: 12 shows a green "12.0 PCS" with "In Stock", while -2
 * shows a red "-2.0 PCS" with "Out of Stock". Zero would count as out of stock. Names serve as
 * React keys and must differ.
 */
const products = [
  { name: "Steel Bottle", price: "₹320.00", stock: 48 },
  { name: "Lunch Box", price: "₹360.00", stock: 25 },
  { name: "Tea Flask", price: "₹540.00", stock: 12 },
  { name: "Spice Jar", price: "₹85.00", stock: -2 },
];

export function InvoicePreviewCard() {
  // PreviewCard accepts any node as its title, which lets this card put a small caption above the
  // invoice number.
  const title = (
    <div>
      <Text fz={10} fw={600} lts={1.5} c="#c7d2fe">
        TAX INVOICE
      </Text>
      Invoice INV/A1042
    </div>
  );
  return (
    <PreviewCard
      title={title}
      control={<StatusPill tone="green">PAID</StatusPill>}
      pill={<FloatingPill>⚡ Instant Bill</FloatingPill>}
    >
      <Text fw={700} c="var(--tour-ink)">
        City Stores
      </Text>
      {Object.entries(invoiceLines).map(([label, amount]) => (
        <Group key={label} justify="space-between" fz={12}>
          <Text inherit c="dimmed">
            {label}
          </Text>
          {amount}
        </Group>
      ))}
      <Divider />
      <Group justify="space-between" fw={700}>
        Total Amount
        <Text fz={17} fw={700} c="#2563eb">
          ₹1,770
        </Text>
      </Group>
      <Group grow gap={8}>
        {invoiceActions.map(({ label, icon, ...colors }) => (
          <Badge key={label} h={28} leftSection={icon} {...colors}>
            {label}
          </Badge>
        ))}
      </Group>
    </PreviewCard>
  );
}

export function ProductsPreview() {
  // One element serves as the lead of every row, since it doesn't depend on the product.
  const tile = (
    <ThemeIcon variant="light" size={32} radius={8}>
      <IconBox size={18} />
    </ThemeIcon>
  );
  return (
    <PreviewCard
      title="Products"
      control={<Tabs labels={["All", "In Stock", "Out"]} />}
      pill={<FloatingPill icon={IconAlertTriangle}>Low Stock Alert</FloatingPill>}
    >
      <Group gap={6} fz={12} fw={700} c="var(--tour-ink)">
        <IconBox size={14} /> Inventory
      </Group>
      {products.map(({ name, price, stock }) => (
        <ListRow key={name} lead={tile} name={name} detail={`Purchase: ${price}`}>
          <Text inherit c={stock > 0 ? "#16a34a" : "#ef4444"}>
            {stock.toFixed(1)} PCS
          </Text>
          {stock > 0 ? (
            <StatusPill tone="green">In Stock</StatusPill>
          ) : (
            <StatusPill tone="red">Out of Stock</StatusPill>
          )}
        </ListRow>
      ))}
    </PreviewCard>
  );
}

export function SalesDashboardPreview() {
  // The first figure leaves out its tone and gets the plain one. In the chart the last bar, 95, is
  // the tallest and so the highlighted one.
  return (
    <PreviewCard
      title="Dashboard"
      control={<Tabs labels={["Today"]} />}
      pill={<FloatingPill icon={IconBulb}>Insights</FloatingPill>}
    >
      <Stats
        stats={[
          { label: "Sales", value: "₹48,250", icon: IconTrendingUp },
          { label: "Due", value: "₹6,400", icon: IconClock, tone: "amber" },
        ]}
      />
      <BarChart heights={[30, 50, 40, 85, 60, 95]} />
      <ReportRow icon={IconFileText} label="GST Sales Report" value="Ready" />
    </PreviewCard>
  );
}

export function BillingSyncPreview() {
  return <SyncedDevices store="City Stores" label="All Synced" />;
}
