import { callersAddress } from "../frame/addresses.ts";
import type { BusinessCall } from "../frame/route.ts";

/** The address of the business's lead form, if it has one. It is made for each reader, since a stored one can die. */
export function leadFormUrl({ accounts, member, request, publicUrl }: BusinessCall): string | null {
  const form = accounts.get<{ slug: string }>("SELECT slug FROM lead_forms WHERE tenant_id = ?", member.tenantId);
  return form ? new URL(`lead-form/${form.slug}`, publicUrl ?? callersAddress(request)).href : null;
}
