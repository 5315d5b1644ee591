/*
 * Holds the texts and icons of the slides that BrandHeroPanel rotates beside the sign-in forms, as
 * plain data with one list per flavor. The panel picks its list once, when its module loads, and
 * draws one slide at a time: title, description, then a row of chips. Titles, descriptions and
 * chip labels go through translate as they are drawn, so a text edited here, line break included,
 * is also a changed argument to translate.
 */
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
  /** Two lines. */
  title: string;
  /**
   * Drawn in its own paragraph under the title, and written without a line break.
   */
  description: string;
  /**
   * The icon is the component itself, not a drawn element; the panel renders it with its own size
   * and stroke. The label doubles as the React key of its list item, so two chips of one slide
   * must not share a label. Another slide may use it again, as Reports does.
   */
  chips: { label: string; icon: Icon }[];
}

/**
 * The Record type asks for a list under each Flavor, so a new flavor does not compile until it has
 * one. The panel steps through a list in the order written and returns to the first slide after
 * the last; with five slides at 3500 ms each, a round takes 17.5 seconds. Slides can be added or
 * removed without touching the panel, since it takes the count from the list's length.
 */
export const heroSlides: Record<Flavor, HeroSlide[]> = {
  vestramolin: [
    {
      title: "Manage your gym\nlike a pro",
      description: "Memberships, leads, and analytics in one place.",
      chips: [
        { label: "Memberships", icon: IconId },
        { label: "Members", icon: IconUsers },
        { label: "Dashboard", icon: IconLayoutDashboard },
        { label: "Live Sync", icon: IconRefresh },
      ],
    },
    {
      title: "Track every lead\ninstantly",
      description: "Never miss a potential member again.",
      chips: [
        { label: "Fast Leads", icon: IconBolt },
        { label: "WhatsApp Follow-up", icon: IconBrandWhatsapp },
        { label: "CRM System", icon: IconAddressBook },
        { label: "Follow-ups", icon: IconCalendarEvent },
      ],
    },
    {
      title: "Powerful gym\nanalytics",
      description: "Understand growth with real-time insights.",
      chips: [
        { label: "Reports", icon: IconChartBar },
        { label: "Insights", icon: IconBulb },
        { label: "Growth Tracking", icon: IconTrendingUp },
        { label: "Retention", icon: IconHeart },
      ],
    },
    {
      title: "Automated billing\nsystem",
      description: "Invoices and payments handled automatically.",
      chips: [
        { label: "Billing", icon: IconReceiptRupee },
        { label: "Secure Payments", icon: IconCreditCard },
        { label: "Auto Renew", icon: IconRefresh },
        { label: "Invoices", icon: IconFileInvoice },
      ],
    },
    {
      title: "Stay connected\nanywhere",
      description: "Manage your gym from mobile or desktop.",
      chips: [
        { label: "Cloud Sync", icon: IconCloud },
        { label: "Fast Access", icon: IconBolt },
        { label: "Multi Device", icon: IconDevices },
        { label: "Instant Alerts", icon: IconBell },
      ],
    },
  ],
  zentrova: [
    {
      title: "Smart Billing\nMade Simple",
      description: "Create invoices and manage sales easily.",
      chips: [
        { label: "GST Billing", icon: IconReceiptRupee },
        { label: "Inventory", icon: IconBox },
        { label: "Reports", icon: IconChartBar },
        { label: "Share", icon: IconShare },
      ],
    },
    {
      title: "Manage your stock\nsmartly",
      description: "Track products and avoid shortages.",
      chips: [
        { label: "Stock Control", icon: IconBox },
        { label: "Catalog", icon: IconCategory },
        { label: "Low Alerts", icon: IconAlertTriangle },
        { label: "Analytics", icon: IconChartBar },
      ],
    },
    {
      title: "Business insights\nat your fingertips",
      description: "Make better decisions with reports.",
      chips: [
        { label: "Reports", icon: IconChartBar },
        { label: "Insights", icon: IconBulb },
        { label: "Export Data", icon: IconFileExport },
        { label: "Growth", icon: IconTrendingUp },
      ],
    },
    {
      title: "Automate workflows\neasily",
      description: "Save time with smart automation.",
      chips: [
        { label: "Automation", icon: IconSettingsAutomation },
        { label: "Sync Data", icon: IconRefresh },
        { label: "Secure", icon: IconShieldCheck },
        { label: "Scheduling", icon: IconCalendarEvent },
      ],
    },
    {
      title: "Run your business\nanywhere",
      description: "Access your data anytime, anywhere.",
      chips: [
        { label: "Cloud", icon: IconCloud },
        { label: "Team Access", icon: IconUsers },
        { label: "Fast UI", icon: IconBolt },
        { label: "Notifications", icon: IconBell },
      ],
    },
  ],
};
