import { type ReactNode, useEffect, useState } from "react";
import { Navigate, Outlet } from "react-router";
import { edition } from "../branding/edition.ts";
import { api } from "../bridge.ts";
import { type Access, selectIsInBusiness, selectIsSignedIn, selectMayAccess } from "../session/selectors.ts";
import { useAppSelector } from "../store/hooks.ts";

const SIGN_IN_PATH = "/auth/register";

export function SignedIn() {
  return useAppSelector(selectIsSignedIn) ? <Outlet /> : <Navigate to={SIGN_IN_PATH} replace />;
}

/** Lets through a signed-in user whose business has its database on this terminal. */
export function ProtectedRoute() {
  const isInBusiness = useAppSelector(selectIsInBusiness);
  const [hasDatabase, setHasDatabase] = useState<boolean>();
  // A failure to look says nothing of the database, and must not lead to the sign-in.
  useEffect(() => void api.hasCurrentTenant().then(setHasDatabase, () => setHasDatabase(true)), []);

  if (!isInBusiness || hasDatabase === false) return <Navigate to={SIGN_IN_PATH} replace />;
  return hasDatabase ? <Outlet /> : null;
}

export function Permitted({ access, children }: { access: Access & { refusedTo?: string }; children: ReactNode }) {
  return useAppSelector(selectMayAccess)(access) ? children : <Navigate to={access.refusedTo ?? "/"} replace />;
}

export function Landing() {
  return <Navigate to={useAppSelector(selectIsInBusiness) ? edition.homePath : SIGN_IN_PATH} replace />;
}
