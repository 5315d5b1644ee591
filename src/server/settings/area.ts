import { z } from "zod";
import { offeredTaxes } from "#shared/gst/taxes.ts";
import { toNumber } from "#shared/values/money.ts";
import type { Area } from "../frame/area.ts";
import type { Database } from "../frame/database.ts";
import { type BusinessCall, businessRoute } from "../frame/route.ts";
import type { BusinessForm } from "../frame/storage.ts";
import { leadFormUrl } from "./leadFormUrl.ts";
import { readSetting, readSettings, type Settings, writeSettings } from "./settings.ts";

const settingsUpdate = z.object({
  businessData: z.array(
    z.object({
      key: z.string().regex(/^[a-z]\w{0,63}$/i),
      // Lists are kept, and handed back, as JSON text.
      value: z
        .union([
          z.string(),
          z.number(),
          z.boolean(),
          z.null(),
          z.array(z.unknown()).transform((v) => JSON.stringify(v)),
        ])
        .default(null),
    }),
  ),
});

function initialSettings(form: BusinessForm): Settings {
  return {
    business_name: form.business_name,
    business_phone: form.phone,
    business_address: form.business_address,
    city: form.city,
    state: form.state ?? "",
    pincode: form.pincode,
    place_of_supply: form.state ?? "",
    gstin: form.gstin,
    pan: form.gstin.slice(2, 12),
    language: "en",
    currency: "₹",
    units: JSON.stringify(["UNT", "PCS", "NOS", "KGS", "BOX", "PAC", "BTL"]),
    // Only who is registered may collect it.
    gst_enable: form.gstin ? "1" : "0",
    tax: JSON.stringify(offeredTaxes),
    default_tax: "",
    is_thermal_print: 0,
    print_original_copy: 1,
    // Theme 1, Stylish, would print without this too, but the gallery would show another one as chosen.
    invoice_theme: 1,
    rp_enabled: "0",
    is_low_stock_notify: 1,
    // This server has no WhatsApp account to send from.
    is_whatsapp_notify: "0",
  };
}

function asList(settings: Settings) {
  return Object.entries(settings).map(([key, value]) => ({ key, value }));
}

/** The value of one reward point follows from the pair "so many points are worth so much". */
function deriveExchangeRate(db: Database): void {
  const points = toNumber(readSetting(db, "reward_point"));
  if (points > 0) writeSettings(db, { rp_exchange_rate: toNumber(readSetting(db, "rp_per_ruppee")) / points });
}

/** The list of a user's businesses repeats three of the settings. */
function refreshListing({ accounts, db, member }: BusinessCall): void {
  for (const key of ["business_name", "business_address", "currency"]) {
    const value = readSetting(db, key);
    if (value) accounts.run(`UPDATE tenants SET ${key} = ? WHERE id = ?`, String(value), member.tenantId);
  }
}

export const settingsArea: Area = {
  name: "settings",
  migrations: ["CREATE TABLE settings (key TEXT PRIMARY KEY, value TEXT NOT NULL)"],
  seed: (db, form) => writeSettings(db, initialSettings(form)),
  routes: [
    businessRoute("GET setting", {}, (call) => ({
      data: asList({ ...readSettings(call.db), enquiry_form_url: leadFormUrl(call) }),
    })),

    businessRoute("PUT update-business-setting", { needs: "setting", body: settingsUpdate }, (call) => {
      const changed = Object.fromEntries(call.body.businessData.map(({ key, value }) => [key, value]));
      writeSettings(call.db, changed);
      deriveExchangeRate(call.db);
      refreshListing(call);
      call.broadcast("settings.changed");
      return { message: "Settings updated successfully", updatedSettings: asList(changed) };
    }),
  ],
};
