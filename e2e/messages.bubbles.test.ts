import type { Page } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';
import { DESKTOP, journey, reload } from './journey';

const app = journey();

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const bubble = (page: Page, name: RegExp) => page.getByRole('group', { name }).last();
const openConversation = async (page: Page, name: string) => {
  await page.getByRole('tab', { name: /^Rezuva Vo/ }).click();
  await button(page, new RegExp(`^@?${name}`)).click();
  await page.getByRole('log').waitFor();
};
/** Opens the message's menu by a right click next to the bubble's own controls. */
const openMessageMenu = (page: Page, name: RegExp) =>
  bubble(page, name).click({ button: 'right', position: { x: 3, y: 30 } });

/** Creates two users who have replied to each other, so no message request is pending. */
async function createFriends(...names: [string, string]) {
  const [first, second] = await Promise.all(names.map((name) => app.backend.person(name)));
  await app.backend.insert('messages', { sender_id: first.id, recipient_id: second.id, body: 'Tonight?' });
  await app.backend.insert('messages', { sender_id: second.id, recipient_id: first.id, body: 'Tonight!' });
  return [first, second] as const;
}

test('sends photos, locations and events, and forwards selected messages', async () => {
  const [me, partner] = await createFriends('thandi', 'sipho');
  const friend = await app.backend.person('lebo');
  await app.backend.insert('messages', { sender_id: friend.id, recipient_id: me.id, body: 'Any plans?' });
  await app.backend.insert('events', { author_id: me.id, title: 'Roof party', event_date: '2099-03-06' });
  const phone = await app.open({ at: '/chats', as: me });
  await phone.context().grantPermissions(['geolocation']);
  await phone.context().setGeolocation({ latitude: -26.2, longitude: 28.04 });
  const desk = await app.open({ at: '/chats', as: partner, device: DESKTOP });
  await openConversation(phone, 'sipho');
  await openConversation(desk, 'thandi');

  // The first upload fails; the photo is sent later, even after an app restart.
  await phone.route(/\/storage\/v1\/object\//, (route) => route.abort());
  await button(phone, /attach/i).click();
  const chooser = phone.waitForEvent('filechooser');
  await button(phone, 'Camera').click();
  await (await chooser).setFiles('assets/readme.png');
  await button(phone, 'Photo. Open it').waitFor();
  await button(phone, 'Send again').waitFor();
  await reload(phone);
  await openConversation(phone, 'sipho');
  await button(phone, 'Photo. Open it').waitFor();
  await button(phone, 'Send again').waitFor();
  await phone.unroute(/\/storage\/v1\/object\//);
  await button(desk, 'Photo. Open it').click();
  await desk.getByRole('dialog', { name: 'Photo' }).getByRole('img').waitFor();
  await button(desk, 'Close').click();

  // The location is sent only after a confirmation.
  await button(phone, /attach/i).click();
  await button(phone, 'Location').click();
  await phone.getByText('@sipho will see exactly where you are', { exact: false }).waitFor();
  await button(phone, 'Cancel').click();
  await button(phone, 'Share Yolv').click();
  await button(phone, /^Share Roof party/).click();
  await button(desk, /^View Yolv, Roof party/).waitFor();
  await app.backend.sql(`update events set event_time = '23:15' where title = 'Roof party'`);
  await button(desk, /^View Yolv, Roof party, .* 23:15/).waitFor();
  expect(await bubble(desk, /Shared location/).count()).toBe(0);

  await openMessageMenu(desk, /Check out this Yolv!/);
  await button(desk, 'React with 🔥').click();
  await bubble(phone, /Check out this Yolv!.*reaction 🔥/).waitFor();
  await openMessageMenu(desk, /Check out this Yolv!/);
  await desk.getByRole('menuitem', { name: 'Reply' }).click();
  await desk.getByText('Replying to @thandi').waitFor();
  await desk.keyboard.type('Save me a seat');
  await desk.keyboard.press('Enter');
  await bubble(phone, /Save me a seat/).waitFor();

  await openMessageMenu(desk, /Check out this Yolv!/);
  await desk.getByRole('menuitem', { name: 'Report' }).click();
  await desk.getByRole('dialog', { name: 'Report Message' }).getByRole('radio', { name: 'Other' }).click();
  await button(desk, 'Submit Report').click();
  await button(desk, 'Done').click();
  expect(await app.backend.sql('select target_type from reports')).toEqual([{ target_type: 'message' }]);

  await openMessageMenu(phone, /Check out this Yolv!/);
  await phone.getByRole('menuitem', { name: 'Select' }).click();
  await phone.getByRole('checkbox', { name: 'Choose this message' }).first().click();
  await button(phone, 'Share to...').click();
  await button(phone, 'Share with lebo').click();
  await phone.getByText('Shared selected messages to @lebo!').waitFor();
  const [{ body }] = await app.backend.sql('select body from messages where recipient_id = $1', [friend.id]);
  expect(body).toMatch(
    /^🔒 Shared messages from chat with @sipho:\n> .*\n> \*\*@thandi\*\*: Check out this Yolv!$/,
  );

  await button(desk, /^View Yolv, Roof party/).click();
  await desk.getByRole('heading', { name: 'Roof party' }).waitFor();
});

test('shows the newest message completely below shared events', async () => {
  const [me, partner] = await createFriends('lindiwe', 'mpho');
  const event_id = await app.backend.insert('events', {
    author_id: partner.id,
    title: 'Roof party',
    event_date: '2099-03-06',
    venue_name: 'Sky Deck',
  });
  for (const shared of [{ event_id }, { event_id }, { event_id }, {}])
    await app.backend.insert('messages', {
      ...{ sender_id: partner.id, recipient_id: me.id, body: 'This one?' },
      ...shared,
    });
  // Delay the events, so that they load before, during and after the scroll to the last message.
  for (const delay of [0, 50, 150, 400]) {
    const phone = await app.open({ as: me, at: '/chats' });
    await phone.route(/rest\/v1\/events/, async (route) => {
      await phone.waitForTimeout(delay);
      await route.continue();
    });
    await openConversation(phone, 'mpho');
    await button(phone, /^View Yolv, Roof party, .*Sky Deck/)
      .last()
      .waitFor();
    await phone.waitForTimeout(500);
    await waitUntil(async () => {
      const newest = (await bubble(phone, /This one/).boundingBox())!;
      const list = (await phone.getByRole('log').boundingBox())!;
      return newest.y + newest.height <= list.y + list.height;
    });
  }
});

test('keeps the position in old messages and counts new ones', async () => {
  const [me, partner] = await createFriends('naledi', 'kabelo');
  await app.backend.sql(
    `insert into messages (sender_id, recipient_id, body, created_at)
     select $1, $2, 'Line ' || n, now() - interval '30 days' + n * interval '1 hour' from generate_series(1, 250) n`,
    [partner.id, me.id],
  );
  const page = await app.open({ at: '/chats', as: me, device: DESKTOP });
  await openConversation(page, 'kabelo');
  await page.getByText('Tonight!', { exact: true }).filter({ visible: true }).last().waitFor();
  await page.getByRole('log').hover();
  // Messages before the newest hundred load on scrolling up.
  await waitUntil(
    async () => {
      await page.mouse.wheel(0, -1500);
      return page.getByText(/^Line \d+$/).allInnerTexts();
    },
    (texts) => texts.some((text) => Number(text.slice(5)) <= 120),
  );
  await page.waitForTimeout(500);
  const messageBubbles = await page.getByText(/^Line \d+$/).all();
  const positions = await Promise.all(messageBubbles.map((message) => message.boundingBox()));
  const visibleBubble =
    messageBubbles[positions.findIndex((position) => position && position.y > 200 && position.y < 600)];
  const message = page.getByText((await visibleBubble.textContent())!, { exact: true });
  const before = await message.boundingBox();
  for (const body of ['One', 'Two'])
    await app.backend.insert('messages', { sender_id: partner.id, recipient_id: me.id, body });
  await button(page, /^2 new messages/).waitFor();
  expect(Math.abs((await message.boundingBox())!.y - before!.y)).toBeLessThan(2);
  await button(page, /^2 new messages/).click();
  await page.getByText('Two', { exact: true }).waitFor();
  await button(page, /new messages/).waitFor({ state: 'detached' });
});
