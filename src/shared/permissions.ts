/** The areas of a business that a user can be given access to. */
export const permissions = ["parties", "catalog", "voucher", "reports", "subscription", "setting"] as const;

export type Permission = (typeof permissions)[number];
