import { lazy, type ReactNode, Suspense, useState } from "react";

const Tour = lazy(() => import("./Tour.tsx"));
const DONE_KEY = "onboardingDone";

/** Shows the edition's tour in place of the application until it has once been taken to its end. */
export function TourGate({ children }: { children: ReactNode }) {
  const [isDone, setIsDone] = useState(() => Boolean(localStorage.getItem(DONE_KEY)));
  if (isDone) return children;

  function finish() {
    localStorage.setItem(DONE_KEY, "true");
    setIsDone(true);
  }

  return (
    <Suspense>
      <Tour onFinish={finish} />
    </Suspense>
  );
}
