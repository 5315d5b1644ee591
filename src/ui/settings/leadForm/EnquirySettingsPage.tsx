/*
 * Gives the business a web address for its enquiry form. While the settings hold no address, a
 * button asks the server for one, saves it in the settings and shows the server's message. Once
 * the settings hold it, the button gives way to a read-only field that copies the address. The
 * page keeps no copy of its own, so the stored setting alone decides which of the two appears. An
 * inactive sample of the form stands beside them.
 */
import { Button, Group, Paper, SimpleGrid, Stack, TextInput } from "@mantine/core";
import { IconCopy } from "@tabler/icons-react";
import { isOnThisMachine } from "#shared/sync/serverAddresses.ts";
import { IconButton } from "#ui/core/kit/buttons.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { selectAccessToken } from "#ui/core/session/selectors.ts";
import { saveSettings } from "#ui/core/settings/actions.ts";
import { useSettings } from "#ui/core/settings/selectors.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { SettingsPage, SettingsSection } from "../frame/SettingsPage.tsx";
import { useSettingsForm } from "../frame/useSettingsForm.ts";

const generateEnquiryUrl = asyncAction(
  "setting/generateEnquiryUrl",
  async (_: undefined, { server, dispatch, getState }) => {
    const { enquiry_form_url, message } = await server.post<{ enquiry_form_url: string; message: string }>(
      "subscription-enquiry/enquiry-url",
      { auth_token: selectAccessToken(getState()) },
    );
    // The save is awaited, so the message reaches the caller only after the save has settled.
    await dispatch(saveSettings({ enquiry_form_url }));
    return message;
  },
);

function FormAddress({ address }: { address: string }) {
  async function copy() {
    // The notice waits for the write, so it does not appear if the browser refuses access to the
    // clipboard.
    await navigator.clipboard.writeText(address);
    notify.success("Copied to clipboard!");
  }
  const { run } = useBusy();
  // When isOnThisMachine does not hold for the address, the description is false and no hint is
  // shown.
  return (
    <TextInput
      label={translate("Enquiry URL")}
      readOnly
      pointer
      description={
        isOnThisMachine(address) &&
        translate(
          "This link opens only on this computer. For your customers, set PUBLIC_URL in the server's .env file to the address that they reach it by.",
        )
      }
      value={address}
      onClick={() => run(copy)}
      rightSection={<IconButton label="Copy" icon={IconCopy} onClick={copy} />}
      styles={{ input: { color: "var(--brand-color)", textDecoration: "underline" } }}
    />
  );
}

/** What a visitor sees at the form's address. */
function LeadPreview({ businessName }: { businessName: string }) {
  // The inner paper is inert, so its fields and button take neither focus nor clicks, and the
  // outer one is announced as a single labelled image.
  return (
    <Paper role="img" aria-label={translate("Lead Preview")} bg="gray.1" p="lg">
      <Paper inert p="lg" shadow="xs" component={Stack} gap="sm">
        <b>{businessName}</b>
        <TextInput label={translate("Name")} readOnly />
        <TextInput label={translate("Mobile")} readOnly />
        <TextInput label={translate("Notes")} readOnly />
        <Button mt="xs">{translate("Submit")}</Button>
      </Paper>
    </Paper>
  );
}

export default function EnquirySettingsPage() {
  const dispatch = useAppDispatch();
  const { enquiry_form_url: address, business_name } = useSettings();
  // The page has no field: the address is saved when it is made.
  const { page } = useSettingsForm({ seed: () => ({}), success: "Settings Saved Successfully" });
  const { busy, run } = useBusy(() => notify.error("Failed to save enquiry URL"));
  // A dispatched thunk resolves even when it was rejected. Here unwrap turns the rejection into a
  // throw, which skips the success notice and leaves the failure to run.
  const generate = () => run(async () => notify.success(await dispatch(generateEnquiryUrl()).unwrap()));

  return (
    <SettingsPage title="Enquiry Settings" {...page}>
      <SimpleGrid cols={2} spacing="xl">
        {address ? (
          <FormAddress address={address} />
        ) : (
          <Group align="flex-start">
            <Button disabled={busy} onClick={generate}>
              {busy ? translate("Generating...") : translate("Generate Enquiry URL")}
            </Button>
          </Group>
        )}
        <SettingsSection title="Form Lead Preview">
          <LeadPreview businessName={business_name ?? ""} />
        </SettingsSection>
      </SimpleGrid>
    </SettingsPage>
  );
}
