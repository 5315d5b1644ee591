import { useInterval } from "@mantine/hooks";
import { useState } from "react";
import { edition, flavor } from "#ui/core/branding/edition.ts";
import classes from "./BrandHeroPanel.module.css";
import { heroSlides } from "./heroSlides.ts";

const SLIDE_MS = 3500;
const slides = heroSlides[flavor];

export function BrandHeroPanel() {
  const [index, setIndex] = useState(0);
  useInterval(() => setIndex((shown) => (shown + 1) % slides.length), SLIDE_MS, { autoInvoke: true });
  const slide = slides[index];

  return (
    <aside className={classes.hero}>
      <img className={classes.logo} src={edition.appLogo} alt={flavor} />
      {slide && (
        <div key={index} className={classes.slide}>
          <p className={classes.title}>
            {slide.title[0]}
            <br />
            {slide.title[1]}
          </p>
          <p className={classes.sentence}>{slide.sentence}</p>
          <ul className={classes.chips}>
            {Object.entries(slide.chips).map(([label, ChipIcon]) => (
              <li key={label}>
                <ChipIcon size={18} stroke={1.6} /> {label}
              </li>
            ))}
          </ul>
        </div>
      )}
    </aside>
  );
}
