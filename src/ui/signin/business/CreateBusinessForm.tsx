/*
 * Collects the details of a new business, has the server create it and passes the result to the
 * install screen as navigation state. The form keeps the values and checks them by businessRules;
 * a submit that passes runs create inside useBusy, whose busy flag drives the buttons. A complete
 * pincode starts fillPlace early, and create waits for placeFilled before it reads the values. The
 * same form serves a first business and a further one, told apart by the navigation state it was
 * opened with.
 */
import { Alert, Badge, Button, Divider, Group, SimpleGrid, Stack, Text, Textarea, TextInput } from "@mantine/core";
import { useForm } from "@mantine/form";
import { type ChangeEvent, useState } from "react";
import { useLocation, useNavigate } from "react-router";
import { askHomeState } from "#ui/core/kit/dialogs/askHomeState.tsx";
import { fillPlace, placeFilled } from "#ui/core/kit/fields/fillPlace.ts";
import { capitalsInput, digitsOnly } from "#ui/core/kit/fields/inputFilters.ts";
import { requireTakenTexts } from "#ui/core/kit/fields/refusal.ts";
import { StateSelect } from "#ui/core/kit/fields/StateSelect.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { AuthLayout, PrimaryButton } from "../layout/AuthLayout.tsx";
import { paths } from "../paths.ts";
import { createBusiness } from "../session/account.ts";
import { businessRules, emptyBusiness, toBusinessDetails } from "./businessForm.ts";

/**
 * Must agree with the pincode rule in businessRules, which takes one digit from 1 to 9 and five
 * more.
 */
const PINCODE_LENGTH = 6;

export default function CreateBusinessForm() {
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  // The picker's link for a new business sends a value of true. With no state, as on a direct
  // visit, this is false, and the form shows the name field and the note about another mobile
  // number.
  const isFurther = useLocation().state?.value === true;
  // A field is checked when it loses the focus, and the whole form again on submit, where an error
  // keeps create from running.
  const form = useForm({ initialValues: emptyBusiness, validate: businessRules, validateInputOnBlur: true });
  const { busy, run } = useBusy();
  const [hasFailed, setHasFailed] = useState(false);

  // Stands after the spread input props, so it replaces the form's own onChange and must store the
  // value itself.
  function changePincode(event: ChangeEvent<HTMLInputElement>) {
    const pincode = digitsOnly(event.currentTarget.value);
    form.setFieldValue("pincode", pincode);
    // Not awaited, so typing can go on meanwhile. An edit that leaves six digits calls it again;
    // one that leaves five does not.
    if (pincode.length === PINCODE_LENGTH) fillPlace(form, pincode);
  }

  async function create() {
    requireTakenTexts();
    // Comes before getValues, so that a change made to the form during the wait is part of what is
    // sent.
    await placeFilled();
    const values = form.getValues();
    // Gets the GSTIN and the chosen state, and the state it answers with replaces the form's in
    // what is sent. A falsy answer ends create without a request or an error message, and the form
    // stays as it is.
    const home = await askHomeState(values.gstin, values.state);
    if (!home) return;
    // The form stays until the server has the business, so that a refusal loses nothing that was typed.
    const created = await dispatch(createBusiness(toBusinessDetails({ ...values, state: home.state }, isFurther)));
    // A refusal comes back as a rejected action rather than a throw, so this match decides between
    // going on and the alert. The payload becomes the state from which the install screen takes
    // its business, and replace keeps Back from returning to the submitted form.
    if (createBusiness.fulfilled.match(created))
      await navigate(paths.install, { replace: true, state: created.payload });
    else setHasFailed(true);
  }

  return (
    <AuthLayout
      width={500}
      title="Business Details"
      subtitle="Fill in the details to get started"
      above={
        <Badge color="var(--primary)" radius="xl" mb={-12}>
          {translate("Setup")}
        </Badge>
      }
    >
      <form noValidate onSubmit={form.onSubmit(() => run(create))}>
        <Stack gap="sm">
          {hasFailed && (
            <Alert color="red" py="xs">
              ⚠ {translate("Could not create business details. Please try again later.")}
            </Alert>
          )}
          {!isFurther && (
            <Alert role="note" py="xs">
              {translate(
                "If you have a business here already, it is under another mobile number. Go back, and sign in with that one.",
              )}
            </Alert>
          )}
          {!isFurther && (
            <TextInput
              autoFocus
              label={translate("Name")}
              placeholder={translate("Enter your name")}
              {...form.getInputProps("name")}
            />
          )}
          <TextInput
            required
            autoFocus={isFurther}
            label={translate("Business Name")}
            placeholder={translate("Enter your business name")}
            {...form.getInputProps("business_name")}
          />
          <Textarea
            required
            rows={2}
            label={translate("Business Address")}
            placeholder={translate("Enter your business address")}
            {...form.getInputProps("business_address")}
          />
          <SimpleGrid cols={3} spacing="sm">
            <TextInput
              required
              inputMode="numeric"
              label={translate("postalCode")}
              placeholder={translate("enterYourPincode")}
              {...form.getInputProps("pincode")}
              onChange={changePincode}
            />
            <TextInput
              label={translate("City")}
              placeholder={translate("Enter your city")}
              {...form.getInputProps("city")}
            />
            <StateSelect
              label={translate("State")}
              comboboxProps={{ position: "top-end", width: 240, shadow: "md" }}
              {...form.getInputProps("state")}
            />
          </SimpleGrid>
          <Divider label={translate("Optional Details")} labelPosition="left" mt="xs" />
          <SimpleGrid cols={2} spacing="sm">
            <TextInput
              label={translate("Referral Code")}
              placeholder={translate("Enter referral code")}
              {...capitalsInput(form.getInputProps("referral_code"))}
            />
            <TextInput
              label={translate("GSTIN")}
              placeholder={translate("Enter your GST")}
              description={translate("Without one, your bills bear no GST.")}
              {...capitalsInput(form.getInputProps("gstin"))}
            />
          </SimpleGrid>
          <Text size="xs" c="dimmed">
            <Text span inherit c="red">
              *
            </Text>{" "}
            {translate("Required fields")}
          </Text>
          <Group justify="space-between" mt="xs">
            <Button variant="default" size="md" radius={10} disabled={busy} onClick={() => navigate(-1)}>
              {translate("Back")}
            </Button>
            <PrimaryButton type="submit" fullWidth={false} loading={busy}>
              {translate("createBusiness")}
            </PrimaryButton>
          </Group>
        </Stack>
      </form>
    </AuthLayout>
  );
}
