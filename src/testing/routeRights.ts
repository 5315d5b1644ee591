/*
 * Maps each area, then each address, to the rule for entering it. A key is the method, one space
 * and the path, with `:id` and the like for the parts that vary; "GET " has an empty path and is
 * the root. A rule is either one word or a list, and lists are built from the narrower type
 * `Word`. The compiler checks the rules but not the keys: a misspelled permission is an error,
 * while a misspelled area or path is accepted as just another string. The owner is left out of the
 * lists because every rule is read as being besides the owner.
 */
import type { Permission } from "#shared/permissions.ts";

/**
 * Who gets into a route besides the owner. `anyone` needs no token, `code` a one-time code in its place, `user` any
 * sign-in, `member` one of this business, and `self` is the user whom the address names. Of several permissions one is
 * enough, and `notStaff` shuts out the role `staff` all the same.
 */
export type Access = "anyone" | "code" | "user" | "self" | "owner" | Word | readonly Word[];

/**
 * The words that may be combined in a list; "anyone", "code", "user", "self" and "owner" can only
 * stand alone. `notStaff` grants nothing and takes away instead, so it has to be set apart before
 * asking whether one of the other words fits. With ["voucher", "subscription", "notStaff"], a
 * member in another role who holds just `subscription` gets in, while one in the role `staff` is
 * refused even with both permissions. The type would allow `notStaff` alone, but in the table it
 * always follows at least one permission. Likewise "member" may be listed, though every route that
 * uses it names it alone.
 */
type Word = "member" | Permission | "notStaff";

/**
 * Any one of these three permissions is enough where the list is used as it stands, as for saving
 * a party, a voucher or a payment. Two routes spread it into a longer list: "POST category" also
 * admits `catalog` and `setting`, and "DELETE payment/:id" adds `notStaff`. A change here
 * therefore alters all of those routes at once, but not "DELETE voucher/:id", which spells out its
 * own list without `parties`. `as const` keeps the entries as literal types; as plain strings they
 * would not fit `Word`. It also makes the list readonly, which `Access` accepts.
 */
const trading = ["voucher", "parties", "subscription"] as const;

