/*
 * Builds the account page and the notice page as complete HTML responses with styles and script
 * inlined. Buttons and forms describe their work in data attributes: `data-opens` names the form
 * to show, and `data-message` holds the JSON posted to the parent window. The script sends a form
 * with fetch, posts its message only if the answer is ok, and then reloads the same address, so
 * the code in the query is used again.
 */
import { html, raw } from "hono/html";
import { editions, type Flavor } from "#shared/editions.ts";
import type { TenantEntry } from "../businesses/businesses.ts";
import type { User } from "../frame/access.ts";

/**
 * Hono's `html` gives either a string or a promise of one, and this type covers both. That is why
 * `page` awaits the result.
 */
type Markup = ReturnType<typeof html>;

/**
 * `--brand` is not set here but on the html element by `page`, from the edition's colour.
 */
const styles = `
  body { margin: 0; background: #f5f6f8; color: #1c2430; font: 14px/1.5 "Noto Sans", "Segoe UI", system-ui, sans-serif }
  main { max-width: 760px; margin: 36px auto; padding: 0 20px }
  h1, h2, h3, p { margin: 0 }
  h1 { font-size: 20px }
  h2 { margin: 28px 0 10px; font-size: 15px }
  h3 { font-size: 14px }
  p { color: #667085; font-size: 13px }
  section, .row { display: flex; flex-wrap: wrap; align-items: center; gap: 8px }
  section { margin-bottom: 10px; padding: 16px 18px; border: 1px solid #e5e7eb; border-radius: 10px; background: #fff }
  section > div:first-child, input { flex: 1; min-width: 0 }
  button, input { padding: 6px 14px; border: 1px solid #ced4da; border-radius: 6px; background: #fff; font: inherit }
  button { cursor: pointer; font-size: 13px; font-weight: 600 }
  .primary { border-color: var(--brand); background: var(--brand); color: #fff }
  .danger, [role=alert] { color: #c92a2a }
  mark { margin-right: 6px; padding: 3px 10px; border-radius: 12px; background: #dcfce7; color: #15803d; font-size: 12px }
  form { width: 100%; margin-top: 8px; padding-top: 12px; border-top: 1px solid #e5e7eb }
  .row { margin-top: 6px }`;

/** Tells the program around the frame what was done. Its messages hold nothing that the program does not know. */
const script = `
  const code = new URLSearchParams(location.search).get("code");
  const tell = (element) => parent.postMessage(JSON.parse(element.dataset.message), "*");

  document.addEventListener("click", ({ target }) => {
    if (target.matches("button[data-message]")) tell(target);
    if (!target.dataset.opens) return;
    for (const form of document.forms) form.hidden = form.id !== target.dataset.opens || !form.hidden;
    document.getElementById(target.dataset.opens).business_name.focus();
  });

  document.addEventListener("submit", async (event) => {
    event.preventDefault();
    const form = event.target;
    const body = JSON.stringify({ code, business_name: form.business_name.value });
    try {
      const answer = await fetch(form.action, { method: form.dataset.method, body });
      if (!answer.ok) throw new Error((await answer.json()).message);
      tell(form);
      location.reload();
    } catch (error) {
      form.querySelector("[role=alert]").textContent = error.message;
    }
  });`;

async function page(flavor: Flavor, content: Markup, status = 200): Promise<Response> {
  const { title, brandColor } = editions[flavor];
  // Interpolated values are escaped by the `html` tag. Styles and script go in through `raw`,
  // because browsers do not decode entities inside those elements and an escaped quote would break
  // them. Only constants may be passed that way.
  const markup = await html`<!doctype html>
    <html lang="en" style="--brand: ${brandColor}">
      <head><meta charset="utf-8" /><title>${title} account</title><style>${raw(styles)}</style></head>
      <body><main>${content}</main><script>${raw(script)}</script></body>
    </html>`;
  // The address holds the access code.
  const headers = { "Content-Type": "text/html", "Cache-Control": "no-store", "Referrer-Policy": "no-referrer" };
  return new Response(String(markup), { status, headers });
}

/**
 * The messages are JSON inside attributes. Escaping turns their quotes into entities, and the
 * browser decodes these again before the script parses `dataset.message`.
 */
function ownerControls({ id, business_name, pivot }: TenantEntry, isCurrent: boolean): Markup {
  const renamed = JSON.stringify({ action: "tenant_modified", userId: pivot.user_id });
  // `is_active` tells the receiver whether the deleted business is the one marked as current.
  const deleted = JSON.stringify({
    action: "tenant_delete",
    userId: pivot.user_id,
    tenantId: { id },
    is_active: isCurrent,
  });
  // Ids carry the business id because several cards share the page: for business 7, the button's
  // `rename-7` opens the form `rename-7`, hides the other forms, and closes it on a second click.
  // Both inputs must be called `business_name`, as the script reads that field from whichever form
  // is sent. HTML forms know no PUT or DELETE, so the method travels in `data-method` for fetch.
  return html`
    <button data-opens="rename-${id}">Rename</button>
    <button data-opens="delete-${id}" class="danger">Delete</button>
    <form hidden id="rename-${id}" action="/account/businesses/${id}" data-method="PUT" data-message="${renamed}">
      <label for="name-${id}">New name</label>
      <div class="row">
        <input required id="name-${id}" name="business_name" value="${business_name}" />
        <button class="primary">Save</button>
      </div>
      <p role="alert"></p>
    </form>
    <form hidden id="delete-${id}" action="/account/businesses/${id}" data-method="DELETE" data-message="${deleted}">
      <label for="proof-${id}">Nobody will be able to open this business again. Type its name to go on.</label>
      <div class="row">
        <input required id="proof-${id}" name="business_name" autocomplete="off" />
        <button class="danger">Delete for good</button>
      </div>
      <p role="alert"></p>
    </form>`;
}

/**
 * Switching sends no request to the server. The button only posts the whole entry to the parent
 * window, which has to act on it.
 */
function businessCard(business: TenantEntry, isCurrent: boolean): Markup {
  const switched = JSON.stringify({ action: "tenant_switch", tenant_id: business });
  // Leaving out the controls for others only tidies the view; the PUT and DELETE routes check
  // ownership themselves.
  return html`<section aria-label="${business.business_name}">
    <div><h3>${business.business_name}</h3><p>${business.business_address}</p></div>
    ${isCurrent ? html`<mark>Current</mark>` : html`<button class="primary" data-message="${switched}">Switch</button>`}
    ${business.pivot.is_owner ? ownerControls(business, isCurrent) : ""}
  </section>`;
}

/**
 * `currentId` is compared strictly with each id, so it must be a number. Logging out, too, is only
 * a message to the parent window.
 */
export function portalPage(flavor: Flavor, user: User, businesses: TenantEntry[], currentId: number) {
  return page(
    flavor,
    html`<section>
        <div><h1>${user.name}</h1><p>+91 ${user.phone}</p></div>
        <button class="danger" data-message="${JSON.stringify({ action: "logout" })}">Logout</button>
      </section>
      <h2>Your businesses</h2>
      ${businesses.map((business) => businessCard(business, business.id === currentId))}`,
  );
}

/**
 * Answers with status 401, yet as a readable page, since it is shown directly to the visitor.
 */
export function noticePage(flavor: Flavor, notice: string) {
  return page(flavor, html`<section role="alert">${notice}</section>`, 401);
}
