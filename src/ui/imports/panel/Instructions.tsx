/*
 * Tells the user how to prepare a file: what must exist beforehand, which columns it needs and in
 * what order, and what to watch for in its rows. Columns, optional marks, notes and sample rows
 * come from the panels table, so the text on screen and the downloaded sample share one source.
 * Notes may mark words with double asterisks, which withBold turns into strong elements.
 */
import { Anchor, Button, Group, List, Paper, Stack, Text } from "@mantine/core";
import { IconDownload } from "@tabler/icons-react";
import { createElement, Fragment } from "react";
import { Link } from "react-router";
import { toCsv } from "#shared/files/csv.ts";
import type { ImportKind } from "#shared/imports/kinds.ts";
import { downloadCsvFile } from "#ui/core/kit/download.ts";
import { translate } from "#ui/i18n/index.ts";
import type { ImportTarget } from "../lists.ts";
import { panels } from "./panels.ts";

/**
 * Splitting "as **text** now" gives "as ", "text" and " now", and the part at odd index 1 turns
 * bold. A text that starts with the marks yields an empty first part, so the count still holds. A
 * mark left unpaired makes the rest bold.
 */
const withBold = (text: string) =>
  createElement(
    Fragment,
    null,
    ...text.split("**").map((part, at) => (at % 2 ? createElement("strong", null, part) : part)),
  );

export function Prerequisites({ kind }: { kind: ImportKind }) {
  // The remaining kinds have no prerequisites, so nothing is drawn for them.
  if (kind !== "lead" && kind !== "membership") return null;
  return (
    <Text>
      <strong>{translate("Prerequisites")}: </strong>
      {kind === "lead" ? (
        translate("Please use existing Product codes.")
      ) : (
        <>
          {translate("Please use existing Plan codes. If needed, create them")}{" "}
          <Anchor component={Link} inherit to="/subscription/packages" state={{ openCreatePackage: true }}>
            {translate("here")}
          </Anchor>
          .
        </>
      )}
    </Text>
  );
}

/** The column names are never translated: the file must have them as they stand. */
export function Instructions({ target: { kind, partyType } }: { target: ImportTarget }) {
  // Column names also serve as React keys below, so they must be unique within a kind.
  const { columns, optional, noteLabels, sample } = panels[kind];
  // The headings go in as the first row, ahead of the sample rows. The time in the file name keeps
  // repeated downloads apart.
  const downloadSample = () =>
    downloadCsvFile(toCsv([columns, ...sample.rows]), `sample_${sample.word}_import_${Date.now()}.csv`);
  // Left to itself, a spreadsheet turns dates round, shortens barcodes and takes a number like 3/4 for a day.
  const ofSpreadsheets = translate(
    "In a spreadsheet, give dates the format **YYYY-MM-DD** and codes and numbers the format **text** before you type them, and save as **CSV UTF-8**. Row 1 is the first below the headings.",
  );
  const ofFilesSentAgain = translate("A row that is as in the last file changes nothing.");
  // Also shown when partyType is undefined, since an unspecified party is taken as a customer.
  const ofCustomers = translate(
    "These parties become **customers**. Bring in **suppliers** by the Import button of their own list.",
  );
  // The order here is the numbering on screen: the customer note if it applies, then those of the
  // kind, then the general ones. Each note is its own React key, so two equal texts would clash.
  const notes = [
    ...(kind === "party" && partyType !== "supplier" ? [ofCustomers] : []),
    ...noteLabels.map((note) => translate(note)),
    ofSpreadsheets,
    ofFilesSentAgain,
  ];
  return (
    <>
      <Stack gap={4}>
        <Group gap="xs">
          <Text>
            <strong>{translate("Correct Column Order")}</strong> ({translate("Donot change")}):
          </Text>
          <Button variant="subtle" size="compact-sm" leftSection={<IconDownload size={15} />} onClick={downloadSample}>
            {translate("Download Sample CSV")}
          </Button>
        </Group>
        <Paper bg="gray.1" px="sm" py="xs" fw={600}>
          {columns.map((column, at) => (
            <Fragment key={column}>
              {at > 0 && ", "}
              <span style={{ whiteSpace: "nowrap" }}>
                {column}
                {optional.includes(column) && <sup>#</sup>}
              </span>
            </Fragment>
          ))}
        </Paper>
        {optional.length > 0 && (
          <Text size="xs" c="dimmed" fs="italic">
            {translate("# optional field.")}
          </Text>
        )}
      </Stack>
      <div>
        <Text fw={700}>{translate("Notes:")}</Text>
        <List type="ordered" size="sm">
          {notes.map((note) => (
            <List.Item key={note}>{withBold(note)}</List.Item>
          ))}
        </List>
      </div>
    </>
  );
}