/** Every route of the server, by area in alphabetical order. `server/access.test.ts` holds the server to it. */
export const routeRights: Record<string, Record<string, Access>> = {
  accounts: {
    "POST auth/login": "anyone",
    "POST auth/verify-otp": "anyone",
    "POST auth/logout": "user",
  },
  attributes: {
    "GET custom-attribute/list": "member",
    "POST custom-attribute/create": "owner",
    "PUT custom-attribute/update/:id": "owner",
    "DELETE custom-attribute/delete/:id": "owner",
  },
  businesses: {
    "POST tenants": "user",
    "GET authentication/get-tenants/:id": "self",
    "POST tenants/verify-business-access": "user",
    "GET tenant-users/get-user-status/:phone": "self",
  },
  combos: {
    "GET catalog/combos": "member",
    "GET catalog/combos/:id": "member",
    "POST catalog/combos": "catalog",
    "PUT catalog/combos/:id": "catalog",
    "DELETE catalog/combos/:id": ["catalog", "notStaff"],
  },
  expenses: {
    "GET expenses": ["reports", "setting"],
  },
  files: {
    "GET files/:id/:name": "anyone",
  },
  history: {
    "GET products/edit-party-history/:id": "catalog",
    "GET parties/edit-party-history/:id": "parties",
    "GET payment/edit-payment-history/:id": ["voucher", "notStaff"],
    "GET voucher/edit-voucher-history/:id": "voucher",
    "GET products/:id/price-history": "catalog",
  },
  leadForm: {
    "POST subscription-enquiry/enquiry-url": "setting",
    "GET lead-form/:slug": "anyone",
    "POST lead-form/:slug": "anyone",
  },
  portal: {
    "GET authentication/get-authenticate/:id": "self",
    "GET account": "code",
    "PUT account/businesses/:id": "code",
    "DELETE account/businesses/:id": "code",
  },
  priceLists: {
    "GET products/price-list-items": "member",
    "GET products/price-lists": "catalog",
    "GET products/get-price-list/:id": "catalog",
    "POST products/price-list": "catalog",
    "PUT products/price-list/:id": "catalog",
    "DELETE products/:id": ["catalog", "notStaff"],
  },
  pulls: {
    "GET sync/parties": "member",
    "GET sync/products": "member",
    "GET sync/vouchers": "member",
    "GET sync/categories": "member",
    "GET sync/payments": "member",
    "GET sync/party-notes": "member",
    "GET sync/members": "member",
    "GET sync/subscriptions": "member",
    "GET sync/member-progress": "member",
    "GET sync/enquiries": "member",
    "GET sync/enquiry-notes": "member",
    "GET sync/training-plans": "member",
    "GET sync/deleted-resources": "member",
  },
  pushes: {
    "POST parties": trading,
    "DELETE parties/:id": ["parties", "notStaff"],
    "POST catalog/products": ["catalog", "voucher", "subscription"],
    "DELETE catalog/products/:id": ["catalog", "subscription", "notStaff"],
    "POST subscriptions/product": ["catalog", "voucher", "subscription"],
    "DELETE subscriptions/product/:id": ["catalog", "subscription", "notStaff"],
    "POST voucher": trading,
    "DELETE voucher/:id": ["voucher", "subscription", "notStaff"],
    "POST category": [...trading, "catalog", "setting"],
    "DELETE category/:id": "setting",
    "POST payment": trading,
    "DELETE payment/:id": [...trading, "notStaff"],
    "POST parties/:partyId/notes": trading,
    "DELETE party-notes/:id": trading,
    "POST subscriptions-members/member": "subscription",
    "DELETE subscriptions-members/member/:id": "subscription",
    "POST subscriptions": trading,
    "DELETE subscriptions/:id": trading,
    "POST member-progress": "subscription",
    "DELETE member-progress/:id": "subscription",
    "POST enquiry": "subscription",
    "DELETE enquiry/:id": "subscription",
    "POST enquiry-notes": "subscription",
    "DELETE enquiry-notes/:id": "subscription",
    "POST training-plans": "subscription",
    "DELETE training-plans/:id": "subscription",
    "POST sync": "member",
    "GET sync-batch/:id": "member",
  },
  realtime: {
    "GET sync/reverb-config": "member",
    "POST broadcasting/auth": "member",
  },
  recycleBin: {
    "GET catalog/deleted/products": "owner",
    "POST catalog/restore/products/:id": "owner",
    "DELETE catalog/permanent-delete/products/:id": "owner",
    "GET deleted/parties": "owner",
    "POST restore/parties/:id": "owner",
    "DELETE permanent-delete/parties/:id": "owner",
    "GET deleted/vouchers": "owner",
    "POST restore/vouchers/:id": "owner",
    "DELETE permanent-delete/vouchers/:id": "owner",
    "GET subscriptions-members/member-deleted": "owner",
    "POST subscriptions-members/member-restore/:id": "owner",
    "DELETE subscriptions-members/member-force-delete/:id": "owner",
    "GET enquiry-deleted": "owner",
    "POST enquiry/restore/:id": "owner",
    "DELETE enquiry/permanent-delete/:id": "owner",
  },
  rewards: {
    "GET party/:id/reward-notes": trading,
  },
  sampleData: {
    "GET sample-data/status": "member",
    "POST sample-data/install": "owner",
    "DELETE sample-data/delete": "owner",
  },
  settings: {
    "GET setting": "member",
    "PUT update-business-setting": "setting",
  },
  sharing: {
    "GET voucher-share-invoice": ["voucher", "subscription"],
    "GET party-whatsapp-share-logs/:phone": "parties",
  },
  statements: {
    "POST voucher/invoices": "voucher",
  },
  stock: {
    "GET stock-sync": "member",
    "GET catalog/stocklog": ["catalog", "reports"],
  },
  support: {
    "GET ": "anyone",
    "POST config/check-version": "anyone",
    "POST config/check-system-time": "anyone",
    "POST logs/log-data/:id": "member",
    "POST logs/report-issue": "user",
  },
  taxes: {
    "GET taxes": "member",
    "POST taxes": "setting",
    "PUT taxes/:code": "setting",
    "DELETE taxes/:code": "setting",
    "PUT update-tax": "setting",
  },
  terminals: {
    "POST tenants/init-install": "member",
    "PUT tenants/get-acl": "member",
    "GET terminals": "member",
    "GET terminals/user/:id": "self",
    "POST auth/logout-device": "setting",
    "PUT auth/other-logout-device": "member",
    "PUT terminals/update-resources/:id": "self",
    "GET terminals/resources/:id": "member",
  },
};
