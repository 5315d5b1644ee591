import { useLayoutEffect, useRef, useState } from "react";
import { useNavigationGuard } from "../routing/useNavigationGuard.ts";
import { isAlreadySaved } from "../server/apiRequest.ts";
import { confirmDiscard } from "./dialogs/confirm.tsx";
import { enterFault, requireTakenTexts } from "./fields/refusal.ts";
import { useBusy } from "./useBusy.ts";

export interface FormLife {
  /** Whoever leaves is asked first while this is true. A function is called only then. */
  isDirty?: boolean | (() => boolean);
  /** Asks those who go elsewhere, and answers whether they may; by default, whether to discard. */
  ask?(): Promise<boolean>;
  /** Shows why a save failed; by default as a toast. */
  onFailure?(reason: string): void;
}

/** What a form does, be it in a dialog or a screen: it asks what its fields refuse, saves once, and holds back whoever leaves. */
export function useFormLife({ isDirty = false, ask, onFailure }: FormLife) {
  const { busy, run } = useBusy(onFailure);
  const [isSaved, setSaved] = useState(false);
  const isUnsaved = () => !isSaved && (typeof isDirty === "function" ? isDirty() : isDirty);
  // The end is often itself a move to another screen.
  const hasEnded = useRef(false);
  const [refused, setRefused] = useState<{ form?: ParentNode } | null>(null);
  useNavigationGuard(() => !busy && !hasEnded.current && isUnsaved(), ask);

  // The form has marked its fields by then.
  useLayoutEffect(() => {
    if (refused) enterFault(refused.form);
  }, [refused]);

  function end(close: () => unknown) {
    hasEnded.current = true;
    return close();
  }

  return {
    busy,
    /** Another save would enter a second record next to the one that the user has just been told of. */
    isSaved,
    end,
    /** Never runs twice at once. What the work throws is shown. */
    save: (work: () => unknown, form?: ParentNode) =>
      run(async () => {
        if (isSaved || hasEnded.current) return;
        requireTakenTexts(form);
        const keyboard = document.activeElement;
        try {
          await work();
        } catch (error) {
          setSaved(isAlreadySaved(error));
          throw error;
        } finally {
          // Whoever has gone on to another field meanwhile stays there. A button that is busy has no keyboard.
          if ([keyboard, document.body].includes(document.activeElement)) setRefused({ form });
        }
      }),
    async cancel(close: () => unknown) {
      if (!busy && (!isUnsaved() || (await confirmDiscard()))) await end(close);
    },
  };
}
