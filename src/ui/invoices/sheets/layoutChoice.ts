import { createSlice, type PayloadAction } from "@reduxjs/toolkit";
import { selectorOf, useAppSelector } from "#ui/core/store/hooks.ts";

export type LayoutFlag = `invoice_${1 | 2 | 3 | 4 | 5}`;

/** The layout in which sheets are drawn. It is no business setting, and lasts until the program closes. */
export const layoutChoice = createSlice({
  name: "invoicesType",
  initialState: { flag: "invoice_1" as LayoutFlag },
  reducers: {
    chooseLayout: (_, { payload }: PayloadAction<LayoutFlag>) => ({ flag: payload }),
  },
});

export const { chooseLayout } = layoutChoice.actions;

const selectChoice = selectorOf(layoutChoice);

export const useLayoutChoice = (): LayoutFlag => useAppSelector(selectChoice).flag;
