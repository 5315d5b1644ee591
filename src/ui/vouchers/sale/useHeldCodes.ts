import { useEffect, useEffectEvent, useState } from "react";

/** Keeps the codes that are scanned before the catalogue has arrived. They are then taken in order. */
export function useHeldCodes(hasArrived: boolean, take: (code: string) => void) {
  const [held, setHeld] = useState<string[]>([]);

  const takeFirst = useEffectEvent(() => {
    setHeld((codes) => codes.slice(1));
    if (held[0]) take(held[0]);
  });

  // One code for each drawing, so that each is added to the bill with the codes before it.
  useEffect(() => {
    if (!hasArrived || held.length === 0) return;
    const timer = setTimeout(takeFirst);
    return () => clearTimeout(timer);
  }, [hasArrived, held]);

  return { hold: (code: string) => setHeld((codes) => [...codes, code]), isHolding: held.length > 0 };
}
