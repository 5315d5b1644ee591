/*
 * Exercises the public lead form over HTTP against a started server: its page and limits, what a
 * returning visitor's entry does, and the address shown to the owner. Each test first has the
 * owner make the form's address, or checks that there is none yet, and then reads the outcome back
 * through the owner's routes.
 */
import { expect, test } from "vitest";
import { listenAs } from "#testing/listening.ts";
import { pulled, saveSettings } from "#testing/server.ts";
import { startBusiness } from "#testing/terminal.ts";

test("a visitor's entry in the lead form becomes a lead of that business, up to thirty an hour and twenty from one visitor", async () => {
  const server = await startBusiness({ business_name: "Ram & <Sons>" });
  const { owner } = server;
  const { enquiry_form_url: address } = await owner.call<{ enquiry_form_url: string }>(
    "POST subscription-enquiry/enquiry-url",
    { auth_token: owner.token },
  );
  // A `URLSearchParams` body makes fetch send the fields URL-encoded, as a browser sends a plain
  // form.
  const submit = (to: string, fields: Record<string, string>, headers = {}) =>
    fetch(to, { method: "POST", headers, body: new URLSearchParams(fields) });

  expect(address).not.toContain(owner.token);
  expect(await (await fetch(address)).text()).toContain("Ram &amp; &lt;Sons&gt;");
  // A number with too few digits and an altered slug are both refused before an entry is stored,
  // so neither uses up the hourly share.
  expect((await submit(address, { name: "Asha", mobile: "12" })).status).toBe(422);
  expect((await submit(`${address}x`, { name: "Asha", mobile: "9000000001" })).status).toBe(404);
  const asha = { name: "Asha", mobile: "9000000001" };
  // Both spellings come down to the same ten digits. The second entry therefore finds Asha's open
  // lead with the same name and notes and counts as a repeat, which adds nothing.
  for (const mobile of [asha.mobile, "+91 90000 00001"]) {
    expect((await submit(address, { ...asha, mobile })).status).toBe(200);
  }
  await submit(address, { name: "Bala", mobile: "9000000002" });

  const { data } = await owner.call<{ data: unknown[] }>("GET sync/enquiries");
  expect(data).toMatchObject([{ name: "Asha", lead_status: "new" }, { name: "Bala" }]);

  // An entry that names a foreign page as its origin is refused and leaves the count at two.
  expect((await submit(address, asha, { Origin: "https://other.example" })).status).toBe(403);
  let leads = 2;
  const submitAs = async (visitor: string) => {
    const behindProxy = { Origin: "https://club.example", "Sec-Fetch-Site": "same-origin", "X-Forwarded-For": visitor };
    // The number grows with `leads`, so each accepted entry makes a new lead instead of a note on
    // an open one.
    const next = { ...asha, mobile: String(9_000_000_100 + leads) };
    const { status } = await submit(address, next, behindProxy);
    if (status === 200) leads++;
    return status;
  };
  // Each loop runs until the first refusal. The two earlier leads came without this forwarded
  // address, so the first visitor still gets a full twenty: 2 + 20 = 22. The second is stopped
  // after eight by the form's own limit of thirty.
  while ((await submitAs("203.0.113.1")) === 200);
  expect(leads).toBe(22);
  while ((await submitAs("203.0.113.2")) === 200);
  expect(leads).toBe(30);
});

test("a visitor who writes again adds to the lead while it is open, and the owner hears of it", async () => {
  const server = await startBusiness();
  const { owner } = server;
  const { enquiry_form_url } = await owner.call("POST subscription-enquiry/enquiry-url");
  await saveSettings(server, { is_leads_notify: 1 });
  const heard = await listenAs(owner);
  const submit = (notes: string, name = "Asha") =>
    fetch(String(enquiry_form_url), {
      method: "POST",
      body: new URLSearchParams({ name, notes, mobile: "9000000001" }),
    });
  // The first "Yoga?" makes the lead and its repeat is dropped. "Or zumba?" becomes a note once.
  // The empty entry has neither new words nor a new name, so the name "Asha" serves as the note's
  // text.
  for (const notes of ["Yoga?", "Yoga?", "Or zumba?", "Or zumba?", ""]) await submit(notes);
  // A different name on the same number is put before the note: "Uma: Call after six".
  await submit("Call after six", "Uma");

  const [lead, ...others] = await pulled<{ id: number }>(server, "enquiries");
  expect([lead, others]).toMatchObject([{ notes: "Yoga?" }, []]);
  const notes = await pulled(server, "enquiry-notes");
  expect(notes.map(({ notes: text }) => text)).toEqual(["Or zumba?", "Asha", "Uma: Call after six"]);
  const notices = (await heard()).filter(({ type }) => type === "lead.created");
  // One notice for the new lead and three for its notes, all carrying the lead's id; the two
  // repeats are silent.
  expect(notices.map(({ id }) => id)).toEqual(Array(4).fill(lead?.id));

  // Once the lead is closed, the same number starts a second lead instead of adding a note.
  await owner.call("POST enquiry", { ...lead, lead_status: "closed" });
  await submit("Yoga again");
  expect(await pulled(server, "enquiries")).toHaveLength(2);
});

test("the form's address is the one by which its reader knows the server, whatever is stored", async () => {
  const server = await startBusiness();
  const addressFor = async (headers = {}) => {
    const { data } = await server.owner.call<{ data: { key: string; value: unknown }[] }>(
      "GET setting",
      undefined,
      headers,
    );
    return data.find(({ key }) => key === "enquiry_form_url")?.value;
  };
  expect(await addressFor()).toBeNull();
  const { enquiry_form_url: made } = await server.owner.call("POST subscription-enquiry/enquiry-url");
  // A stored address must not win over the one worked out for the request.
  await saveSettings(server, { enquiry_form_url: "http://192.168.1.5:40000/lead-form/old" });
  expect(await addressFor()).toBe(made);
  // The scheme follows the forwarded protocol, so only "http:" changes.
  expect(await addressFor({ "X-Forwarded-Proto": "https" })).toBe(String(made).replace("http:", "https:"));
});
