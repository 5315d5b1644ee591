import "./counterToasts.css";
import { useEffect } from "react";

/** A counter has no room to spare but in its title bar. While it is open the toasts stand there, one over the other. */
export function useCounterToasts(place: "middle" | "end"): void {
  useEffect(() => {
    document.body.dataset.counterToasts = place;
    return () => void delete document.body.dataset.counterToasts;
  }, [place]);
}
