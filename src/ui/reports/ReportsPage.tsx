/*
 * Lists the reports as links on cards, one card for the favourites and one for each report group.
 * The cards are worked out once, when the module loads, from the fixed registry; only the
 * translated words are looked up while drawing.
 */
import { Group, NavLink, Paper, SimpleGrid, Text, ThemeIcon, Title } from "@mantine/core";
import {
  type Icon,
  IconArrowsExchange,
  IconCalendarTime,
  IconIdBadge2,
  IconPackage,
  IconReceiptTax,
  IconStar,
  IconTool,
  IconUserCog,
  IconUsers,
} from "@tabler/icons-react";
import { Link } from "react-router";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { translate } from "#ui/i18n/index.ts";
import { pathOf, type ReportGroup, reportGroups } from "./registry.ts";

/**
 * Keyed by the group titles, so a title added to the registry's type fails the type check until it
 * has an icon here.
 */
const icons: Record<ReportGroup["title"], Icon> = {
  GST: IconReceiptTax,
  Transactions: IconArrowsExchange,
  Item: IconPackage,
  Party: IconUsers,
  Membership: IconIdBadge2,
  Staff: IconUserCog,
  Slot: IconCalendarTime,
  "Job Order": IconTool,
};

const favourites = reportGroups.flatMap((group) => group.reports).filter((report) => report.isFavourite);

/**
 * A favourite is left out of its own group's card, so it is not listed twice. A group made up of
 * favourites alone would still get a card, with a heading and no links.
 */
const cards = [
  { title: "Favourite", icon: IconStar, reports: favourites },
  ...reportGroups.map(({ title, reports }) => ({
    title,
    icon: icons[title],
    reports: reports.filter((report) => !report.isFavourite),
  })),
];

export default function ReportsPage() {
  return (
    <Page title="Reports">
      <Text fw={600}>{translate("Filter By")}</Text>
      <SimpleGrid cols={3} spacing="sm">
        {cards.map(({ title, icon: CardIcon, reports }) => (
          <Paper key={title} component="section" aria-label={translate(title)} withBorder p="sm">
            <Group gap="sm" mb="sm">
              <ThemeIcon variant="light" size={30} radius="md">
                <CardIcon size={17} stroke={1.7} />
              </ThemeIcon>
              <Title order={2} fz="md">
                {translate(title)}
              </Title>
            </Group>
            {reports.map((report) => (
              <NavLink
                key={report.key}
                component={Link}
                to={pathOf(report)}
                label={translate(report.label ?? report.title)}
                bdrs="sm"
              />
            ))}
          </Paper>
        ))}
      </SimpleGrid>
    </Page>
  );
}
