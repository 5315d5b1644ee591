/** An event of the channel that all terminals of a business share. */
export interface TenantNotification {
  type: string;
  target_terminal?: unknown;
  resources: string[];
  ids: string[];
  import_batch_id?: string;
  import_type?: string;
  import_status?: string;
  total_count: number;
  processed_count: number;
  success_count: number;
  failed_count: number;
  error?: string;
}
