import { existsSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Knex } from "knex";
import { isDamage } from "#shared/errors.ts";
import type { Logger } from "../logging/logger.ts";
import { disconnect, initDbConnection } from "./connection.ts";
import { checkSuspected, setAside, suspect } from "./damagedFiles.ts";
import { dataFolderOf, fileOfBusiness, getTenantDbFilePath, initDataDirectories } from "./dataFolder.ts";
import { takeOverCounters } from "./sharedCounters.ts";

const TENANT_BOOKMARK = "currentTenant.bmk";
const USER_BOOKMARK = "currentUser.bmk";
const PRIVATE = { mode: 0o600 };

/**
 * The file that the tenant bookmark names, whether or not it is there. Only the user's folder and the file's name count:
 * the data folder may have been copied or moved since, even from another system. Throws when the bookmark is there but
 * cannot be opened.
 */
export function getCurrentTenantDbPath(appPath: string): string | null {
  const bookmark = join(dataFolderOf(appPath), TENANT_BOOKMARK);
  if (!existsSync(bookmark)) return null;
  const dbPath = readFileSync(bookmark, "utf8").trim();
  const [, userFolder, file] = /(?:^|[/\\])(u[^/\\]+)[/\\]([^/\\]+)$/.exec(dbPath) ?? [];
  return userFolder && file ? join(dataFolderOf(appPath), userFolder, file) : null;
}

export type Tenants = ReturnType<typeof createTenants>;

/** The businesses' database files under `appPath`, and which of them is the current one. */
export function createTenants(appPath: string, logger: Logger) {
  /** One handle per file. It resolves once the file is migrated, so everyone who asks meanwhile waits for that. */
  const handles = new Map<string, Promise<Knex>>();
  let newlySetAside: string[] = [];

  /** An empty database takes the place of a damaged one, and is then filled by the server like that of a new terminal. */
  async function openOrReplace(dbPath: string): Promise<Knex> {
    try {
      checkSuspected(dbPath);
      const db = await initDbConnection(dbPath, logger);
      return db.on("query-error", (error) => isDamage(error) && suspect(dbPath));
    } catch (error) {
      if (!isDamage(error)) throw error;
      newlySetAside.push(setAside(dbPath));
      writeFileSync(dbPath, "", PRIVATE);
      return initDbConnection(dbPath, logger);
    }
  }

  function open(dbPath: string): Promise<Knex> {
    const cached = handles.get(dbPath);
    if (cached) return cached;
    const isNew = !existsSync(dbPath);
    if (isNew) writeFileSync(dbPath, "", PRIVATE);
    const handle = openOrReplace(dbPath).catch((error: unknown) => {
      if (handles.get(dbPath) === handle) handles.delete(dbPath);
      if (isNew) for (const suffix of ["", "-wal", "-shm"]) rmSync(dbPath + suffix, { force: true });
      throw error;
    });
    handles.set(dbPath, handle);
    return handle;
  }

  async function close(dbPath: string): Promise<void> {
    const handle = handles.get(dbPath);
    if (!handle) return;
    handles.delete(dbPath);
    try {
      await disconnect(await handle);
      logger.info(`Database connection destroyed: ${dbPath}`);
    } catch (error) {
      logger.error("Destroying the database connection failed", error);
    }
  }

  /** Closes whatever is open, after its running work; the next use opens it again. Never fails. */
  async function destroyCurrentTenantInstance(): Promise<void> {
    await Promise.all([...handles.keys()].map(close));
  }

  function writeBookmark(name: string, content: string): void {
    const folder = initDataDirectories(appPath, null, logger);
    if (!folder) throw new Error("Filesys ERR - Unable to read data directory");
    writeFileSync(join(folder, name), content, { flush: true });
  }

  function existingCurrentPath(): string | null {
    const dbPath = getCurrentTenantDbPath(appPath);
    return dbPath && existsSync(dbPath) ? dbPath : null;
  }

  /** The business in use stays open and bookmarked until the next one is ready. */
  async function switchTo(tenantId: string, userId: string, foundedAt?: string): Promise<void> {
    const dbPath = fileOfBusiness(getTenantDbFilePath(appPath, tenantId, userId, logger), foundedAt);
    // A handle whose file was removed under it would write into the void.
    if (dbPath === getCurrentTenantDbPath(appPath) && !existsSync(dbPath)) await close(dbPath);
    await takeOverCounters(await open(dbPath), dbPath, logger);
    const previous = getCurrentTenantDbPath(appPath);
    writeBookmark(TENANT_BOOKMARK, dbPath);
    if (previous && previous !== dbPath) await close(previous);
  }

  function bookmarkCurrentUser(userId: string): void {
    try {
      writeBookmark(USER_BOOKMARK, userId);
    } catch (error) {
      logger.error("Failed to bookmark user", error);
      throw error;
    }
  }

  return {
    /** The current business's database, migrated; null when no business is installed. Never creates a file. */
    async getKnexForCurrentTenant(): Promise<Knex | null> {
      const dbPath = existingCurrentPath();
      if (dbPath) return open(dbPath);
      logger.error("No current tenant bookmark found");
      return null;
    },

    /** The damaged databases that were set aside since the last call. */
    takeSetAside(): string[] {
      const files = newlySetAside;
      newlySetAside = [];
      return files;
    },

    hasCurrentTenantDb: (): boolean => existingCurrentPath() !== null,

    /** Makes a business and its user the current ones, creating the database when it is missing. */
    async createDbForTenant(tenantId: string, userId: string, foundedAt?: string): Promise<void> {
      try {
        await switchTo(tenantId, userId, foundedAt);
        bookmarkCurrentUser(userId);
      } catch (error) {
        logger.error("Unable to create database", error);
        throw error;
      }
    },

    /** Makes a business the current one, creating its database when it is missing. */
    async bookmarkCurrentTenantDb(tenantId: string, userId: string, foundedAt?: string): Promise<void> {
      try {
        await switchTo(tenantId, userId, foundedAt);
      } catch (error) {
        logger.error("Failed to bookmark tenant", error);
        throw error;
      }
    },

    bookmarkCurrentUser,

    clearCurrentUser(): void {
      const bookmark = join(dataFolderOf(appPath), USER_BOOKMARK);
      try {
        rmSync(bookmark, { force: true });
      } catch (error) {
        logger.error(`${bookmark} not reset`, error);
      }
    },

    destroyCurrentTenantInstance,

    /** The bookmark goes first, so that nothing can open the database again while it is being removed. */
    async closeAndForgetCurrentTenant(): Promise<void> {
      rmSync(join(dataFolderOf(appPath), TENANT_BOOKMARK), { force: true });
      await destroyCurrentTenantInstance();
    },
  };
}
