import classes from "./login.module.css";

export function StepRow({ isOtpOpen }: { isOtpOpen: boolean }) {
  return (
    <ol className={classes.steps}>
      <li data-reached aria-current={isOtpOpen ? undefined : "step"}>
        <span>1</span> Mobile Number
      </li>
      <li data-reached={isOtpOpen || undefined} aria-current={isOtpOpen ? "step" : undefined}>
        <span>2</span> Verify OTP
      </li>
    </ol>
  );
}
