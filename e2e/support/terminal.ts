import type { Page } from "@playwright/test";
import type { Flavor } from "#shared/editions.ts";
import { Program } from "./program.ts";

interface TerminalOptions {
  page: Page;
  dataDir: string;
  flavor: Flavor;
  /** Without one, the program runs its own server. */
  apiUrl?: string;
  /** Where the program is installed; by default it is the one that has been built here. */
  appDir?: string;
}

/** The real program in the browser host, with the page that shows it. */
export class Terminal {
  readonly page: Page;
  readonly dataDir: string;
  readonly program: Program;
  /** The page's address with this launch's key. */
  address = "";
  readonly #env: NodeJS.ProcessEnv;

  constructor({ page, dataDir, flavor, apiUrl, appDir }: TerminalOptions) {
    this.page = page;
    this.dataDir = dataDir;
    this.program = new Program("browser", dataDir, appDir);
    this.#env = {
      BROWSER: "none",
      FLAVOR: flavor,
      API_URL: apiUrl,
      MY_ACC_APP_URL: apiUrl && `${apiUrl}account/`,
      APP_URL: undefined,
      HOST: undefined,
      PORT: undefined,
    };
  }

  /** Starts the program, opens its page and waits for the splash to end. */
  async start(): Promise<void> {
    this.address = await this.program.start(this.#env, /^Open (\S+)\n/m);
    await this.page.goto(this.address);
    await this.page.locator("host-layer .splash").waitFor({ state: "detached" });
  }

  /** Quits in good order. The data and the page's storage stay. */
  async stop(): Promise<void> {
    await this.page.goto("about:blank");
    await this.program.stop();
  }

  /** Ends the program without warning, as a power cut would. `start` runs it again. */
  async kill(): Promise<void> {
    await Promise.all([this.program.stop("SIGKILL"), this.page.goto("about:blank")]);
  }

  async restart(): Promise<void> {
    await this.stop();
    await this.start();
  }

  /** Uses the window's menu bar: `chooseMenu("Help", "About")`. */
  async chooseMenu(...path: [menu: string, entry: string]): Promise<void> {
    for (const name of path) await this.page.locator("host-layer").getByRole("menuitem", { name, exact: true }).click();
  }
}
