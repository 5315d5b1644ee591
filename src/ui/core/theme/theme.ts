import { createTheme, darken, lighten, type MantineColorsTuple, type OptionsFilter } from "@mantine/core";
import type { KeyboardEvent } from "react";
import { matchKey } from "#shared/values/identifiers.ts";
import { edition } from "../branding/edition.ts";
import { chooseByLetter } from "../kit/fields/chooseByLetter.ts";
import { clearButton } from "../kit/fields/clearButton.ts";

function shadesOf(color: string): MantineColorsTuple {
  const light = (amount: number) => lighten(color, amount);
  const dark = (amount: number) => darken(color, amount);
  return [
    light(0.93),
    light(0.86),
    light(0.72),
    light(0.55),
    light(0.36),
    light(0.18),
    color,
    dark(0.12),
    dark(0.24),
    dark(0.36),
  ];
}

const fontFamily = '"Noto Sans", "Noto Sans Tamil", "Noto Sans Indic", sans-serif';

/** A box of 17 pixels, in the middle of the first line of its label. */
const besideLabel = { inner: { marginTop: "calc((var(--label-lh) - 17px) / 2)" } };

/** A menu hears Escape only once it has taken the keyboard from its button. */
function closeByEscape({ key, currentTarget }: KeyboardEvent<HTMLElement>): void {
  if (key === "Escape" && currentTarget.ariaExpanded === "true") currentTarget.click();
}

/** Asked for with each field that is drawn, since the language can change. */
const withClearButton = () => ({ clearButtonProps: clearButton() });

/** Between a list and its field, and the edge of the window. */
const LIST_MARGIN = 8;

/** An on-screen keyboard covers a part of the window, which keeps its height. */
const isKeyboardUp = () => visualViewport !== null && visualViewport.height < innerHeight - 1;

interface OpenList {
  availableHeight: number;
  rects: { reference: { y: number } };
  elements: { floating: HTMLElement };
}

/**
 * Once a keyboard is up, a list that asks for the room above its field moves there. One that is still hidden is left alone:
 * made to fit below its field, it would stay there, however little room there is.
 */
function fitIntoWindow({ availableHeight, rects, elements: { floating } }: OpenList): void {
  const above = isKeyboardUp() ? rects.reference.y - 2 * LIST_MARGIN : 0;
  floating.style.maxHeight = floating.checkVisibility() ? `${Math.max(availableHeight, above)}px` : "";
}

let marked: HTMLElement | null = null;

/** What the arrow keys have marked in a list is on show as if it were chosen, and so it is once the list is left. */
const takesMark = {
  onKeyUp({ key, target }: KeyboardEvent) {
    const id = key.startsWith("Arrow") && target instanceof Element && target.getAttribute("aria-activedescendant");
    marked = id ? document.getElementById(id) : null;
  },
  onBlurCapture() {
    // What is chosen already would be taken off a list of several.
    if (marked?.matches("[data-combobox-selected]:not([data-combobox-active])")) marked.click();
    marked = null;
  },
};

/** The library's own search tells one keyboard's letters from another's. */
const filter: OptionsFilter = ({ options, search }) =>
  options.filter((option) => "group" in option || matchKey(option.label).includes(matchKey(search)));

export const theme = createTheme({
  colors: {
    brand: shadesOf(edition.brandColor),
    // White can be read on each of these, unlike on the library's own.
    red: shadesOf("#D32F2F"),
    green: shadesOf("#237A35"),
    orange: shadesOf("#C2410C"),
    yellow: shadesOf("#9A6700"),
  },
  primaryColor: "brand",
  defaultRadius: 6,
  cursorType: "pointer",
  respectReducedMotion: true,
  fontFamily,
  fontSizes: { xs: "12px", sm: "13px", md: "14px", lg: "16px", xl: "20px" },
  spacing: { xs: "6px", sm: "10px", md: "14px", lg: "20px", xl: "28px" },
  headings: {
    fontFamily,
    fontWeight: "600",
    sizes: { h1: { fontSize: "24px" }, h2: { fontSize: "18px" }, h3: { fontSize: "15px" }, h4: { fontSize: "13px" } },
  },
  components: {
    Text: { defaultProps: { size: "sm" } },
    Anchor: { defaultProps: { size: "sm" } },
    Paper: { defaultProps: { radius: 8 } },
    ActionIcon: { defaultProps: { variant: "subtle", color: "gray" } },
    Badge: { defaultProps: { variant: "light", radius: "sm", tt: "none", fw: 600 } },
    Checkbox: {
      vars: () => ({ root: { "--checkbox-size": "17px" } }),
      styles: besideLabel,
      defaultProps: { radius: 4 },
    },
    Radio: { vars: () => ({ root: { "--radio-size": "17px" } }), styles: besideLabel },
    // The library centres it by the movement that it comes in with, which reduced motion leaves out.
    Button: { styles: { loader: { transform: "translate(-50%, -50%)" } } },
    // The ring stays inside the tab, where the title bar of a dialog cannot cover it.
    Tabs: { styles: { tab: { outlineOffset: -2 } } },
    Tooltip: {
      defaultProps: { withArrow: true, openDelay: 300, events: { hover: true, focus: false, touch: true } },
    },
    HoverCard: { defaultProps: { events: { touch: true } } },
    // Where a list fits on neither side of its field, it takes the one with more room.
    Combobox: {
      defaultProps: {
        middlewares: {
          flip: { fallbackStrategy: "bestFit" },
          size: { padding: LIST_MARGIN, apply: fitIntoWindow },
        },
      },
    },
    // A list keeps its side of the field, unless an on-screen keyboard has come up there.
    Popover: { defaultProps: () => ({ preventPositionChangeWhenVisible: !isKeyboardUp() }) },
    Menu: { defaultProps: { shadow: "md" } },
    MenuTarget: { defaultProps: { onKeyDown: closeByEscape } },
    Select: {
      defaultProps: () => ({
        allowDeselect: false,
        checkIconPosition: "right",
        comboboxProps: { shadow: "md" },
        filter,
        ...takesMark,
        onKeyDownCapture: chooseByLetter,
        ...withClearButton(),
      }),
    },
    NativeSelect: { defaultProps: { onKeyDownCapture: chooseByLetter } },
    // A click elsewhere would take the mark off before the list is left, which closes it too.
    MultiSelect: { defaultProps: { ...takesMark, comboboxProps: { closeOnClickOutside: false } } },
    DateInput: { defaultProps: withClearButton },
    DatePickerInput: { defaultProps: withClearButton },
    InputWrapper: { defaultProps: { inputWrapperOrder: ["label", "input", "description", "error"] } },
  },
});
