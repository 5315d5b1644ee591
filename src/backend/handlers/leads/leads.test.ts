/*
 * Tests the lead and note operations through the backend's `api`, looking into the database where
 * the answer alone does not prove the effect. Each test creates its own backend and the records it
 * needs.
 */
import { expect, test } from "vitest";
import { createTestBackend, dataOf } from "#testing/backend.ts";

/**
 * The spaces around the number are deliberate: they must be gone once it is stored.
 */
const lead = { name: "Rohit", mobile: " 9000000001 ", status: true, lead_status: "new" } as const;

test("a lead's name is stored composed and its number trimmed, which is tested only when it changes", async () => {
  const { api, db } = await createTestBackend();
  // The name is sent with two separate vowel signs, U+0BC6 and U+0BBE, which normalizing joins
  // into the single U+0BCA expected below.
  const { id, ...stored } = dataOf(await api.createEnquiry({ ...lead, name: "ப\u0bc6\u0bbeன்னி" }));
  expect(stored).toMatchObject({ name: "ப\u0bcaன்னி", mobile: "9000000001" });
  expect(await api.createEnquiry(lead)).toMatchObject({ data: "Lead with mobile number 9000000001 already exists." });

  const edit = (enquiry: object) => api.editEnquiry({ id, enquiry: { ...lead, ...enquiry } });
  // A converted lead no longer holds its number, so the second lead created below is accepted.
  expect(dataOf(await edit({ lead_status: "converted" }))).toBe(1);
  await db("party").insert({ id: 5, name: "Rohit", phone_number: lead.mobile.trim() });
  const again = dataOf(await api.createEnquiry(lead));
  // This sets the first lead back to "new" while another open lead has the same number. It passes
  // only because an unchanged number is not tested.
  expect(dataOf(await edit({})), "which did not change the number").toBe(1);
  await api.deleteEnquiry(again.id);

  await api.deleteEnquiry(id);
  expect(await edit({})).toMatchObject({ message: "Enquiry not found" });
  expect(dataOf(await api.getEnquiry(undefined))).toEqual([]);
  // One delete per lead is all the queue holds at the end, with no add or edit beside it.
  expect(await db("sync_queue").pluck("operation")).toEqual(["delete", "delete"]);
});

test("notes are added, changed and deleted, newest first", async () => {
  const { api } = await createTestBackend();
  const enquiry_id = dataOf(await api.createEnquiry(lead)).id;
  const add = (notes: string) => api.addEnquiryNote({ enquiry_id, notes });
  const [first, second] = [dataOf(await add("Called")), dataOf(await add("No answer")), await add("Visited")];
  expect(await add("")).toMatchObject({ message: "Invalid note data provided" });
  await api.updateEnquiryNote({ id: first.id, data: { notes: "Called twice" } });
  await api.deleteEnquiryNote({ id: second.id });
  expect(dataOf(await api.getEnquiryNotes({ enquiry_id })).map(({ notes }) => notes)).toEqual([
    "Visited",
    "Called twice",
  ]);
});

test("a note that cannot be stored is answered with the reason, and without the statement", async () => {
  const { api, db } = await createTestBackend();
  const enquiry_id = dataOf(await api.createEnquiry(lead)).id;
  // The trigger makes SQLite abort the insert. Knex puts the statement and " - " before the
  // database's message, so the " - " inside the note checks that the reason is still cut out
  // correctly.
  await db.raw("create trigger broken before insert on enquiry_notes begin select raise(abort, 'disk is full'); end");
  expect(await api.addEnquiryNote({ enquiry_id, notes: "Called - no answer" })).toMatchObject({
    success: false,
    data: "disk is full",
  });
});
