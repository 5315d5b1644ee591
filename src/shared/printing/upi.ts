const UPI_ID = /^[a-zA-Z0-9.\-_]{2,256}@[a-zA-Z]{2,64}$/;

export function isUpiId(text: string | null | undefined): boolean {
  return UPI_ID.test(text?.trim() ?? "");
}

/** The text of a payment QR code. The id is escaped, or an "&am=5" in it would change the payment. */
export function upiPaymentLink(upiId: string): string {
  return `upi://pay?pa=${encodeURIComponent(upiId.trim()).replaceAll("%40", "@")}`;
}
