/** The side menu of the settings pages. */
export const settingsEntries = [
  { label: "Business Settings", to: "/setting/business" },
  { label: "Invoice Settings", to: "/setting/bank-account" },
  { label: "Invoice Themes", to: "/setting/invoice" },
  { label: "Language and Currency", to: "/setting/currency" },
  { label: "Units", to: "/setting/units" },
  { label: "Tax", to: "/setting/tax" },
  { label: "Enquiry Settings", to: "/setting/enquiry-url" },
  { label: "Notification Settings", to: "/setting/notification-settings" },
  { label: "Sample Data", to: "/setting/sample-data" },
  { label: "Membership Settings", to: "/setting/membership-card" },
  { label: "Holiday", to: "/setting/holiday" },
  { label: "Attendance Settings", to: "/setting/attendance-settings", forStaffing: true },
  { label: "Reward Settings", to: "/setting/reward-settings" },
  { label: "Report Issue", to: "/setting/report-issue" },
];
