/*
 * Shows a page with coin packs and turns the submitted form into a call of the database function
 * `credit_payment`. The GET route puts the user id and a new reference into hidden fields, and the
 * POST route passes them on with the chosen number of coins. No state is kept here between the two
 * requests, so the form has to carry everything.
 */
import { randomUUID } from 'node:crypto';
import { Hono } from 'hono';
import { html } from 'hono/html';
import type { BackendContext } from './app';
import { createRoleKey } from './callers';

const PACK_SIZES = [100, 500, 2000];
const UUID_PATTERN = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i;

/**
 * The `html` tag escapes plain strings, while content that was itself built with `html` is
 * inserted as markup.
 */
const renderPage = (title: string, content: unknown) => html`<!doctype html>
  <html lang="en-ZA">
    <head>
      <meta charset="utf-8" />
      <meta name="viewport" content="width=device-width, initial-scale=1" />
      <title>${title}</title>
      <style>
        body { margin: 0 auto; max-width: 420px; padding: 32px 20px; background: #0d1112; color: #fff;
          font: 17px/1.5 system-ui, sans-serif; }
        button { width: 100%; min-height: 50px; margin: 6px 0; border: 0; border-radius: 14px; background: #00f2ff;
          font: 800 16px system-ui, sans-serif; }
      </style>
    </head>
    <body><h1>${title}</h1>${content}</body>
  </html>`;

/**
 * Mocks the payment page. It credits coins like a payment service, with the service key and a payment
 * reference, so that a form sent twice counts once.
 */
export function mockPaymentRoutes({ settings }: BackendContext) {
  const routes = new Hono();
  routes.get('/', (context) => {
    const user = context.req.query('uid') ?? '';
    // A missing `uid` was turned into an empty string, which fails the pattern too.
    if (!UUID_PATTERN.test(user))
      return context.html(renderPage('Sign in first', 'Open this page from the app.'), 400);
    // The buttons share one name, and a browser sends only the value of the one that was pressed.
    const coinPackButton = (coins: number) =>
      html`<button name="coins" value="${coins}">${coins} coins</button>`;
    // The reference is created when the page is rendered, not when it is sent. Submitting the same
    // page again therefore repeats it, while a reload makes a new one and allows another purchase.
    return context.html(
      renderPage(
        'Buy coins',
        html`<p>A stand-in for the payment page: nothing is paid.</p>
          <form method="post">
            <input type="hidden" name="uid" value="${user}" />
            <input type="hidden" name="reference" value="${randomUUID()}" />
            ${PACK_SIZES.map(coinPackButton)}
          </form>`,
      ),
    );
  });
  routes.post('/', async (context) => {
    const { uid, reference, coins } = await context.req.parseBody();
    const key = await createRoleKey(settings.jwtSecret, 'service_role');
    const response = await fetch(`${settings.publicUrl}/rest/v1/rpc/credit_payment`, {
      method: 'POST',
      headers: { apikey: key, authorization: `Bearer ${key}`, 'content-type': 'application/json' },
      body: JSON.stringify({ p_reference: reference, p_user_id: uid, p_coins: Number(coins) }),
    });
    // Any error status from the database call ends in the same page, whatever the cause.
    if (!response.ok) return context.html(renderPage('That did not work', 'No coins were added.'), 400);
    return context.html(renderPage('Thank you', `${Number(coins)} coins are yours. Go back to the app.`));
  });
  return routes;
}
