import { useEffect, useEffectEvent } from "react";
import { useLocation, useNavigate } from "react-router";
import type { TenantEntry } from "#ui/core/session/authSlice.ts";
import { selectIsInBusiness, selectTenantId } from "#ui/core/session/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import type { AppThunk } from "#ui/core/store/store.ts";
import { AuthLayout } from "../layout/AuthLayout.tsx";
import { Checklist } from "../layout/Checklist.tsx";
import { paths } from "../paths.ts";
import { enterBusiness } from "../session/enterBusiness.ts";
import { selectEntry } from "../session/entrySlice.ts";

const labels = [
  "Creating your workspace",
  "Initialising workspace",
  "Setting up local database",
  "Finalising configuration",
];
const rowOf = { terminal: 1, database: 2, configuration: 3 };

/** Installs the new business, unless a reload finds that done, and resolves with the path to go on to. */
const installNewBusiness =
  (business: TenantEntry): AppThunk<Promise<string>> =>
  async (dispatch, getState) => {
    const isOpen = selectTenantId(getState()) === business.pivot.tenant_id;
    if (isOpen || (await dispatch(enterBusiness(business)))) return paths.sampleDataPrompt;
    // The business exists by now, so a failed installation is tried again from the list of businesses.
    return selectIsInBusiness(getState()) ? "/" : paths.picker;
  };

/** Takes the business that was just created as its navigation state. */
export default function InstallProgressScreen() {
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const business: TenantEntry | null = useLocation().state;
  const { step } = useAppSelector(selectEntry);

  const install = useEffectEvent(async () =>
    navigate(business ? await dispatch(installNewBusiness(business)) : "/", { replace: true }),
  );
  useEffect(() => void install(), []);

  return (
    <AuthLayout title="Please wait…" subtitle="We're setting things up for you. This only takes a moment.">
      <Checklist labels={labels} done={step ? rowOf[step] : 0} />
    </AuthLayout>
  );
}
