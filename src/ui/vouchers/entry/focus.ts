// The way that Enter takes through the form: party, item, quantity, next item, and at last the payment.

export const PARTY_FIELD = "party-typeahead";
export const PAYMENT_FIELD = "payment-amount";
export const itemField = (key: number) => `product-typeahead-${key}`;
export const quantityField = (key: number) => `quantity-${key}`;

export function focusField(id: string): void {
  const field = document.getElementById(id);
  field?.focus();
  if (field instanceof HTMLInputElement) field.select();
}
