import { expect, test } from "vitest";
import { startBusiness } from "#testing/terminal.ts";

test("a business adds and changes its own tax codes, never the built-in ones", async () => {
  const server = await startBusiness();
  const statusOf = async (address: string, body?: unknown) => (await server.owner.request(address, body)).status;
  const tax = { code: "GST 40/luxury", label: "GST @ 40%", rate: 40, cess_rate: 0 };

  expect([
    await statusOf("POST taxes", tax),
    await statusOf("POST taxes", { ...tax, code: "gst_18" }),
    await statusOf(`PUT taxes/${encodeURIComponent(tax.code)}`, { ...tax, cess_rate: 1 }),
    await statusOf("PUT taxes/GST_18", tax),
    await statusOf("DELETE taxes/GST_18"),
  ]).toEqual([200, 409, 200, 422, 422]);

  const { data } = await server.owner.call<{ data: { code: string }[] }>("GET taxes");
  expect(data.at(-1)).toEqual({ ...tax, cess_rate: 1, is_default: false });
  expect(data.find(({ code }) => code === "GST_18")).toMatchObject({ label: "GST @ 18%", rate: 18 });
});
