import type { Failure } from "#shared/bridge/envelope.ts";
import { isRecord } from "#shared/values/json.ts";
import { flavor } from "#ui/core/branding/edition.ts";
import { api, dataOf } from "#ui/core/bridge.ts";
import { apiRequest } from "#ui/core/server/apiRequest.ts";
import type { TenantEntry } from "#ui/core/session/authSlice.ts";
import type { InstallState } from "#ui/core/session/initInstallSlice.ts";
import { selectAccessToken } from "#ui/core/session/selectors.ts";
import { type SettingPairs, toSettings } from "#ui/core/settings/actions.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { translate } from "#ui/i18n/index.ts";
import { readDevice } from "./account.ts";

/** A server that has fallen silent must not hold the user in front of a spinner. */
const INSTALL_TIMEOUT_MS = 30_000;

export interface TerminalAnswer {
  terminal_id: number;
  terminal_code: string;
  acl: Pick<InstallState, "role" | "permissions">;
}

/** Registers this computer as a terminal of the business and reads its settings. Nothing changes here yet. */
export const installTerminal = asyncAction(
  "initInstall/install",
  async ({ pivot, business_address }: TenantEntry, { dispatch, getState }) => {
    const device = await dispatch(readDevice());
    // The ordinary client would speak for the business and the terminal that are being left.
    const forTarget = {
      headers: { Authorization: `Bearer ${selectAccessToken(getState())}`, "X-Tenant": pivot.tenant_id },
      signal: AbortSignal.timeout(INSTALL_TIMEOUT_MS),
    };
    const data = { user_id: pivot.user_id, location: business_address, ...device, flavor, device_type: "desktop" };
    const terminal = await apiRequest<TerminalAnswer>({
      ...forTarget,
      method: "POST",
      url: "tenants/init-install",
      data,
    });
    const settings = await apiRequest<{ data?: SettingPairs }>({ ...forTarget, method: "GET", url: "setting" });

    const { role, permissions } = terminal.acl;
    const install: InstallState = {
      terminalId: terminal.terminal_id,
      terminalCode: terminal.terminal_code,
      role,
      permissions,
    };
    return { install, settings: toSettings(settings.data ?? []) };
  },
  { logAs: "Error initializing installation" },
);

const idsOf = ({ business_id, founded_at, pivot }: TenantEntry) => ({
  businessId: business_id,
  userId: pivot.user_id,
  foundedAt: founded_at,
});

/** These two operations answer a bare value when they succeed, and an envelope only when they fail. */
function requireOpened(answer: Failure | boolean | string | number): void {
  if (typeof answer !== "object") return;
  const reason = (isRecord(answer.data) && answer.data.error) || answer.message;
  throw new Error(String(reason || translate("Couldn't create the tenant. Please try again later")));
}

export const createTenantLocal = asyncAction(
  "initInstall/createTenantLocal",
  async (business: TenantEntry) => requireOpened(await api.createTenant(idsOf(business))),
  { logAs: "Unable to create tenant" },
);

export const setCurrentTenantLocal = asyncAction(
  "auth/setCurrentTenantLocal",
  async (business: TenantEntry) => requireOpened(await api.setCurrentTenant(idsOf(business))),
  { logAs: "Unable to set current tenant" },
);

/** Tells the back end who is signed in to the database that is open. */
export const createAppConfig = asyncAction(
  "auth/createAppConfig",
  async ({ business, install }: { business: TenantEntry; install: InstallState }, { getState }) => {
    await dataOf(
      api.saveUserDetail({
        id: 1,
        terminal_id: install.terminalId,
        terminal_code: install.terminalCode,
        token: selectAccessToken(getState()),
        tenant_id: business.pivot.tenant_id,
        is_installed: 1,
        user: business.pivot.user_id,
      }),
    );
  },
  { logAs: "Unable to save user detail" },
);
