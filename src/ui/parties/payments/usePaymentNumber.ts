import { useEffect, useState } from "react";
import type { PaymentType } from "#shared/documents/voucherTypes.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { getPaymentNumber } from "./actions.ts";

/** Reserves the number of a new payment. A payment that is saved without one gets the next from the back end. */
export function usePaymentNumber(type: PaymentType): string | undefined {
  const dispatch = useAppDispatch();
  const [number, setNumber] = useState<string>();
  useEffect(() => {
    dispatch(getPaymentNumber(type))
      .unwrap()
      .then(setNumber, () => notify.error("Error while getting payment number. Please try again later."));
  }, [dispatch, type]);
  return number;
}
