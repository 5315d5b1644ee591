/*
 * Checks what a settings form sends, how edits from two desks are merged, and how points and
 * rupees give the value of a point.
 */
import { expect, test } from "vitest";
import { joinSettings } from "#ui/core/settings/actions.ts";
import { withExchangeRate } from "../rewards/pointValue.ts";
import { changedSettings } from "./changedSettings.ts";

// The state "33" against 33 counts as unchanged and stays out, as does the city. The language is
// unchanged too, but goes out because it is listed as unsaved.
test("only what the user changed is sent, with defaults that were never saved", () => {
  const seeded = { city: "Salem", state: "33", logo: "data:x", units: ["PCS"], language: "en" };
  const values = { ...seeded, state: 33, logo: null, units: ["PCS", "KGS"] };
  expect(changedSettings(values, seeded, { unsaved: ["language"] })).toEqual({
    logo: "",
    units: ["PCS", "KGS"],
    language: "en",
  });
});

// This desk swapped KGS for BOX while the stored list gained MTR, and both edits survive. A plain
// text cannot be merged, so the edited city wins over the stored one.
test("what two desks tick in one list all counts", () => {
  const opened = { units: '["PCS","KGS"]', city: "Salem" };
  const edited = { units: ["PCS", "BOX"], city: "Erode" };
  const stored = { units: '["PCS","KGS","MTR"]', city: "Karur" };
  expect(joinSettings({ opened, edited, stored })).toEqual({ units: ["PCS", "BOX", "MTR"], city: "Erode" });
});

test("a changed pair of points and rupees sets the value of one point", () => {
  const values = { reward_point: 100, rp_per_ruppee: 10, rp_rate: 2 };
  // 10 rupees for 100 points make 10 / 100 = 0.1 a point. A change of `rp_rate` alone, as in the
  // next case, adds no exchange rate.
  expect(withExchangeRate({ reward_point: 100 }, values)).toEqual({ reward_point: 100, rp_exchange_rate: 0.1 });
  expect(withExchangeRate({ rp_rate: 2 }, values)).toEqual({ rp_rate: 2 });
  expect(() => withExchangeRate({ reward_point: 0 }, { ...values, reward_point: 0 })).toThrow("above 0");
  // Without points, the pair says nothing, and each is worth a rupee.
  const empty = { rp_enabled: "1", rp_rate: 2, reward_point: "", rp_per_ruppee: 10 };
  expect(withExchangeRate({ rp_rate: 2 }, empty)).toEqual({ rp_rate: 2 });
  expect(() => withExchangeRate({ rp_rate: 100 }, { ...empty, rp_rate: 100 })).toThrow("get back half");
  // 100 rupees for 1 point make a point worth 100, so even a rate of 1 is refused. The last case
  // shows that the same figures pass when rewards are being switched off.
  const tooMuch = { rp_enabled: "1", rp_rate: 1, reward_point: 1, rp_per_ruppee: 100 };
  expect(() => withExchangeRate({ rp_rate: 1 }, tooMuch)).toThrow("get back half");
  expect(withExchangeRate({ rp_enabled: "0" }, { ...tooMuch, rp_enabled: "0" })).toEqual({ rp_enabled: "0" });
});
