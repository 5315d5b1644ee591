import { createSlice, type PayloadAction } from "@reduxjs/toolkit";
import type { CartItem } from "#shared/gst/voucherLine.ts";
import { selectorOf } from "#ui/core/store/hooks.ts";
import type { Bill } from "#ui/vouchers/index.ts";

export type CounterScreen = "keyboard" | "touch" | "quickBill";

/** One open bill, with all that must come back when its tab does. */
export interface PosBillTab {
  id: string;
  bill: Bill;
  allowPriceEdit: boolean;
  /** The line whose goods were named last. Null behind a code that no goods have. */
  namedKey?: number | null;
  /** What was typed, but named no goods. The save asks about it. */
  missed: string[];
  /** Typed for its customer, but nobody was chosen before the next bill began. The save asks about it too. */
  halfName: string;
}

/** The amount received, while it is typed. Without a text, the bill's own stands there, and gives way to the first digit. */
export interface Capture {
  text: string | null;
}

export interface Counter {
  screen: CounterScreen;
  tabs: PosBillTab[];
  activeTabId: string;
  capture: Capture | null;
  partyPickerOpen: boolean;
  /** What is on its way to a bill, such as its party or its number. A save waits for it. */
  arriving: Promise<unknown>;
  /** The save that is running. It answers null if it fails. */
  saving: Promise<unknown> | null;
  /** Scanned while a save ran, or typed and missed: they belong to the next customer. */
  waitingItems: (CartItem | string)[];
  /** Why the last save failed. */
  error: string;
}

/** Null while no point-of-sale screen is open. Its rules are the plain functions beside this file. */
export const counterSlice = createSlice({
  name: "posCounter",
  initialState: null as Counter | null,
  reducers: { counterChanged: (_, { payload }: PayloadAction<Counter | null>) => payload },
});

export const { counterChanged } = counterSlice.actions;
export const selectCounter = selectorOf(counterSlice);
