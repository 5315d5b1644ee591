/*
 * Lets the user choose the file of a plan, or shows the name of the one it has with a button to
 * remove it. A chosen file is read and judged first, and only an accepted one reaches the form.
 */
import { CloseButton, FileInput, Group, Text } from "@mantine/core";
import { IconFile, IconUpload } from "@tabler/icons-react";
import { useState } from "react";
import { judgeFile } from "#shared/files/formats.ts";
import { dataUrlOf } from "#ui/core/kit/dataUrl.ts";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { translate } from "#ui/i18n/index.ts";
import type { PlanFile } from "./planForm.ts";

/** Enough to tell that a file is too large, without reading a whole film. */
const MOST_READ = 16 * 1024 * 1024;

async function readChosen(file: File): Promise<PlanFile> {
  // A file of 20 MiB is cut to its first 16 MiB here, so a cut file must be refused by the verdict
  // below and not passed on.
  const bytes = new Uint8Array(await file.slice(0, MOST_READ).arrayBuffer());
  const verdict = judgeFile(bytes, "trainingPlan");
  if ("fault" in verdict) throw new Error(verdict.fault);
  // The content is made from the very bytes that were judged, so the file is not read a second
  // time.
  return { name: file.name, content: await dataUrlOf(new Blob([bytes])) };
}

export function PlanFileField({ file, onChange }: { file: PlanFile | null; onChange(file: PlanFile | null): void }) {
  const [fault, setFault] = useState("");
  const { run } = useBusy(setFault);

  async function choose(chosen: File | null) {
    // Clears the message of the try before. A null choice then changes nothing else.
    setFault("");
    if (chosen) onChange(await readChosen(chosen));
  }

  return file ? (
    <Group gap="xs" wrap="nowrap">
      <IconFile size={18} stroke={1.6} />
      <Text truncate>{file.name}</Text>
      <CloseButton aria-label={translate("Remove")} onClick={() => onChange(null)} />
    </Group>
  ) : (
    <FileInput
      maw={420}
      label={translate("Upload File")}
      placeholder={translate("PDF, JPG, PNG, DOC, DOCX")}
      leftSection={<IconUpload size={15} />}
      accept=".pdf,.jpg,.jpeg,.png,.doc,.docx"
      value={null}
      error={fault && translate(fault)}
      onChange={(chosen) => run(() => choose(chosen))}
    />
  );
}
