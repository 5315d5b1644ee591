/*
 * Takes the six-digit code and offers a new one after a wait. The step holds only the typed digits
 * and the countdown; verifying and resending belong to the parent. A new countdown begins only
 * when the parent removes this step and shows it again.
 */
import { Anchor, Group, Stack, Text, TextInput } from "@mantine/core";
import { useInterval } from "@mantine/hooks";
import { type SyntheticEvent, useState } from "react";
import { digitsOnly } from "#ui/core/kit/fields/inputFilters.ts";
import { translate } from "#ui/i18n/index.ts";
import { PrimaryButton } from "../layout/AuthLayout.tsx";
import classes from "./login.module.css";

const OTP_LENGTH = 6;
const RESEND_SECONDS = 120;

function TimerRow({ onResend }: { onResend(): void }) {
  const [seconds, setSeconds] = useState(RESEND_SECONDS);
  // Each tick works from the latest value, not the one seen when the interval was set up. It stops
  // at 0, after 120 ticks, and the zero is what swaps the countdown for the resend button.
  useInterval(() => setSeconds((left) => Math.max(0, left - 1)), 1000, { autoInvoke: true });

  if (seconds === 0) {
    return (
      <Anchor component="button" type="button" fw={600} mr="auto" onClick={onResend}>
        🔁 {translate("Resend OTP")}
      </Anchor>
    );
  }
  return (
    <Group justify="space-between">
      <Text c="dimmed">
        {translate("Resend in")} {seconds}s
      </Text>
      <Text c="green.9" fw={600}>
        ✓ {translate("OTP sent")}
      </Text>
    </Group>
  );
}

interface OtpStepProps {
  phone: string;
  onVerify(otp: string): void;
  onResend(): void;
}

export function OtpStep({ phone, onVerify, onResend }: OtpStepProps) {
  const [otp, setOtp] = useState("");
  // Counting characters is enough, since the field's handler keeps digits only and cuts them to
  // six.
  const isComplete = otp.length === OTP_LENGTH;

  function submit(event: SyntheticEvent) {
    event.preventDefault();
    // The parent is thus never given a shorter code, whatever triggers the submit.
    if (isComplete) onVerify(otp);
  }

  return (
    <form onSubmit={submit}>
      <Stack className={classes.otpBox} gap="sm" mb="lg">
        <Text c="dimmed">
          {translate("OTP sent to")}{" "}
          <Text span fw={700} c="var(--primary)">
            +91 {phone}
          </Text>
        </Text>
        <TextInput
          autoFocus
          size="md"
          radius={10}
          label={translate("6-Digit OTP")}
          placeholder="• • • • • •"
          inputMode="numeric"
          autoComplete="one-time-code"
          value={otp}
          // The whole message may be pasted, and goes on after the code.
          onChange={(event) => setOtp(digitsOnly(event.currentTarget.value).slice(0, OTP_LENGTH))}
        />
        <TimerRow onResend={onResend} />
      </Stack>
      <PrimaryButton type="submit" disabled={!isComplete}>
        {translate("Verify & Sign In →")}
      </PrimaryButton>
    </form>
  );
}
