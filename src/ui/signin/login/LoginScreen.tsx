/*
 * Signs a user in by phone number and one-time code, in two steps that share this screen's state.
 * Submitting the number requests a code and, on success, opens the OTP step; the code typed there
 * goes to `verify`. What follows depends on the businesses returned: none leads to creating one,
 * several lead to the picker, and a single one is entered at once. Both requests go through `run`,
 * and its `busy` flag makes the number read-only and covers the OTP step.
 */
import { Anchor, Loader, Overlay, Stack, Text, TextInput } from "@mantine/core";
import { type SyntheticEvent, useState } from "react";
import { useNavigate } from "react-router";
import { serverAwayMessage } from "#shared/errors.ts";
import { PHONE_PATTERN, phoneDigits } from "#shared/values/identifiers.ts";
import { edition } from "#ui/core/branding/edition.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { checkOnline } from "#ui/core/server/online.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { AuthLayout, PrimaryButton, PrivacyNote } from "../layout/AuthLayout.tsx";
import { paths } from "../paths.ts";
import { requestOtp, verifyOtp } from "../session/account.ts";
import { enterBusiness, lastPhone } from "../session/enterBusiness.ts";
import classes from "./login.module.css";
import { OtpStep } from "./OtpStep.tsx";
import { StepRow } from "./StepRow.tsx";

/**
 * Asked before each request, so that an unreachable server is reported as such and not as a failed
 * registration or code.
 */
async function isServerReachable(): Promise<boolean> {
  const isOnline = await checkOnline();
  if (!isOnline) notify.error(serverAwayMessage);
  return isOnline;
}

function VerifyingCover() {
  return (
    <Overlay center role="status" color="#fff" backgroundOpacity={0.94}>
      <Stack align="center" gap="xs">
        <Loader color="var(--primary)" mb="sm" />
        <Text size="lg" fw={600}>
          {translate("Verifying your account")}
        </Text>
        <Text c="dimmed">{translate("Please wait a moment…")}</Text>
      </Stack>
    </Overlay>
  );
}

export default function LoginScreen() {
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const { busy, run } = useBusy();
  const [phone, setPhone] = useState(lastPhone);
  const [isPhoneRefused, setIsPhoneRefused] = useState(false);
  const [isOtpOpen, setIsOtpOpen] = useState(false);

  async function sendOtp() {
    if (!(await isServerReachable())) return;
    // No request is sent for a malformed number; the field shows the error until it is next
    // changed.
    if (!PHONE_PATTERN.test(phone)) return setIsPhoneRefused(true);
    // Matters for a resend: closing the step discards the old code and countdown, so the step that
    // opens on success starts empty and with the full wait.
    setIsOtpOpen(false);
    // A dispatched thunk resolves even when its request fails, so the outcome is read from the
    // returned action and not caught as an exception.
    if (requestOtp.fulfilled.match(await dispatch(requestOtp(phone)))) setIsOtpOpen(true);
    else notify.error("Registration failed. Please try again later");
  }

  async function verify(otp: string) {
    if (!(await isServerReachable())) return;
    const verified = await dispatch(verifyOtp({ phone, otp }));
    if (verifyOtp.fulfilled.match(verified)) {
      const [first, ...others] = verified.payload;
      if (!first) return navigate(paths.createBusiness);
      if (others.length > 0) return navigate(paths.picker);
      // If the business cannot be entered, control falls through to the end, which closes the OTP
      // step just as a refused code does, and the user is back at the number.
      if (await dispatch(enterBusiness(first))) return navigate(edition.homePath);
    } else notify.error("OTP verification failed. Please try again later.");
    setIsOtpOpen(false);
  }

  function submitPhone(event: SyntheticEvent) {
    // Otherwise the browser would submit the form itself and reload the page.
    event.preventDefault();
    void run(sendOtp);
  }

  // Going back makes the number editable and drops any code typed so far. The explicit button type
  // keeps a click from submitting the form around it.
  const changeButton = (
    <Anchor component="button" type="button" fw={600} onClick={() => setIsOtpOpen(false)}>
      {translate("Change")}
    </Anchor>
  );

  return (
    <AuthLayout
      above={<StepRow isOtpOpen={isOtpOpen} />}
      title={isOtpOpen ? "Enter your OTP" : "Welcome back!"}
      subtitle={
        isOtpOpen
          ? `${translate("We've sent a 6-digit OTP to")} +91 ${phone}`
          : `${translate("Sign in to your")} ${edition.title} ${translate("account")}`
      }
    >
      <form onSubmit={submitPhone}>
        <TextInput
          // Drawn afresh for each step, so that it has the focus again whenever it may be typed in.
          key={String(isOtpOpen)}
          autoFocus
          size="md"
          radius={10}
          type="tel"
          onFocus={(event) => event.currentTarget.select()}
          label={translate("Mobile Number")}
          placeholder={translate("Enter 10-digit mobile number")}
          leftSection={<span className={classes.prefix}>+91</span>}
          leftSectionWidth={54}
          styles={{ input: { paddingLeft: 66 } }}
          rightSection={isOtpOpen && changeButton}
          rightSectionWidth={76}
          readOnly={isOtpOpen || busy}
          error={isPhoneRefused && `⚠ ${translate("Please enter the phone number")}`}
          value={phone}
          onChange={(event) => {
            setPhone(phoneDigits(event.currentTarget.value));
            setIsPhoneRefused(false);
          }}
        />
        {!isOtpOpen && (
          <PrimaryButton type="submit" mt="lg" disabled={busy}>
            {translate(busy ? "Sending OTP…" : "Get OTP →")}
          </PrimaryButton>
        )}
      </form>
      {isOtpOpen && <OtpStep phone={phone} onVerify={(otp) => run(() => verify(otp))} onResend={() => run(sendOtp)} />}
      <PrivacyNote>
        {translate(
          'By clicking "Get OTP", you agree to our User Agreement and Privacy Policy. We prioritize your privacy while safeguarding your personal information.',
        )}
      </PrivacyNote>
      {isOtpOpen && busy && <VerifyingCover />}
    </AuthLayout>
  );
}
