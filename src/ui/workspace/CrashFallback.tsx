/*
 * Replaces a broken part of the UI with a fixed crash screen and logs the error once for each
 * error value. Two ways lead there: a component for routes takes the error from the router, and an
 * error boundary takes what its own children throw while rendering. Both pass on the raw thrown
 * value, which need not be an Error.
 */
import { List, Stack, Text, Title } from "@mantine/core";
import { IconAlertTriangle } from "@tabler/icons-react";
import { Component, type ReactNode, useEffect } from "react";
import { useRouteError } from "react-router";
import { logError } from "#ui/core/bridge.ts";

const RED = "#EE5B50";

/** Its texts are not looked up: it must be drawn whatever has broken. */
function CrashFallback({ error }: { error: unknown }) {
  // An Error is logged by its stack. A thrown string or other value, or an Error whose stack is
  // empty, is logged as it is.
  useEffect(() => logError("App Crashed", (error instanceof Error && error.stack) || error), [error]);
  return (
    <Stack role="alert" h="100%" align="center" justify="center" gap="sm">
      <IconAlertTriangle size={72} stroke={1.4} color={RED} />
      <Title c={RED}>App Crashed</Title>
      <Text fw={600}>Please try the following</Text>
      <List size="sm">
        <List.Item>Closing the app and starting it again</List.Item>
        <List.Item>Please try clearing app data from Settings menu</List.Item>
        <List.Item>Uninstalling and Reinstalling the app</List.Item>
        <List.Item>Contacting support</List.Item>
      </List>
    </Stack>
  );
}

/** The router catches the failures of its screens itself. */
export function RouteCrashFallback() {
  return <CrashFallback error={useRouteError()} />;
}

export class CrashGuard extends Component<{ children: ReactNode }, { crash?: { error: unknown } }> {
  override state: { crash?: { error: unknown } } = {};

  /**
   * The error is wrapped in an object so that even a thrown null or undefined makes `crash`
   * truthy. Nothing here clears it again, so the fallback stays until the guard is mounted anew.
   */
  static getDerivedStateFromError = (error: unknown) => ({ crash: { error } });

  override render() {
    return this.state.crash ? <CrashFallback {...this.state.crash} /> : this.props.children;
  }
}
