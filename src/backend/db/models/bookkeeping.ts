/*
 * Gives the tables for settings, number sequences, the sync queue, batches and imports a model
 * class each, typed by its row. Queries go through these classes; a batch can also fetch its
 * items.
 */
import type { RelationMappings } from "objection";
import type {
  AppConfigRow,
  DocumentSequenceRow,
  ImportQueueRow,
  ResourceSequenceRow,
  SyncBatchItemRow,
  SyncBatchRow,
  SyncQueueRow,
} from "#shared/records/index.ts";
import { hasMany, tableModel } from "./tableModel.ts";

/** Holds the token sealed: `readAppConfig` and `saveAppConfig` give and take it in clear. */
export class App_config extends tableModel<AppConfigRow>("app_config") {}

export class Document_sequence extends tableModel<DocumentSequenceRow>("document_sequence") {}

export class Resource_sequence extends tableModel<ResourceSequenceRow>("resource_sequence") {}

export class Sync_queue extends tableModel<SyncQueueRow>("sync_queue") {}

export class Sync_batch extends tableModel<SyncBatchRow>("sync_batch") {
  declare items?: Sync_batch_item[];

  /**
   * A function, because `Sync_batch_item` is declared further down: a plain object would read that
   * class while this one is being defined and throw.
   */
  static override relationMappings = (): RelationMappings => ({
    items: hasMany(Sync_batch_item, "sync_batch.id", "sync_batch_item.batch_id"),
  });
}

export class Sync_batch_item extends tableModel<SyncBatchItemRow>("sync_batch_item") {}

export class Import_queue extends tableModel<ImportQueueRow>("import_queue") {}
