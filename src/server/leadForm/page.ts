/*
 * Renders the lead form and its thank-you page inside one shared frame. The `html` tag escapes
 * plain strings such as the business name, while content already made by `html` is inserted as
 * markup, so content should be built with the tag too.
 */
import { html } from "hono/html";

function page(businessName: string, content: ReturnType<typeof html>): Response {
  const document = html`<!doctype html>
    <html lang="en">
      <meta charset="utf-8" />
      <meta name="viewport" content="width=device-width, initial-scale=1" />
      <title>${businessName}</title>
      <style>
        body { margin: 0; padding: 24px; background: #f1f3f5; color: #1c2430; font: 15px system-ui, sans-serif; }
        main { max-width: 380px; margin: auto; padding: 24px; border-radius: 8px; background: white; }
        h1 { margin: 0 0 16px; font-size: 20px; }
        form, label { display: grid; gap: 4px; }
        form { gap: 14px; }
        input, textarea, button { padding: 9px; border: 1px solid #ced4da; border-radius: 6px; font: inherit; }
        button { border: 0; background: #0050d5; color: white; font-weight: 600; }
      </style>
      <main>
        <h1>${businessName}</h1>
        ${content}
      </main>
    </html>`;
  // `String` suffices because nothing inserted here is a promise; with one, `html` would return a
  // promise instead of the text.
  return new Response(String(document), { headers: { "Content-Type": "text/html; charset=utf-8" } });
}

/** What `phoneDigits` reads as ten digits: phones fill in their number with +91, and people type blanks. */
const PHONE_INPUT = String.raw`\P{Nd}*(([9९௯][1१௧]|[0०௦])\P{Nd}*)?(\p{Nd}\P{Nd}*){10}`;

/**
 * Without an action, the form posts to the address it was loaded from, which keeps the slug. The
 * maximum lengths repeat those of the server's schema and should change together with them.
 */
export const leadFormPage = (businessName: string) =>
  page(
    businessName,
    html`<form method="post">
      <label>Name <input name="name" required maxlength="100" /></label>
      <label>Mobile <input name="mobile" required type="tel" pattern="${PHONE_INPUT}" title="10 digits" /></label>
      <label>Notes <textarea name="notes" maxlength="1000"></textarea></label>
      <button>Submit</button>
    </form>`,
  );

/**
 * This answers the POST directly, without a redirect, so reloading it can send the entry again.
 */
export const thanksPage = (businessName: string) => page(businessName, html`<p>Thank you. We will call you soon.</p>`);
