/*
 * Holds the content of the two onboarding tours, one for clubs and one for billing, as ordered
 * arrays of steps. Each step joins its texts and icons to one of the preview components. The
 * previews are stored as components and not as elements, so nothing is drawn until a step's
 * preview is rendered. The texts here and those inside the preview cards are separate literals, so
 * a feature renamed in one place keeps its old name in the other.
 */
import {
  type Icon,
  IconAlertTriangle,
  IconBarbell,
  IconBox,
  IconBrandWhatsapp,
  IconBulb,
  IconCalendarCheck,
  IconCategory,
  IconChartBar,
  IconClock,
  IconCloud,
  IconCloudOff,
  IconDevices,
  IconFileInvoice,
  IconFileText,
  IconId,
  IconLayoutDashboard,
  IconReceiptRupee,
  IconRefresh,
  IconTag,
  IconTarget,
  IconTrendingUp,
  IconUserPlus,
  IconUsers,
  IconWallet,
} from "@tabler/icons-react";
import type { ComponentType } from "react";
import { BillingSyncPreview, InvoicePreviewCard, ProductsPreview, SalesDashboardPreview } from "./billingPreviews.tsx";
import { ClubDashboardPreview, ClubSyncPreview, LeadsPreview, MembershipsPreview } from "./clubPreviews.tsx";

/**
 * Both tours share this shape and every field is required, so a step without an icon or a preview
 * doesn't compile.
 */
export interface TourStep {
  /**
   * The step's short name, different for each step within a tour. "Dashboard" occurs in both
   * tours, so the name alone doesn't identify a step across them.
   */
  nav: string;
  /**
   * Stored as a component, like the icons in features, so size and colour can be chosen where it
   * is drawn.
   */
  icon: Icon;
  /**
   * Written in capitals in the data itself.
   */
  badge: string;
  title: string;
  /**
   * One or two full sentences, clearly longer than the title, so a layout has to allow for several
   * lines.
   */
  description: string;
  /** Each feature's icon under its label. */
  features: Record<string, Icon>;
  /**
   * It is given no props, so a preview must bring its own sample data, as those in the two preview
   * files do.
   */
  preview: ComponentType;
}

/**
 * The order of the array is the order of the steps: membership, leads, dashboard, sync. The number
 * of features varies from three for leads to five for sync, so a layout can't count on four.
 * Feature labels are object keys, which means they must be unique within a step and keep the order
 * in which they are written.
 */
export const clubOnboardingSteps: TourStep[] = [
  {
    nav: "Membership",
    icon: IconId,
    badge: "MEMBERSHIP MANAGEMENT",
    title: "Manage every member with ease",
    description:
      "Create memberships, track renewals, assign trainers, and monitor member progress — all from one powerful dashboard.",
    features: {
      "Plans & Tiers": IconId,
      "Auto Renewals": IconRefresh,
      "Trainer Assign": IconBarbell,
      "Progress Track": IconTrendingUp,
    },
    preview: MembershipsPreview,
  },
  {
    nav: "Lead Tracking",
    icon: IconTarget,
    badge: "INTELLIGENT LEAD TRACKING",
    title: "Convert leads into loyal members",
    description:
      "Capture new inquiries, track follow-ups, and nurture every prospect — ensuring no lead slips through the cracks.",
    features: {
      "Lead Capture": IconUserPlus,
      "Follow-up Tracker": IconCalendarCheck,
      "WhatsApp Notify": IconBrandWhatsapp,
    },
    preview: LeadsPreview,
  },
  {
    nav: "Dashboard",
    icon: IconLayoutDashboard,
    badge: "DASHBOARD & REPORTS",
    title: "See your club, measure every win",
    description:
      "Track active members, renewals, attendance, enquiries, and revenue reports from one focused dashboard built for fitness teams.",
    features: {
      Dashboard: IconLayoutDashboard,
      "Revenue Reports": IconChartBar,
      Attendance: IconCalendarCheck,
      "Growth Insights": IconTrendingUp,
    },
    preview: ClubDashboardPreview,
  },
  {
    nav: "Sync & Control",
    icon: IconRefresh,
    badge: "REAL-TIME SYNC",
    title: "Stay in sync, always in control",
    description:
      "Run your fitness business your way. Vestramolin lets you manage memberships, attendance, leads, and billing seamlessly across both online and offline environments — even with unstable internet.",
    features: {
      "Live Sync": IconRefresh,
      "Hybrid Mode": IconCloudOff,
      "Multi Device": IconDevices,
      "Billing Data": IconReceiptRupee,
      "Session Management": IconClock,
    },
    preview: ClubSyncPreview,
  },
];

/**
 * Has the same four-step build as the club tour and likewise ends with dashboard and sync, but
 * with its own texts and previews. Some labels recur inside the cards: "Low Stock Alert" is a
 * feature of the products step and also the pill on ProductsPreview, so a new wording has to be
 * entered in both places.
 */
export const billingOnboardingSteps: TourStep[] = [
  {
    nav: "Billing",
    icon: IconReceiptRupee,
    badge: "EFFORTLESS BILLING",
    title: "Bill smarter, sell faster",
    description: "Create and manage quotations, invoices, and expenses effortlessly — all from one unified dashboard.",
    features: {
      "GST Invoices": IconFileInvoice,
      Quotations: IconFileText,
      Expenses: IconWallet,
      "WhatsApp Share": IconBrandWhatsapp,
    },
    preview: InvoicePreviewCard,
  },
  {
    nav: "Products",
    icon: IconBox,
    badge: "SMART PRODUCT MANAGEMENT",
    title: "Organise products, maximise sales",
    description:
      "Take full control of your products and services. Set flexible pricing and offer tailored plans for every customer.",
    features: {
      "Stock Tracking": IconBox,
      "Flexible Pricing": IconTag,
      Catalog: IconCategory,
      "Low Stock Alert": IconAlertTriangle,
    },
    preview: ProductsPreview,
  },
  {
    nav: "Dashboard",
    icon: IconLayoutDashboard,
    badge: "DASHBOARD & REPORTS",
    title: "Track sales, spot growth faster",
    description:
      "View daily sales, receivables, stock movement, and GST-ready reports in one clear workspace built for quick business decisions.",
    features: {
      "Live Dashboard": IconLayoutDashboard,
      "Sales Reports": IconChartBar,
      "GST Summary": IconFileText,
      "Business Insights": IconBulb,
    },
    preview: SalesDashboardPreview,
  },
  {
    nav: "Sync",
    icon: IconRefresh,
    badge: "REAL-TIME SYNC",
    title: "Always in sync, across all devices",
    description:
      "Stay productive anywhere with Zentrova Hybrid Mode. Work seamlessly both online and offline — create invoices, record payments, and manage your data even without an internet connection.",
    features: {
      "Live Sync": IconRefresh,
      "Hybrid Mode": IconCloudOff,
      "Multi Device": IconDevices,
      "Cloud Backup": IconCloud,
      "Customer Accounts": IconUsers,
    },
    preview: BillingSyncPreview,
  },
];
