/*
 * Maps the voucher tables to Objection models and names the relations by which a query can fetch
 * their rows together. A voucher leads down to its items, charges, addresses and payment
 * allocations. Voucher and Payment have no direct link: they meet in Voucher_payment, so getting
 * from one to the other takes two steps.
 */
import type { RelationMappings } from "objection";
import type {
  PaymentRow,
  VoucherAddressRow,
  VoucherChargeRow,
  VoucherItemRow,
  VoucherPaymentRow,
  VoucherRow,
} from "#shared/records/index.ts";
import { Product } from "./catalogue.ts";
import { Party } from "./parties.ts";
import { Subscription_voucher } from "./subscriptions.ts";
import { hasMany, hasOne, tableModel } from "./tableModel.ts";

export class Voucher extends tableModel<VoucherRow>("voucher") {
  /**
   * With `declare` the relations are types only and create no property on an instance. One stays
   * undefined until a query has fetched it.
   */
  declare items?: Voucher_item[];
  declare charges?: Voucher_charge[];
  declare payments?: Voucher_payment[];
  declare address?: Voucher_Address[];
  declare party?: Party | null;
  declare voucher_subscription?: Subscription_voucher | null;

  /**
   * A function, because it names classes that are declared further down. An object built here at
   * once would read them before they exist. The first column belongs to this table, the second to
   * the related one, and with `hasOne` either side may hold the foreign key.
   */
  static override relationMappings = (): RelationMappings => ({
    items: hasMany(Voucher_item, "voucher.id", "voucher_item.voucher_id"),
    charges: hasMany(Voucher_charge, "voucher.id", "voucher_charge.voucher_id"),
    payments: hasMany(Voucher_payment, "voucher.id", "voucher_payment.voucher_id"),
    address: hasMany(Voucher_Address, "voucher.id", "voucher_address.voucher_id"),
    party: hasOne(Party, "voucher.party_id", "party.id"),
    voucher_subscription: hasOne(Subscription_voucher, "voucher.id", "subscription_voucher.voucher_id"),
  });
}

export class Voucher_item extends tableModel<VoucherItemRow>("voucher_item") {
  declare voucher?: Voucher | null;
  declare product?: Product | null;

  static override relationMappings = (): RelationMappings => ({
    voucher: hasOne(Voucher, "voucher_item.voucher_id", "voucher.id"),
    product: hasOne(Product, "voucher_item.product_id", "catalog_product.id"),
  });
}

/**
 * Has no relation back, so charges are reached from their voucher.
 */
export class Voucher_charge extends tableModel<VoucherChargeRow>("voucher_charge") {}

export class Voucher_Address extends tableModel<VoucherAddressRow>("voucher_address") {
  declare voucher?: Voucher | null;

  static override relationMappings = (): RelationMappings => ({
    voucher: hasOne(Voucher, "voucher_address.voucher_id", "voucher.id"),
  });
}

/**
 * One row per allocation, so a payment can cover several vouchers and a voucher can have several
 * payments.
 */
export class Voucher_payment extends tableModel<VoucherPaymentRow>("voucher_payment") {
  declare voucher?: Voucher | null;
  declare payment?: Payment | null;

  static override relationMappings = (): RelationMappings => ({
    voucher: hasOne(Voucher, "voucher_payment.voucher_id", "voucher.id"),
    payment: hasOne(Payment, "voucher_payment.payment_id", "payment.id"),
  });
}

export class Payment extends tableModel<PaymentRow>("payment") {
  declare party?: Party | null;
  declare voucher_payment?: Voucher_payment[];

  static override relationMappings = (): RelationMappings => ({
    party: hasOne(Party, "payment.party_id", "party.id"),
    voucher_payment: hasMany(Voucher_payment, "payment.id", "voucher_payment.payment_id"),
  });
}
