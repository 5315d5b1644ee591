import { useRef } from "react";
import { useLocation } from "react-router";
import { useMayOpen } from "#ui/core/routing/useMayOpen.ts";
import { useNavigateFromHere } from "#ui/core/routing/useNavigateFromHere.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { shownServiceInvoice, type ViewState, viewPath } from "#ui/vouchers/index.ts";

/**
 * Goes to a service invoice's view, from which Back leads here. Throws, and stays, when the invoice cannot be shown. Of two
 * that are chosen one after the other, the second is opened.
 */
export function useOpenInvoice(): (id: number) => Promise<void> {
  const dispatch = useAppDispatch();
  const navigate = useNavigateFromHere();
  const mayOpen = useMayOpen();
  const { pathname } = useLocation();
  const chosen = useRef<number>(null);
  return async (id) => {
    const path = viewPath("sales_invoice", id);
    if (!mayOpen(path)) throw new Error("You do not have permission to do this.");
    if (chosen.current === id) return;
    chosen.current = id;
    try {
      await dispatch(shownServiceInvoice.fetch(id)).unwrap();
      const state: ViewState = { isServiceInvoice: true, returnTo: pathname };
      if (chosen.current === id) await navigate(path, { state });
    } finally {
      if (chosen.current === id) chosen.current = null;
    }
  };
}
