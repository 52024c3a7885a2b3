/*
 * Drives the coin economy and the moderation desk through the pages a user sees, and compares what
 * they show with the rows in the database. The first test follows gifts from the giver's page,
 * through lost responses, to the receiver's cash-out, so its later amounts depend on the earlier
 * steps. The second keeps the desks of two admins open together, because a late decision needs a
 * page that still shows the old queue.
 */
import type { Page } from 'playwright-core';
import { DESKTOP, daysAhead, journey, reload } from './journey';

const app = journey();

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const expectVisible = (page: Page, text: string | RegExp) => page.getByText(text).first().waitFor();

/**
 * The request reaches the server and takes effect before the connection is cut, so the page can't
 * tell a completed payment from a failed one. Aborting without the fetch would test a request that
 * never arrived.
 */
const loseResponses = (page: Page, request: RegExp) =>
  page.route(request, async (route) => {
    await route.fetch();
    await route.abort('connectionreset');
  });

const createEvent = async (author_id: string, title: string) =>
  app.backend.insert('events', { author_id, title, event_date: daysAhead(1) });

test('charges a gift once and pays it out once, despite lost responses', async () => {
  const [host, fan] = await Promise.all([app.backend.person('kabza'), app.backend.person('fan')]);
  const event = await createEvent(host.id, 'Deep End');
  await app.backend.insert('coin_ledger', { user_id: fan.id, amount: 300 });
  const readPayments = async () => {
    const rows = await app.backend.sql('select amount from coin_ledger where amount < 0 order by amount');
    return rows.map(({ amount }) => amount);
  };
  const gift = /\/rpc\/process_gift/;
  const page = await app.open({ as: fan, at: `/event/${event}` });
  await button(page, 'Gift kabza').click();
  await loseResponses(page, gift);
  await button(page, 'Send High Five').click();
  await expectVisible(page, /^No response\. Try again: you only pay once/);
  // The route must go before the retry, or the second response would be lost as well.
  await page.unroute(gift);
  await button(page, 'Send High Five').click();
  await expectVisible(page, 'Sent High Five successfully! ⚡');
  // The server has now handled two requests for this gift, but the ledger holds one charge of 10.
  expect(await readPayments()).toEqual([-10]);

  await button(page, 'Gift kabza').click();
  await page.getByRole('radio', { name: /^Living Legend/ }).click();
  await loseResponses(page, gift);
  await button(page, 'Send Living Legend').click();
  await expectVisible(page, /^No response\. Try again/);
  await page.unroute(gift);
  // Instead of retrying, this round drops the page's state: after the reload, the gift dialog
  // itself has to report that the payment went through.
  await reload(page);
  await button(page, 'Gift kabza').click();
  await expectVisible(page, 'Your last gift was sent.');
  // 300 - 10 - 250 = 40 coins are left.
  await expectVisible(page, '40');
  expect(await readPayments()).toEqual([-250, -10]);

  const earner = await app.open({ as: host, at: '/profile' });
  await button(earner, 'Wallet').click();
  await earner.getByRole('tab', { name: 'Gifting & Earnings' }).click();
  // The two gifts cost 10 + 250 = 260 coins, and the host's wallet shows half that number as
  // diamonds.
  await expectVisible(earner, '130.0');
  await button(earner, 'CASH OUT').click();
  await earner.getByLabel('Diamonds', { exact: true }).fill('99.5');
  await button(earner, 'Submit Request').click();
  await expectVisible(earner, 'Minimum cash out is 100 diamonds.');
  await earner.getByLabel('Diamonds', { exact: true }).fill('100');
  // The double click tries to submit twice. One pending row and a balance of 130 - 100 = 30 show
  // that a single request was counted.
  await button(earner, 'Submit Request').dblclick();
  // The dialog contains the word "withdrawal" as well, so match the whole text.
  await expectVisible(earner, /^Withdrawal$/i);
  // The anchors matter: without them the old balance, 130.0, would match too.
  await expectVisible(earner, /^30\.0$/);
  expect(await app.backend.sql('select status from cashout_requests')).toEqual([{ status: 'pending' }]);
});

test("accepts only the first of two moderators' decisions, and keeps others out", async () => {
  const names = ['first', 'second', 'host', 'guest'];
  const [first, second, host, guest] = await Promise.all(names.map((name) => app.backend.person(name)));
  // Must happen before the desks open, since the pages read the role while loading.
  await app.backend.sql(`update profiles set role = 'admin' where id in ($1, $2)`, [first.id, second.id]);
  const [fake, real] = [await createEvent(host.id, 'Fake Fest'), await createEvent(host.id, 'Real Fest')];
  for (const target_id of [fake, real])
    await guest.client
      .from('reports')
      .insert({ target_id, target_type: 'event', reason: 'Spam or fake event' });

  const desk = async (person: typeof first) => {
    const page = await app.open({ as: person, at: '/profile', device: DESKTOP });
    // The user's role loads together with the name.
    await expectVisible(page, `@${person.username}`);
    const logo = (await page.getByText('DAV OROZO', { exact: true }).first().boundingBox())!;
    await page.mouse.move(logo.x + 4, logo.y + 4);
    await page.mouse.down();
    // Holding the logo down opens the desk. An admin's page shows when the hold has worked; a
    // guest's has nothing to wait for, so the hold lasts a fixed time.
    if (person === guest) await page.waitForTimeout(800);
    else
      await page
        .getByRole('progressbar', { name: 'Opening' })
        .or(page.getByText('SUPREME GOD VIEW'))
        .first()
        .waitFor();
    await page.mouse.up();
    return page;
  };
  const [firstPage, secondPage, guestPage] = await Promise.all([desk(first), desk(second), desk(guest)]);
  // Both desks must list the event before the first decision; otherwise the second moderator would
  // have no outdated entry to act on.
  await Promise.all([firstPage, secondPage].map((page) => button(page, 'Remove Fake Fest').waitFor()));
  await button(firstPage, 'Remove Fake Fest').click();
  await firstPage
    .getByRole('dialog', { name: 'Remove this event?' })
    .getByRole('button', { name: 'Remove' })
    .click();
  await expectVisible(firstPage, 'REMOVED');
  await button(secondPage, 'Restore Fake Fest').click();
  await expectVisible(secondPage, 'DECIDED ALREADY');
  await button(secondPage, 'Restore Fake Fest').waitFor({ state: 'detached' });
  await button(secondPage, 'Restore Real Fest').click();
  await expectVisible(secondPage, 'Nothing hidden — queue is clear. ✅');
  const remainingEvents = await app.backend.sql(
    'select title from events where author_id = $1 and deleted_at is null',
    [host.id],
  );
  expect(remainingEvents).toEqual([{ title: 'Real Fest' }]);
  // count() doesn't wait, so this comes last, long after the guest's hold has ended.
  expect(await guestPage.getByText('SUPREME GOD VIEW').count()).toBe(0);
});
