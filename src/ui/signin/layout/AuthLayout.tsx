import { Button, type ButtonProps, type ElementProps, Stack, Text, Title } from "@mantine/core";
import type { ReactNode } from "react";
import { flavor } from "#ui/core/branding/edition.ts";
import { useVersion } from "#ui/core/branding/useVersion.ts";
import { translate } from "#ui/i18n/index.ts";
import classes from "./AuthLayout.module.css";
import { BrandHeroPanel } from "./BrandHeroPanel.tsx";
import { editionThemeVars } from "./editionLook.ts";

interface AuthLayoutProps {
  title: string;
  subtitle: string;
  /** Stands above the title: a step row, a way back, an icon. */
  above?: ReactNode;
  width?: number;
  children: ReactNode;
}

/** The frame of the sign-in screens: the edition's hero panel beside a white form panel. */
export function AuthLayout({ title, subtitle, above, width = 400, children }: AuthLayoutProps) {
  const version = useVersion();
  return (
    <div className={classes.screen} style={editionThemeVars[flavor]}>
      <BrandHeroPanel />
      <main className={classes.panel}>
        <Stack gap="lg" w="100%" maw={width} m="auto">
          {above}
          <header>
            <Title order={1} fz={28} fw={700}>
              {translate(title)}
            </Title>
            <Text size="md" c="dimmed" mt={4}>
              {translate(subtitle)}
            </Text>
          </header>
          {children}
        </Stack>
        <span className={classes.version}>v {version || "—"}</span>
      </main>
    </div>
  );
}

/** The one large button with which a sign-in screen goes on. */
export function PrimaryButton(props: ButtonProps & ElementProps<"button", keyof ButtonProps>) {
  return <Button className={classes.primary} size="md" radius={10} color="var(--primary)" fullWidth {...props} />;
}

export function PrivacyNote({ children }: { children: ReactNode }) {
  return (
    <Text fz={11} c="dimmed" ta="center">
      {children}
    </Text>
  );
}
