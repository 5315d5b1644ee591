/*
 * Tests two things a terminal asks of the system: opening a link and saving a copy of an archived
 * import. Both go through the backend's handlers, while the test watches or replaces the shell's
 * functions to see what would reach the system.
 */
import { mkdirSync, readFileSync, utimesSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { bridgeTo, createEmptyBackend, createTestBackend } from "#testing/backend.ts";
import { createDispatcher } from "../../dispatcher.ts";

test("only web, mail and telephone links reach the system", async () => {
  const { backend, shell } = createEmptyBackend();
  const open = vi.spyOn(shell, "openExternal");
  const dispatch = createDispatcher(backend);
  for (const link of ["  ", null, "file:///etc/passwd", "javascript:alert(1)", "C:\\run.exe", "--help"]) {
    expect(await dispatch("open-external-link", link)).toEqual({ success: false, message: "Invalid URL" });
  }
  const links = ["https://example.com/a?b=1", "mailto:shop@example.com", "tel:+919876543210"];
  for (const link of links) expect(await dispatch("open-external-link", ` ${link} `)).toEqual({ success: true });
  // Exactly the three good links arrived, in order and without the spaces put around them.
  expect(open.mock.calls.flat()).toEqual(links);
  // Every plain object inherits a constructor, so a careless lookup by name would find a handler
  // here.
  await expect(dispatch("constructor", undefined)).rejects.toThrow("No handler registered");
});

test("an archived import is found by its name, else its queue, else its file name", async () => {
  const { backend, shell, dataDir } = await createTestBackend();
  const ele = bridgeTo(backend, "ele");
  const download = async (queueId: number, fileName?: string) => {
    const answer = await ele.downloadImportFile({ queueId, fileName });
    return answer.success ? readFileSync(answer.path, "utf8") : answer.message;
  };
  expect(await download(-1)).toBe("queueId is required");
  expect(await download(1)).toBe("Archived CSV file not found");

  const folder = join(dataDir, "vorn", "imports", "1");
  mkdirSync(folder, { recursive: true });
  // The index serves as the modification time, so each file is newer than the one before it.
  for (const [age, name] of ["1__my_items.csv", "1__newer.csv", "11__parties.csv"].entries()) {
    writeFileSync(join(folder, name), name);
    utimesSync(join(folder, name), age, age);
  }
  expect(await download(1)).toBe("Download cancelled");

  shell.showSaveDialog = async () => join(dataDir, "saved.csv");
  // The space matches the underscore in the stored name, and the name wins over the newer file of
  // the same queue.
  expect(await download(1, "my items.csv")).toBe("1__my_items.csv");
  // Queue 1 has no parties file, so its newest file is taken. The file of queue 11 is newer still,
  // but its prefix is another queue's.
  expect(await download(1, "parties.csv")).toBe("1__newer.csv");
  // Queue 2 has no file at all, which leaves the match by file name across queues.
  expect(await download(2, "parties.csv")).toBe("11__parties.csv");
  expect(await download(2, "../../saved.csv")).toBe("Archived CSV file not found");
});
