/*
 * Asks whether to fill the new account with sample records. Yes starts the installation and moves
 * to the screen that shows its progress; no goes straight to the home page and starts nothing.
 * Both replace this page in the history, so Back does not bring the question up again.
 */
import { Box, Stack, Text, ThemeIcon } from "@mantine/core";
import { type Icon, IconChevronRight, IconDatabaseImport, IconFile, IconSparkles } from "@tabler/icons-react";
import { useNavigate } from "react-router";
import { edition } from "#ui/core/branding/edition.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { AuthLayout } from "../layout/AuthLayout.tsx";
import classes from "../layout/ChoiceCard.module.css";
import { paths } from "../paths.ts";
import { installSampleData } from "./sampleDataSlice.ts";

/**
 * One answer, drawn as a card that is a single button. The icon is renamed with a capital because
 * JSX takes a lowercase name for an HTML tag.
 */
function Choice({
  icon: ChoiceIcon,
  title,
  description,
  onClick,
}: {
  icon: Icon;
  /**
   * Given in English and translated inside the card, as is the description.
   */
  title: string;
  description: string;
  onClick(): void;
}) {
  return (
    <button type="button" className={classes.card} onClick={onClick}>
      <ThemeIcon size={46} radius={10} variant="light" color="var(--primary)">
        <ChoiceIcon size={24} stroke={1.6} />
      </ThemeIcon>
      <Box flex={1}>
        <Text size="md" fw={700}>
          {translate(title)}
        </Text>
        <Text size="xs" c="dimmed">
          {translate(description)}
        </Text>
      </Box>
      <IconChevronRight size={18} color="var(--mantine-color-dimmed)" />
    </button>
  );
}

export default function SampleDataScreen() {
  const dispatch = useAppDispatch();
  const navigate = useNavigate();

  function install() {
    // Started before the move, since the next screen redirects away when the state holds no
    // message of an installation. It is not awaited: that screen reads progress and errors from
    // the store, so the work goes on after this one is gone.
    void dispatch(installSampleData());
    void navigate(paths.sampleDataInstall, { replace: true });
  }

  return (
    <AuthLayout
      width={440}
      title="Install Sample Data?"
      subtitle="Would you like to load sample data to quickly explore the app's features? You can always clear it later."
      above={
        <ThemeIcon size={56} radius={16} color="var(--primary)">
          <IconDatabaseImport size={30} stroke={1.5} />
        </ThemeIcon>
      }
    >
      <Stack gap="sm">
        <Choice
          icon={IconSparkles}
          title="Yes, install sample data"
          description="Explore with pre-filled products, customers & invoices"
          onClick={install}
        />
        <Choice
          icon={IconFile}
          title="No, start fresh"
          description="Go straight to your empty dashboard"
          onClick={() => navigate(edition.homePath, { replace: true })}
        />
      </Stack>
    </AuthLayout>
  );
}
