import { expect, test } from "vitest";
import { startBusiness } from "#testing/terminal.ts";

test("a visitor's entry in the lead form becomes a lead of that business, up to thirty an hour", async () => {
  const server = await startBusiness({ business_name: "Ram & <Sons>" });
  const { owner } = server;
  const { enquiry_form_url: address } = await owner.call<{ enquiry_form_url: string }>(
    "POST subscription-enquiry/enquiry-url",
    { auth_token: owner.token },
  );
  const submit = (to: string, fields: Record<string, string>, headers = {}) =>
    fetch(to, { method: "POST", headers, body: new URLSearchParams(fields) });

  expect(address).not.toContain(owner.token);
  expect(await (await fetch(address)).text()).toContain("Ram &amp; &lt;Sons&gt;");
  expect((await submit(address, { name: "Asha", mobile: "12" })).status).toBe(422);
  expect((await submit(`${address}x`, { name: "Asha", mobile: "9000000001" })).status).toBe(404);
  await submit(address, { name: "Asha", mobile: "9000000001" });
  await submit(address, { name: "Bala", mobile: "9000000002" });

  const { data } = await owner.call<{ data: unknown[] }>("GET sync/enquiries");
  expect(data).toMatchObject([{ name: "Asha", lead_status: "new" }, { name: "Bala" }]);

  const asha = { name: "Asha", mobile: "9000000001" };
  expect((await submit(address, asha, { Origin: "https://other.example" })).status).toBe(403);
  const behindProxy = { Origin: "https://club.example", "Sec-Fetch-Site": "same-origin" };
  for (let leads = 2; leads < 30; leads++) expect((await submit(address, asha, behindProxy)).status).toBe(200);
  expect((await submit(address, asha)).status).toBe(429);
});
