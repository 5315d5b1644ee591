import { useCallback, useEffect, useRef } from "react";
import { type NavigateOptions, type To, useNavigate, useNavigation } from "react-router";

/**
 * For what follows a save or another answer that takes its time: whoever has gone on to another screen meanwhile stays
 * there.
 */
export function useNavigateFromHere() {
  const navigate = useNavigate();
  // The screen stays until the next one has loaded.
  const isLeaving = useNavigation().state !== "idle";
  const isHere = useRef(false);
  useEffect(() => {
    isHere.current = !isLeaving;
    return () => {
      isHere.current = false;
    };
  }, [isLeaving]);
  return useCallback(
    async (to: To, options?: NavigateOptions) => {
      if (isHere.current) await navigate(to, options);
    },
    [navigate],
  );
}
