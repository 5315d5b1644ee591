/*
 * Draws a quantity between a minus and a plus button. It keeps no count and sets no lower limit,
 * so the caller decides what a tap does, such as removing the line at the last unit.
 */
import type { MouseEvent } from "react";
import { translate } from "#ui/i18n/index.ts";
import classes from "./touch.module.css";

interface StepperProps {
  /** The product's name, for assistive tools. */
  name: string;
  quantity: number;
  onDecrease(event: MouseEvent): void;
  onIncrease(): void;
}

export function Stepper({ name, quantity, onDecrease, onIncrease }: StepperProps) {
  return (
    <div className={classes.stepper}>
      <button type="button" aria-label={`${translate("Decrease")} ${name}`} onClick={onDecrease}>
        −
      </button>
      <span>{quantity}</span>
      <button type="button" aria-label={`${translate("Increase")} ${name}`} onClick={onIncrease}>
        +
      </button>
    </div>
  );
}
