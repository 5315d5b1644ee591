/*
 * Follows a sample data installation through the shared state and goes home when it is finished.
 * The work itself runs in the `installSampleData` thunk, which this screen starts only on Retry.
 * An error stops the checklist and offers to retry or skip; progress of 100 starts a short timer
 * that leaves the screen.
 */
import { Button, Group, Progress, Stack, Text } from "@mantine/core";
import { useEffect } from "react";
import { Navigate, useNavigate } from "react-router";
import { edition, flavor } from "#ui/core/branding/edition.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { AuthLayout, PrimaryButton } from "../layout/AuthLayout.tsx";
import { Checklist } from "../layout/Checklist.tsx";
import { installSampleData, selectSampleData } from "./sampleDataSlice.ts";

const LINGER_MS = 500;

/**
 * Picked once, when the module loads, because the flavor does not change while the program runs.
 */
const stageLabels = {
  vestramolin: [
    "Members & profiles",
    "Leads & enquiries",
    "Membership plans & packages",
    "Payments & invoices",
    "Trainers & schedules",
    "Reports & analytics",
  ],
  zentrova: [
    "Products & categories",
    "Customers & parties",
    "Invoices & quotations",
    "Expenses & transactions",
    "Reports & summaries",
  ],
}[flavor];

/** Only shows an installation that was asked for: opening its address must not put sample records into real books. */
export default function SampleDataInstallScreen() {
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const { progress, message, error } = useAppSelector(selectSampleData);
  // The checklist depends on this alone, not on the percentage: at 60 no label counts as done, and
  // at 100 all five or six do.
  const isDone = progress === 100;

  useEffect(() => {
    if (!isDone) return;
    // The short wait lets the full bar be seen. Replacing the history entry keeps Back from
    // returning to a finished installation.
    const timer = setTimeout(() => navigate(edition.homePath, { replace: true }), LINGER_MS);
    // Leaving the screen earlier cancels the timer, which would otherwise pull the user home from
    // wherever they had gone.
    return () => clearTimeout(timer);
  }, [isDone, navigate]);

  // Without a message there is no installation to show, as when the address is opened directly.
  if (!message) return <Navigate to="/" replace />;
  return (
    <AuthLayout
      title="Installing Sample Data…"
      subtitle="Hang tight! We're populating your account with sample records."
    >
      <Stack gap="xs">
        <Progress
          value={progress}
          color="var(--primary)"
          size="lg"
          radius="xl"
          animated={!isDone}
          aria-label={translate("Progress")}
        />
        <Group justify="space-between" wrap="nowrap" role="status">
          <Text c={error ? "red" : "dimmed"}>{error ? `⚠ ${translate(error)}` : translate(message)}</Text>
          <Text fw={600}>{progress}%</Text>
        </Group>
      </Stack>
      <Checklist labels={stageLabels} done={isDone ? stageLabels.length : 0} isStopped={error !== null} />
      {error && (
        <Group grow>
          <Button variant="default" size="md" radius={10} onClick={() => navigate(edition.homePath, { replace: true })}>
            {translate("No, Skip")}
          </Button>
          <PrimaryButton onClick={() => dispatch(installSampleData())}>{translate("Retry")}</PrimaryButton>
        </Group>
      )}
    </AuthLayout>
  );
}
