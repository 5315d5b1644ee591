import { Alert, Group, Paper, Text, ThemeIcon, Title } from "@mantine/core";
import { IconAlertCircle, IconCircleHalf2, IconShoppingCart, IconUserPlus } from "@tabler/icons-react";
import { today } from "#shared/dates.ts";
import { SummaryStrip } from "#ui/core/kit/figures/MetricCard.tsx";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { todayCounts } from "./store.ts";

const cards = [
  { figure: "sales", label: "sale(s) recorded today.", color: "teal", icon: IconShoppingCart },
  { figure: "customers", label: "new customer(s) today.", color: "orange", icon: IconUserPlus },
  { figure: "unpaidBills", label: "unpaid bill(s) today.", color: "red", icon: IconAlertCircle },
  { figure: "partialBills", label: "partially paid bill(s).", color: "violet", icon: IconCircleHalf2 },
] as const;

export function TodayCards() {
  const { data, error } = useQuery(todayCounts, today());
  return (
    <section aria-label={translate("Today")}>
      <Title order={2} size="h3" mb="xs">
        {translate("Today")}
      </Title>
      {error && (
        <Alert color="red" mb="xs">
          {translate(error)}
        </Alert>
      )}
      <SummaryStrip>
        {cards.map(({ figure, label, color, icon: CardIcon }) => (
          <Paper key={figure} withBorder p="sm">
            <Group gap="sm" wrap="nowrap">
              <ThemeIcon variant="light" color={color} size={36} radius="xl">
                <CardIcon size={19} stroke={1.7} />
              </ThemeIcon>
              <Text>
                <Text span size="lg" fw={600} c={`${color}.8`}>
                  {data?.[figure] ?? "-"}
                </Text>{" "}
                {translate(label)}
              </Text>
            </Group>
          </Paper>
        ))}
      </SummaryStrip>
    </section>
  );
}
