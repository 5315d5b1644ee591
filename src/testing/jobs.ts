/*
 * Wraps the service job endpoints for one client, so that a test can take a job from its creation
 * through status and parts to its invoice and payment. Most requests unwrap the record from the
 * answer.
 */
import type { ServiceConsumable, ServiceJob, VoucherGraph } from "#shared/records/index.ts";
import type { TestClient } from "./server.ts";

/** The requests of a service job's life, in a member's name. */
export function jobRequests(client: TestClient) {
  type Answer = { service: ServiceJob };
  return {
    create: async (fields: object) => (await client.call<Answer>("POST service-jobs", fields)).service,
    // The answer is a list, so an id that matches nothing gives undefined.
    read: async (id: number) =>
      (await client.call<{ services: ServiceJob[] }>(`GET service-jobs?id=${id}`)).services[0],
    setStatus: async (id: number, status: string) =>
      (await client.call<Answer>("POST service-jobs/status", { id, status })).service,
    async use(service_job_id: number, product_id: number, quantity: number) {
      const part = { service_job_id, product_id, quantity, type: "part" };
      type Added = { data: { service_consumable: ServiceConsumable } };
      return (await client.call<Added>("POST service-jobs/consumables", part)).data.service_consumable;
    },
    generate: async (id: number) =>
      (await client.call<{ voucher: VoucherGraph }>(`POST service-jobs/generate-invoice/${id}`)).voucher,
    // Uses `request` instead of `call` and hands back its result as it is, without picking a
    // record from it.
    pay: (voucher_id: number | null, amount: number) =>
      client.request("POST service-jobs/payment", { voucher_id, amount, mode: "cash" }),
  };
}
