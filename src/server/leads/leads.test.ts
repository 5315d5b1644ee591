/*
 * Follows leads between terminals and the server: conversion to a party, deletion and restoring,
 * what staff may push, and the reminders for follow-ups. Terminals work on their own copy, so the
 * tests wait with `pushed` until a change has gone out and use `reconcile` to bring a terminal up
 * to date. The order of these calls decides which copy is older, and several tests depend on it.
 */
import { afterEach, expect, test, vi } from "vitest";
import { dataOf } from "#testing/backend.ts";
import { listenAs } from "#testing/listening.ts";
import { offline, undisturbed } from "#testing/network.ts";
import { type ConnectedTerminal, connectTerminal, startBusiness } from "#testing/terminal.ts";

// One test fakes the clock, and the others need the real one even if that test fails.
afterEach(() => {
  vi.useRealTimers();
});

/**
 * Waiting for the push ensures that the server knows the lead before a test converts or deletes it
 * there.
 */
async function addLead(terminal: ConnectedTerminal, name: string, mobile: string) {
  const { id } = dataOf(await terminal.api.createEnquiry({ name, mobile, status: 1, lead_status: "new" }));
  await terminal.pushed();
  return { id, name, mobile };
}

/**
 * The walk-in party is left out, so that only parties made by the tests are compared.
 */
const partiesOf = ({ db }: ConnectedTerminal) =>
  db("party").whereNot("name", "Walk-in").select("name", "type", "phone_number", "place_of_supply").orderBy("id");

test("a lead becomes one customer on every terminal, and stays converted under an older copy", async () => {
  const server = await startBusiness();
  const [first, second] = [await connectTerminal(server), await connectTerminal(server)];
  const lead = await addLead(first, "Rohit", "9000000011");
  // The second terminal must hold the lead before the conversion, so that its later edit starts
  // from an older copy.
  await second.reconcile();

  const convert = (body: object) => server.owner.request("POST enquiry/convert-party", body);
  // An empty place of supply is accepted and falls back to the home state, which is the 33
  // expected below. The second request finds the lead converted and gets 409.
  expect((await convert({ ...lead, place_of_supply: "" })).status).toBe(200);
  expect((await convert(lead)).status).toBe(409);
  // This edit is made on a copy that does not know of the conversion yet; its "interested" must
  // not undo it.
  dataOf(await second.api.editEnquiry({ id: lead.id, enquiry: { lead_status: "interested" } }));

  // The second terminal goes first, so its outdated edit has met the server before the first one
  // looks.
  for (const terminal of [second, first]) {
    await terminal.reconcile();
    expect(await terminal.db("enquiry").pluck("lead_status")).toEqual(["converted"]);
    expect(await partiesOf(terminal)).toMatchObject([{ name: "Rohit", type: "customer", phone_number: "9000000011" }]);
    expect(Number((await partiesOf(terminal))[0].place_of_supply)).toBe(33);
  }
});

test("a party with the lead's number is not made twice, leads without one each get theirs, and gone ones none", async () => {
  const server = await startBusiness();
  const terminal = await connectTerminal(server);
  const known = await addLead(terminal, "Sneha", "9000000012");
  const gone = await addLead(terminal, "Imran", "9000000013");
  const numberless = [await addLead(terminal, "Asha", ""), await addLead(terminal, "Bala", "")];
  // This party has Sneha's number but another name, which shows below whether it was reused or a
  // second one was made.
  server.withBooks(server.tenantId, (books) =>
    books.save("party", { id: 77, name: "Sneha K", type: "customer", phone_number: known.mobile }),
  );
  dataOf(await terminal.api.deleteEnquiry(gone.id));
  await terminal.pushed();

  const statuses = [];
  // `gone` was deleted, and id 5 belongs to no lead; both end in 404.
  for (const lead of [known, ...numberless, gone, { ...gone, id: 5 }]) {
    statuses.push((await server.owner.request("POST enquiry/convert-party", lead)).status);
  }
  expect(statuses).toEqual([200, 200, 200, 404, 404]);
  await terminal.reconcile();
  // Sneha's lead led to the existing "Sneha K", the two leads without a number each got a party,
  // and Imran got none.
  expect((await partiesOf(terminal)).map(({ name }) => name)).toEqual(["Sneha K", "Asha", "Bala"]);
  const { data } = await server.owner.call<{ data: { name: string }[] }>("GET enquiry");
  // Converted leads stay in the list, newest first, while the deleted one is missing.
  expect(data.map(({ name }) => name)).toEqual(["Bala", "Asha", "Sneha"]);
});

