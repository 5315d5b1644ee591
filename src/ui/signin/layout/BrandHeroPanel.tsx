/*
 * Shows the logo and a rotating set of slides for the running edition. A timer started on mount
 * moves the index, and the slide at that index is drawn with its chips.
 */
import { useInterval } from "@mantine/hooks";
import { useState } from "react";
import { edition, flavor } from "#ui/core/branding/edition.ts";
import { translate } from "#ui/i18n/index.ts";
import classes from "./BrandHeroPanel.module.css";
import { heroSlides } from "./heroSlides.ts";

const SLIDE_MS = 3500;
const slides = heroSlides[flavor];

export function BrandHeroPanel() {
  const [index, setIndex] = useState(0);
  // Wraps at the end: with five slides, 4 + 1 gives 0.
  useInterval(() => setIndex((shown) => (shown + 1) % slides.length), SLIDE_MS, { autoInvoke: true });
  const slide = slides[index];

  // The index as key makes React mount a fresh slide element at each change.
  return (
    <aside className={classes.hero}>
      <img className={classes.logo} src={edition.appLogo} alt={flavor} />
      {slide && (
        <div key={index} className={classes.slide}>
          <p className={classes.title}>{translate(slide.title)}</p>
          <p className={classes.sentence}>{translate(slide.description)}</p>
          <ul className={classes.chips}>
            {slide.chips.map(({ label, icon: ChipIcon }) => (
              <li key={label}>
                <ChipIcon size={18} stroke={1.6} /> {translate(label)}
              </li>
            ))}
          </ul>
        </div>
      )}
    </aside>
  );
}
