import {
  type Icon,
  IconAddressBook,
  IconAlertTriangle,
  IconBell,
  IconBolt,
  IconBox,
  IconBrandWhatsapp,
  IconBulb,
  IconCalendarEvent,
  IconCategory,
  IconChartBar,
  IconCloud,
  IconCreditCard,
  IconDevices,
  IconFileExport,
  IconFileInvoice,
  IconHeart,
  IconId,
  IconLayoutDashboard,
  IconReceiptRupee,
  IconRefresh,
  IconSettingsAutomation,
  IconShare,
  IconShieldCheck,
  IconTrendingUp,
  IconUsers,
} from "@tabler/icons-react";
import type { Flavor } from "#shared/editions.ts";

interface HeroSlide {
  title: [string, string];
  sentence: string;
  /** Each chip's icon under its label. */
  chips: Record<string, Icon>;
}

export const heroSlides: Record<Flavor, HeroSlide[]> = {
  vestramolin: [
    {
      title: ["Manage your gym", "like a pro"],
      sentence: "Memberships, leads, and analytics in one place.",
      chips: { Memberships: IconId, Members: IconUsers, Dashboard: IconLayoutDashboard, "Live Sync": IconRefresh },
    },
    {
      title: ["Track every lead", "instantly"],
      sentence: "Never miss a potential member again.",
      chips: {
        "Fast Leads": IconBolt,
        "WhatsApp Follow-up": IconBrandWhatsapp,
        "CRM System": IconAddressBook,
        "Follow-ups": IconCalendarEvent,
      },
    },
    {
      title: ["Powerful gym", "analytics"],
      sentence: "Understand growth with real-time insights.",
      chips: { Reports: IconChartBar, Insights: IconBulb, "Growth Tracking": IconTrendingUp, Retention: IconHeart },
    },
    {
      title: ["Automated billing", "system"],
      sentence: "Invoices and payments handled automatically.",
      chips: {
        Billing: IconReceiptRupee,
        "Secure Payments": IconCreditCard,
        "Auto Renew": IconRefresh,
        Invoices: IconFileInvoice,
      },
    },
    {
      title: ["Stay connected", "anywhere"],
      sentence: "Manage your gym from mobile or desktop.",
      chips: {
        "Cloud Sync": IconCloud,
        "Fast Access": IconBolt,
        "Multi Device": IconDevices,
        "Instant Alerts": IconBell,
      },
    },
  ],
  zentrova: [
    {
      title: ["Smart Billing", "Made Simple"],
      sentence: "Create invoices and manage sales easily.",
      chips: { "GST Billing": IconReceiptRupee, Inventory: IconBox, Reports: IconChartBar, Share: IconShare },
    },
    {
      title: ["Manage your stock", "smartly"],
      sentence: "Track products and avoid shortages.",
      chips: {
        "Stock Control": IconBox,
        Catalog: IconCategory,
        "Low Alerts": IconAlertTriangle,
        Analytics: IconChartBar,
      },
    },
    {
      title: ["Business insights", "at your fingertips"],
      sentence: "Make better decisions with reports.",
      chips: { Reports: IconChartBar, Insights: IconBulb, "Export Data": IconFileExport, Growth: IconTrendingUp },
    },
    {
      title: ["Automate workflows", "easily"],
      sentence: "Save time with smart automation.",
      chips: {
        Automation: IconSettingsAutomation,
        "Sync Data": IconRefresh,
        Secure: IconShieldCheck,
        Scheduling: IconCalendarEvent,
      },
    },
    {
      title: ["Run your business", "anywhere"],
      sentence: "Access your data anytime, anywhere.",
      chips: { Cloud: IconCloud, "Team Access": IconUsers, "Fast UI": IconBolt, Notifications: IconBell },
    },
  ],
};