test("a lead comes back from the recycle bin with its notes, also those that were not pushed when it went", async () => {
  const server = await startBusiness();
  const terminal = await connectTerminal(server);
  const { id } = await addLead(terminal, "Rohit", "9000000011");
  const other = await connectTerminal(server);
  // Both terminals are cut off, so each note exists only on the terminal where it was written when
  // the lead is deleted.
  for (const { network } of [terminal, other]) network.interfere = offline;
  dataOf(await other.api.addEnquiryNote({ enquiry_id: id, notes: "Came by" }));
  dataOf(await terminal.api.addEnquiryNote({ enquiry_id: id, notes: "Call after six" }));
  dataOf(await terminal.api.deleteEnquiry(id));
  // The terminal that deleted the lead reconnects first, so the other one's note reaches the
  // server after the deletion.
  for (const desk of [terminal, other]) {
    await desk.pushed();
    desk.network.interfere = undisturbed;
    await desk.reconcile();
    expect(dataOf(await desk.api.getEnquiryRows()).values).toEqual([]);
  }

  await server.owner.call(`POST enquiry/restore/${id}`);
  await terminal.reconcile();
  expect(dataOf(await terminal.api.getEnquiryRows()).values).toHaveLength(1);
  const notes = dataOf(await terminal.api.getEnquiryNotes({ enquiry_id: id }));
  // Sorting makes the check independent of the order in which the two notes arrived.
  expect(notes.map(({ notes }) => notes).sort()).toEqual(["Call after six", "Came by"]);
});

test("staff cannot mark a lead as converted by a push, but may still push one that is", async () => {
  const server = await startBusiness();
  const lead = await addLead(await connectTerminal(server), "Rohit", "9000000011");
  // This is a staff member's terminal with the right to parties, so the refusal below is about the
  // lead's status.
  const desk = await server.installTerminal(await server.addUser(["parties"]));
  const push = async (name: string) =>
    (await desk.request("POST enquiry", { ...lead, name, status: 1, lead_status: "converted" })).status;
  // On the server the lead is still new, so this push would itself do the conversion and is
  // refused. After the owner has converted it, a push with the same status changes only the name
  // and passes.
  expect(await push("Rohit V")).toBe(403);
  await server.owner.call("POST enquiry/convert-party", lead);
  expect(await push("Rohit Verma")).toBe(200);
});

test("Monday's reminder also counts the follow-ups of a Sunday on which no owner was there", async () => {
  const morningOf = (day: string) => new Date(`2026-03-${day}T09:00:00+05:30`);
  // Only the interval timers and the date are faked; timeouts stay real, so network calls can
  // still finish. The clock starts on a Saturday morning.
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval", "Date"], now: morningOf("07") });
  const server = await startBusiness();
  server.withBooks(server.tenantId, (books) => {
    const lead = { name: "Rohit", status: 1, lead_status: "new" };
    // One lead falls due on each day from the 6th to the 10th.
    for (const day of [6, 7, 8, 9, 10])
      books.save("enquiry", { ...lead, id: day, followup_date: `2026-03-${String(day).padStart(2, "0")}` });
  });
  const heard = await listenAs(server.owner);
  // The clock jumps from Saturday to Monday, so no check runs on Sunday the 8th.
  for (const day of ["07", "09"]) {
    vi.setSystemTime(morningOf(day));
    // Time moves on twice each day, yet one reminder a day is expected, so a later check must not
    // repeat it.
    for (const _ of ["half a minute", "another"]) {
      vi.advanceTimersByTime(30_000);
      await heard();
    }
  }
  const reminders = (await heard()).filter(({ title }) => title === "Lead reminder");
  // Saturday counts only the lead of the 7th, not the one of the 6th. Monday counts those of the
  // 8th and 9th; the 10th is still ahead.
  expect(reminders.map(({ message }) => message)).toEqual([
    "You have 1 lead to follow up today.",
    "You have 2 leads to follow up today.",
  ]);
});
