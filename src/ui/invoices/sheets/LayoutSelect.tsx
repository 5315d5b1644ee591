/*
 * Lets the user pick one of several sheet layouts and keeps the choice in the store, where
 * `useChosenLayout` matches it against the layouts a screen offers.
 */
import { type BoxProps, Select } from "@mantine/core";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { chooseLayout, type LayoutFlag, useLayoutChoice } from "./layoutChoice.ts";

interface NamedLayout {
  flag: LayoutFlag;
  title: string;
}

/**
 * At least one layout is required, so the fallback to the first one always finds something.
 */
type Layouts<Layout> = readonly [Layout, ...Layout[]];

/** The chosen one of these layouts; the first when the choice is none of them. */
export function useChosenLayout<Layout extends NamedLayout>(layouts: Layouts<Layout>): Layout {
  const chosen = useLayoutChoice();
  return layouts.find(({ flag }) => flag === chosen) ?? layouts[0];
}

export function LayoutSelect({ layouts, ml }: { layouts: Layouts<NamedLayout> } & Pick<BoxProps, "ml">) {
  const dispatch = useAppDispatch();
  // The box shows the fallback without storing it, and an emptied choice is not dispatched.
  return (
    <Select
      w={130}
      ml={ml}
      aria-label={translate("Layout")}
      data={layouts.map(({ flag, title }) => ({ value: flag, label: translate(title) }))}
      value={useChosenLayout(layouts).flag}
      onChange={(flag) => flag && dispatch(chooseLayout(flag))}
    />
  );
}
