import { useLocation, useNavigate } from "react-router";
import { useMayOpen } from "#ui/core/routing/useMayOpen.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { shownServiceInvoice, type ViewState, viewPath } from "#ui/vouchers/index.ts";

/** Goes to a service invoice's view, from which Back leads here. Throws, and stays, when the invoice cannot be shown. */
export function useOpenInvoice(): (id: number) => Promise<void> {
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const mayOpen = useMayOpen();
  const { pathname } = useLocation();
  return async (id) => {
    const path = viewPath("sales_invoice", id);
    if (!mayOpen(path)) throw new Error("You do not have permission to do this.");
    await dispatch(shownServiceInvoice.fetch(id)).unwrap();
    await navigate(path, { state: { isServiceInvoice: true, returnTo: pathname } satisfies ViewState });
  };
}
