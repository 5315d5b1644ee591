/*
 * Tests the window manager against a fake window and an empty back end. Each test opens its own
 * program, then plays the host by calling the `onReady` and `onCloseRequest` handlers that the
 * manager handed to `openWindow`. The spies on the window, the shell and the synchronisation show
 * what followed.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import type { WindowEvents } from "#shell/host.ts";
import { createEmptyBackend } from "#testing/backend.ts";
import { createWindowManager } from "./windowManager.ts";

function fakeWindow(events: WindowEvents) {
  const destroy = vi.fn();
  // The window counts as destroyed as soon as the manager has called `destroy`, so no separate
  // flag can disagree with the spy.
  return { events, destroy, show: vi.fn(), focus: vi.fn(), isDestroyed: () => destroy.mock.calls.length > 0 };
}

function openPackagedProgram() {
  const { backend, shell } = createEmptyBackend({ config: { updateFeedUrl: "https://feed.example/" } });
  // Unless the program is packaged and has a feed URL, `startUpdate` returns before it asks the
  // feed.
  Object.assign(shell, { isPackaged: true });
  const openWindow = vi.fn(fakeWindow);
  const manager = createWindowManager({ setMenu() {}, openWindow }, backend);
  manager.createWindow();
  const window: ReturnType<typeof fakeWindow> = openWindow.mock.results[0]?.value;
  return { backend, shell, manager, openWindow, window, startSync: vi.spyOn(backend.sync, "spawnSyncProcesses") };
}

test("a silent update feed holds the window back for 15 seconds", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { shell, window, startSync } = openPackagedProgram();
  shell.updater.check = () => new Promise(() => {});
  // Not awaited, since the handler waits for a timer that moves only when the test advances the
  // clock.
  window.events.onReady();
  await vi.advanceTimersByTimeAsync(14_999);
  expect(window.show).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(window.show).toHaveBeenCalled();
  expect(startSync).toHaveBeenCalled();
});

test("an update found at the start shows the window without starting synchronisation", async () => {
  const { shell, window, startSync } = openPackagedProgram();
  shell.updater.check = async () => ({ version: "2.0.0" });
  await window.events.onReady();
  expect(window.show).toHaveBeenCalled();
  expect(startSync).not.toHaveBeenCalled();
});

test("closing asks once, and activation replaces only a destroyed window", async () => {
  const { shell, manager, openWindow, window } = openPackagedProgram();
  const ask = vi.spyOn(shell, "showMessageBox");
  // The second request arrives while the first question is still open and returns at the `closing`
  // flag, hence one question.
  await Promise.all([window.events.onCloseRequest(), window.events.onCloseRequest()]);
  manager.activate();
  expect([ask.mock.calls.length, window.isDestroyed(), window.focus.mock.calls.length]).toEqual([1, false, 1]);

  // Answer 0 is the "Yes" button; the next activation then finds no live window and opens a
  // second.
  ask.mockResolvedValue(0);
  await window.events.onCloseRequest();
  expect(shell.sent).toMatchObject([{ channel: "app-status", payload: { status: "shutting-down" } }]);
  manager.activate();
  expect(openWindow).toHaveBeenCalledTimes(2);
});

test("closing for an installation asks nothing", async () => {
  const { backend, window } = openPackagedProgram();
  // The installation leaves its marker in place, which `isInstalling` reads to skip the question.
  await backend.updates.backUpAndInstall();
  await window.events.onCloseRequest();
  expect(window.isDestroyed()).toBe(true);
});
