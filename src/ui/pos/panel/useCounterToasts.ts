import "./counterToasts.css";
import { useEffect } from "react";
import type { CounterScreen } from "../engine/counterSlice.ts";

/** A counter has no room to spare but in its title bar. While it is open the toasts stand there, one over the other. */
export function useCounterToasts(screen: CounterScreen): void {
  useEffect(() => {
    document.body.dataset.counterToasts = screen;
    return () => void delete document.body.dataset.counterToasts;
  }, [screen]);
}
