/*
 * Leads the user through a series of illustrated steps, whose content and wording are picked by
 * `flavor` once, when the module loads. `Tour` holds the index of the current step as its only
 * state. The sidebar, the text, the preview and the buttons all follow from that index, and clicks
 * change it through `goTo`. Only the main button of the last step calls `onFinish`.
 */
import { Button, Group, Text, Title } from "@mantine/core";
import { useState } from "react";
import { edition, flavor } from "#ui/core/branding/edition.ts";
import { billingOnboardingSteps, clubOnboardingSteps, type TourStep } from "./steps.ts";
import classes from "./Tour.module.css";

/**
 * Each flavor needs an entry here: the destructuring below runs on loading and would throw on
 * `undefined`. The keys of `states` must match what `stateOf` returns.
 */
const tours = {
  vestramolin: { steps: clubOnboardingSteps, states: { done: "✓ Done", current: "In progress", ahead: "Upcoming" } },
  zentrova: {
    steps: billingOnboardingSteps,
    states: { done: "✓ Completed", current: "Viewing now", ahead: "Coming up" },
  },
};

const { steps, states } = tours[flavor];
const lastIndex = steps.length - 1;

function Sidebar({ current, goTo }: { current: number; goTo(index: number): void }) {
  // Position alone decides, not what was really viewed. With `current` at 2, steps 0 and 1 are
  // done, 2 is current and 3 onwards lie ahead; going back to 0 puts 1 and 2 ahead again. The
  // result serves both as the `data-state` attribute and as the key to the label.
  const stateOf = (index: number) => (index < current ? "done" : index === current ? "current" : "ahead");
  return (
    <nav className={classes.sidebar}>
      <img className={classes.logo} src={edition.appLogo} alt={edition.title} />
      {steps.map(({ nav, icon: StepIcon }, index) => (
        <button
          key={nav}
          type="button"
          className={classes.step}
          data-state={stateOf(index)}
          onClick={() => goTo(index)}
        >
          <StepIcon size={22} stroke={1.6} />
          <span>
            {nav}
            <small>{states[stateOf(index)]}</small>
          </span>
        </button>
      ))}
      <footer className={classes.progress}>
        {steps.map(({ nav }, index) => (
          <button
            key={nav}
            type="button"
            aria-label={`Step ${index + 1}`}
            data-state={stateOf(index)}
            onClick={() => goTo(index)}
          />
        ))}
        <span>
          {current + 1} of {steps.length}
        </span>
      </footer>
    </nav>
  );
}

/**
 * `features` maps each label to its icon component, so a label can occur only once within a step
 * and can serve as the list key.
 */
function StepText({ step }: { step: TourStep }) {
  return (
    <div className={classes.arriving}>
      <span className={classes.badge}>{step.badge}</span>
      <Title order={1} className={classes.title}>
        {step.title}
      </Title>
      <Text fz={15} lh={1.65} c="dimmed">
        {step.description}
      </Text>
      <ul className={classes.features}>
        {Object.entries(step.features).map(([label, FeatureIcon]) => (
          <li key={label}>
            <FeatureIcon size={16} color="var(--tour-bright)" /> {label}
          </li>
        ))}
      </ul>
    </div>
  );
}

export default function Tour({ onFinish }: { onFinish(): void }) {
  const [current, goTo] = useState(0);
  const step = steps[current];
  const isLast = current === lastIndex;
  // Covers an empty list of steps, where `lastIndex` is -1 and `steps[0]` is undefined. It has to
  // stay below `useState`, as hooks must run on every render.
  if (!step) return null;

  // The buttons keep the index in range: Back is absent at 0, and on the last step the main button
  // finishes instead of adding 1. Skip jumps to the last step and does not finish the tour. Using
  // `current` as key makes React rebuild the text and the preview at each step; without it,
  // elements would be reused and state inside them could carry over.
  return (
    <div className={classes.tour} data-edition={flavor}>
      <Sidebar current={current} goTo={goTo} />
      <main className={classes.main}>
        {!isLast && (
          <Button className={classes.skip} variant="default" radius="xl" onClick={() => goTo(lastIndex)}>
            Skip
          </Button>
        )}
        <div>
          <StepText key={current} step={step} />
          <Group gap="sm">
            {current > 0 && (
              <Button variant="default" size="md" radius={10} onClick={() => goTo(current - 1)}>
                ← Back
              </Button>
            )}
            <Button
              className={classes.next}
              size="md"
              radius={10}
              onClick={isLast ? onFinish : () => goTo(current + 1)}
            >
              {isLast ? "Get Started" : "Next →"}
            </Button>
          </Group>
        </div>
        <div key={current} className={`${classes.preview} ${classes.arriving}`} aria-hidden>
          <step.preview />
        </div>
      </main>
    </div>
  );
}
