import { useCallback, useEffect, useRef } from "react";
import { type NavigateOptions, type To, useNavigate } from "react-router";

/**
 * For what follows a save or another answer that takes its time: whoever has gone on to another screen meanwhile stays
 * there.
 */
export function useNavigateFromHere() {
  const navigate = useNavigate();
  const isHere = useRef(false);
  useEffect(() => {
    isHere.current = true;
    return () => {
      isHere.current = false;
    };
  }, []);
  return useCallback(
    async (to: To, options?: NavigateOptions) => {
      if (isHere.current) await navigate(to, options);
    },
    [navigate],
  );
}
