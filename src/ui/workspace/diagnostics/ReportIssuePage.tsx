/*
 * Sends the user's description of a problem, together with the tenant, the access token and the
 * device ID, through the bridge. Submitting runs inside `run`, whose busy flag locks the field and
 * the button and so prevents a second report meanwhile. Each failure is thrown to `run`, and the
 * text is cleared only after success, so a failed attempt can be repeated without typing again.
 */
import { Button, Textarea } from "@mantine/core";
import { useState } from "react";
import { bridge } from "#ui/core/bridge.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { useNavigationGuard } from "#ui/core/routing/useNavigationGuard.ts";
import { requireOnline } from "#ui/core/server/online.ts";
import { selectAccessToken, selectTenantId } from "#ui/core/session/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { SettingsPage, SettingsSection } from "#ui/settings/index.ts";
import { readDeviceId } from "../about/store.ts";

export default function ReportIssuePage() {
  const tenant_id = useAppSelector(selectTenantId);
  const access_token = useAppSelector(selectAccessToken);
  const [text, setText] = useState("");
  const { busy, run } = useBusy();
  // Unsent text holds the user on the page, but not while a report is on its way. The text is
  // compared untrimmed, so even a few spaces count as unsent.
  useNavigationGuard(() => !busy && text !== "");

  async function submit() {
    await requireOnline();
    const issue = text.trim();
    // The check is on the trimmed text: three spaces become an empty string and are refused before
    // anything is sent.
    if (!issue) throw new Error("Please describe the issue before submitting");
    // The device ID is null when it cannot be read, and the report still goes out.
    const report = { issue, tenant_id, access_token, device_id: await readDeviceId() };
    // A rejected call becomes null and then meets the same check as an answer without `success`.
    // The user gets the answer's own message if it has one, otherwise the general text.
    const answer = await bridge.log.reportIssue(report).catch(() => null);
    if (!answer?.success) throw new Error(answer?.message || "Failed to submit report");
    notify.success("Issue reported successfully!");
    setText("");
  }

  return (
    <SettingsPage title="Report Issue">
      <SettingsSection
        title="Report an Issue"
        description="Describe the issue you are facing. Today's application logs will be automatically attached to help our team investigate."
      >
        <Textarea
          rows={5}
          maw={560}
          aria-label={translate("Report an Issue")}
          placeholder={translate("Describe the issue here...")}
          value={text}
          disabled={busy}
          onChange={(event) => setText(event.currentTarget.value)}
        />
        <Button w="fit-content" disabled={busy} onClick={() => run(submit)}>
          {busy ? translate("Submitting...") : translate("Submit Report")}
        </Button>
      </SettingsSection>
    </SettingsPage>
  );
}
