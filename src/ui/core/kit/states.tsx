/*
 * Draws what a screen shows in place of, or above, its data: loading, empty and failed states, and
 * error alerts. `Loaded` picks between a query's answer and these states, while the others can be
 * placed directly. Texts go through `translate` here, so callers pass them untranslated.
 */
import { Alert, Button, List, Loader, Stack, Text, ThemeIcon } from "@mantine/core";
import { type Icon, IconAlertTriangle, IconInbox } from "@tabler/icons-react";
import type { ReactNode } from "react";
import { translate } from "#ui/i18n/index.ts";
import type { Query } from "../store/querySlice.ts";

function Centered({ children, role }: { children: ReactNode; role?: string }) {
  return (
    <Stack role={role} align="center" justify="center" gap="sm" flex={1} p="xl" ta="center">
      {children}
    </Stack>
  );
}

export function LoadingState({ message = "Loading" }: { message?: string }) {
  return (
    <Centered role="status">
      <Loader size="sm" />
      <Text c="dimmed">{translate(message)}</Text>
    </Centered>
  );
}

export function EmptyState({
  message,
  icon: EmptyIcon = IconInbox,
  children,
}: {
  message: string;
  icon?: Icon;
  children?: ReactNode;
}) {
  return (
    <Centered>
      <ThemeIcon variant="light" color="gray" size={44} radius="xl">
        <EmptyIcon size={22} stroke={1.5} />
      </ThemeIcon>
      <Text c="dimmed">{translate(message)}</Text>
      {children}
    </Centered>
  );
}

/**
 * Without `onRetry` there is no button. The click event is not handed on, so a function with
 * optional arguments of its own can be given as it is.
 */
export function FailedState({ message, onRetry }: { message: string; onRetry?(): unknown }) {
  return (
    <Centered role="alert">
      <ThemeIcon variant="light" color="red" size={44} radius="xl">
        <IconAlertTriangle size={22} stroke={1.5} />
      </ThemeIcon>
      <Text>{translate(message)}</Text>
      {onRetry && (
        <Button variant="default" onClick={() => onRetry()}>
          {translate("Retry")}
        </Button>
      )}
    </Centered>
  );
}

/** The failure of a read, above what the screen can still show. Nothing without one. */
export function ReadFailure({ error }: { error: string | undefined }) {
  return (
    error && (
      <Alert color="red" py="xs" flex="none">
        {translate(error)}
      </Alert>
    )
  );
}

/** Draws a query's answer, and its loading or failed state until there is one. */
export function Loaded<Data>({ query, children }: { query: Query<Data>; children(data: Data): ReactNode }) {
  // Data comes first, so an answer stays on screen while a later read runs or fails. Only
  // undefined counts as no answer: null, 0 and an empty list are passed to `children`.
  if (query.data !== undefined) return children(query.data);
  if (query.error) return <FailedState message={query.error} onRetry={query.refresh} />;
  return query.loading ? <LoadingState /> : null;
}

/** Lists the comma-separated parts of an error text. The commas of a figure such as 1,500 or of a sentence separate nothing. */
export function ErrorListAlert({ error, onClose }: { error: string; onClose(): void }) {
  // The whole text is translated before the split, and each part again when it is listed.
  const text = translate(error);
  // A text that ends in a full stop or a danda stays one entry, whatever commas it holds.
  const isSentence = /[.।]$/.test(text);
  // A comma separates unless it has a digit on both sides: "Name,Over 1,500" gives "Name" and
  // "Over 1,500". The set drops repeated parts, which also keeps the list keys unique.
  const parts = new Set((isSentence ? [text] : text.split(/(?<!\d),|,(?!\d)/)).map((part) => part.trim()));
  return (
    <Alert
      color="red"
      title={translate("Errors")}
      flex="none"
      withCloseButton
      closeButtonLabel={translate("Close")}
      onClose={onClose}
    >
      <List size="sm">
        {[...parts].map((part) => (
          <List.Item key={part}>{translate(part)}</List.Item>
        ))}
      </List>
    </Alert>
  );
}
