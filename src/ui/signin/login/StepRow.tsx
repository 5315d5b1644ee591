/*
 * Shows which sign-in step is current; `undefined` removes an attribute altogether, whereas a
 * false `data-reached` would still be present as "false".
 */
import { translate } from "#ui/i18n/index.ts";
import classes from "./login.module.css";

export function StepRow({ isOtpOpen }: { isOtpOpen: boolean }) {
  return (
    <ol className={classes.steps}>
      <li data-reached aria-current={isOtpOpen ? undefined : "step"}>
        <span>1</span> {translate("Mobile Number")}
      </li>
      <li data-reached={isOtpOpen || undefined} aria-current={isOtpOpen ? "step" : undefined}>
        <span>2</span> {translate("Verify OTP")}
      </li>
    </ol>
  );
}
