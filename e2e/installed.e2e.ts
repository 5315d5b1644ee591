/*
 * Builds the program the way an installer would pack it and runs both tests on that output instead
 * of the source tree. The fixture override puts the packed folder in as appDir, so the first test
 * signs in, sells and prints through it, and the second starts a further Program from it to read
 * an error.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { build, Platform } from "electron-builder";
import { resolveSettings } from "#backend/settings.ts";
import manifest from "../package.json" with { type: "json" };
import { root } from "../scripts/build/targets.ts";
import { builderConfig } from "../scripts/package/builderConfig.ts";
import { CounterPage } from "./pages/counter.ts";
import { dataOf, expect, test } from "./support/business.ts";
import { Program } from "./support/program.ts";
import { addGoods } from "./support/records.ts";

/** Packs the program as for an installer, but around an empty file in place of Electron, and as plain files. */
async function install(electronDist: string, output: string): Promise<string> {
  const isWindows = process.platform === "win32";
  const electron = join(electronDist, isWindows ? "electron.exe" : "electron");
  // The file has to exist before the build, which takes its folder as the Electron distribution
  // and its path for the configuration.
  writeFileSync(electron, "");
  const settings = resolveSettings({ ...manifest, flavor: "zentrova" }, {});
  const config = builderConfig(settings, process.platform, electron);
  await build({
    projectDir: root,
    targets: (isWindows ? Platform.WINDOWS : Platform.LINUX).createTarget("dir"),
    config: { ...config, electronDist, directories: { output }, asar: false, win: { signAndEditExecutable: false } },
    publish: "never",
  });
  // The target "dir" leaves an unpacked folder, and without asar the code lies in resources/app as
  // plain files.
  return join(output, isWindows ? "win-unpacked" : "linux-unpacked", "resources", "app");
}

test.use({ appDir: ({ workbench }, use) => install(workbench.newFolder(), workbench.newFolder()).then(use) });

test("what an installer packs is enough to sign in, save a bill and draw a statement", async ({ page, api }) => {
  await addGoods(page, [["Tea", "101", 20]]);
  const counter = new CounterPage(page);
  await counter.open();
  expect(await counter.sell(["101"])).toMatch(/GRAND TOTAL\s+20\.00/);

  const selectedVouchers = [{ id: 1, amount: 20 }];
  const { data: address } = await dataOf(api.generateVoucherStatement({ partyId: 1, selectedVouchers }));
  expect(await (await fetch(String(address))).text()).toMatch(/^%PDF/);
});

test("an error names its line in the source", async ({ workbench, appDir }) => {
  const program = new Program("browser", workbench.newFolder(), appDir);
  // This is the path of a running executable, a file, so no data folder can be made there and the
  // start fails. The dots in the pattern match either kind of path separator.
  const noFolder = { DATA_DIR: process.execPath };
  await expect(program.start(noFolder, /^Open (.*)/m)).rejects.toThrow(/src.backend.logging.logFiles\.ts:\d+/);
});
