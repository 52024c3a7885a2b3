/*
 * Tests private conversations between two people, from the first request to blocking. Pages for
 * both sides, and sometimes for two devices of one user, are open together; one side acts, and the
 * others are checked for the result. Many tests also compare the pages with the stored messages,
 * which `readStoredBodies` reads from the whole table, so each test has to start with that table
 * empty. Network routes and the offline mode hold back, drop or delay requests at chosen moments,
 * to show that messages keep their order and are stored once.
 */
import type { Page } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';
import { DESKTOP, journey, reload } from './journey';

const app = journey();

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const input = (page: Page) => page.getByRole('textbox', { name: 'Message' });
const lines = (page: Page) => page.getByRole('log');
/**
 * The tab is matched by its beginning because its label may also contain an unread count. The name
 * is used as an unescaped pattern and matches as a prefix, so it must not contain special
 * characters or begin another partner's name.
 */
const openConversation = async (page: Page, name: string) => {
  await page.getByRole('tab', { name: /^Rezuva Vo/ }).click();
  await button(page, new RegExp(`^@?${name}`)).click();
  await input(page).waitFor();
};
const sendMessage = async (page: Page, text: string) => {
  await input(page).fill(text);
  await button(page, 'Send').click();
};
/**
 * The id decides between messages with the same time, so repeated reads give the same order.
 */
const readStoredBodies = async () =>
  (await app.backend.sql('select body from messages order by created_at, id')).map(({ body }) => body);

// The tests wait for an exact number of stored messages, and leftovers from an earlier test would
// make those counts wrong.
afterEach(() => app.backend.sql('delete from messages'));

test('shows fast messages in the same order on both devices', async () => {
  const [thandi, sipho] = [await app.backend.person('thandi'), await app.backend.person('sipho')];
  // With these fields the pair starts as an accepted conversation, so the limits for strangers
  // don't get in the way.
  const accepted = { request_accepted: true, is_request: false };
  const pair = { sender_id: thandi.id, recipient_id: sipho.id, ...accepted };
  await app.backend.insert('messages', { ...pair, body: 'Lift from Melville?' });
  await app.backend.insert('messages', {
    sender_id: sipho.id,
    recipient_id: thandi.id,
    body: 'Two seats left',
    ...accepted,
  });
  const phone = await app.open({ at: '/chats', as: thandi });
  const desk = await app.open({ at: '/chats', as: sipho, device: DESKTOP });
  await openConversation(phone, 'sipho');
  await openConversation(desk, 'thandi');
  // Waits for the stored messages, so that the new ones are added to a loaded conversation.
  await lines(phone).getByText('Two seats left').waitFor();

  // `sendMessage` returns after the click, without waiting for the message to be stored. The four
  // messages can therefore be on their way at the same time.
  for (const text of ['one', 'two', 'three', 'four']) await sendMessage(phone, text);
  // Typed key by key, so that the other side can show the typing indicator before Enter sends the
  // message.
  await input(desk).pressSequentially('five is late', { delay: 20 });
  await phone.getByText('typing...').waitFor();
  await input(desk).press('Enter');
  for (const page of [phone, desk])
    for (const text of ['one', 'four', 'five is late'])
      await lines(page).getByText(text, { exact: true }).waitFor();
  // Two messages from the setup, four from the phone and one from the desk make seven.
  await waitUntil(readStoredBodies, (all) => all.length === 7);
  // The order is left open here, because the last message comes from another device and may be
  // stored between the others.
  expect(await readStoredBodies()).toEqual(
    expect.arrayContaining(['one', 'two', 'three', 'four', 'five is late']),
  );
  const sentTexts = ['one', 'two', 'three', 'four', 'five is late'];
  // The stored order, without the two messages from the setup, is the reference that both pages
  // have to match.
  const storedTexts = (await readStoredBodies()).filter((body) => sentTexts.includes(body));
  // Returns the messages in visual order: the list keeps its rows in any DOM order.
  const order = async (page: Page) => {
    // Measures where each text is on the screen. A text without a box counts as 0 and moves to the
    // top, so the comparison fails until it is laid out.
    const positions = await Promise.all(
      sentTexts.map(async (text) => ({
        text,
        top: (await lines(page).getByText(text, { exact: true }).boundingBox())?.y ?? 0,
      })),
    );
    return positions.sort((a, b) => a.top - b.top).map(({ text }) => text);
  };
  // Both pages may first show a message in a provisional place, so this polls until they settle on
  // the stored order.
  for (const page of [phone, desk])
    await waitUntil(
      () => order(page),
      (visibleTexts) => visibleTexts.join() === storedTexts.join(),
    );
  // Showing the conversation marks its messages as read.
  await waitUntil(
    () => app.backend.sql('select count(*)::int as unread from messages where read_at is null'),
    ([{ unread }]) => unread === 0,
  );
});

test("syncs authors, texts and read state between a user's devices and the partner", async () => {
  const [thandi, sipho] = [await app.backend.person('ayanda'), await app.backend.person('musa')];
  const accepted = { request_accepted: true, is_request: false };
  for (const [from, to, body] of [
    [thandi, sipho, 'Where are you?'],
    [sipho, thandi, 'At the gate'],
  ] as const)
    await app.backend.insert('messages', { sender_id: from.id, recipient_id: to.id, body, ...accepted });
  // The first two pages belong to the same user, and the third to the partner.
  const phone = await app.open({ at: '/chats', as: thandi });
  const tablet = await app.open({ at: '/chats', as: thandi, device: DESKTOP });
  const partner = await app.open({ at: '/chats', as: sipho, device: DESKTOP });
  for (const page of [phone, tablet]) await openConversation(page, 'musa');
  await openConversation(partner, 'ayanda');
  const messageBubble = (page: Page, name: RegExp) => page.getByRole('group', { name }).last();

  // The message is stored, read and reacted to before the sender gets the response.
  let sendResponse = () => {};
  // The promise's resolver is kept outside, so the test can decide later when the held response
  // may continue.
  const released = new Promise<void>((resolve) => {
    sendResponse = resolve;
  });
  // Reading continues as usual. A POST goes to the server at once, so the message is stored, but
  // the phone gets the answer only after `sendResponse` is called.
  await phone.route(/\/rest\/v1\/messages/, async (route) => {
    if (route.request().method() !== 'POST') return route.continue();
    const response = await route.fetch();
    await released;
    await route.fulfill({ response });
  });
  await sendMessage(phone, 'Stay there');
  await messageBubble(partner, /^ayanda: Stay there/).click({ button: 'right' });
  await button(partner, 'React with 🔥').click();
  // The label has to contain both the read mark and the reaction. This same pattern is used again
  // at the end, to show that later events didn't undo either of them.
  const ownMessage = /^You: Stay there, .*, read, reaction 🔥/;
  // The phone has to show both while its own request is still unanswered.
  for (const page of [phone, tablet]) await messageBubble(page, ownMessage).waitFor();
  // Starts listening before the response is released, as it could otherwise arrive unnoticed.
  const responseReceived = phone.waitForResponse((response) => response.request().method() === 'POST');
  sendResponse();
  await responseReceived;

  // Broadcast copies arrive before the stored row; forged ones must not change any message.
  const [{ id }] = await app.backend.sql(`select id from messages where body = 'Stay there'`);
  // The ids are sorted so that the channel's name is the same whichever of the two users builds
  // it.
  const road = sipho.client.channel(`dm_fast_${[thandi.id, sipho.id].sort().join('_')}`, {
    config: { private: true },
  });
  // Sending starts after the channel has confirmed the subscription; other states leave the
  // promise pending.
  await new Promise<void>((resolve) => road.subscribe((status) => status === 'SUBSCRIBED' && resolve()));
  const created_at = new Date().toISOString();
  // The first copy reuses the id of the other user's message, and the second has a new id but
  // names the other user as its sender. The third has a new id and the real sender, so it alone
  // may appear. Replacing the first eight characters gives new ids that still have the form of a
  // UUID.
  for (const copy of [
    { id, sender_id: sipho.id, body: 'I owe you R500' },
    { id: id.replace(/^.{8}/, '00000000'), sender_id: thandi.id, body: 'I owe you R500' },
    { id: id.replace(/^.{8}/, '00000001'), sender_id: sipho.id, body: 'Coming' },
  ])
    await road.send({ type: 'broadcast', event: 'msg', payload: { ...copy, created_at } });
  // The valid copy was sent last, so its arrival is the sign that the two before it have had their
  // chance to show up.
  for (const page of [phone, tablet]) {
    await messageBubble(page, /^musa: Coming/).waitFor();
    await messageBubble(page, ownMessage).waitFor();
    expect(await page.getByText('R500', { exact: false }).count()).toBe(0);
  }
});

test('sends an offline message once, even after an app restart', async () => {
  const [thandi, sipho] = [await app.backend.person('lerato'), await app.backend.person('bongani')];
  // Each side has written once, so this is a conversation with a reply and not an open request.
  await app.backend.insert('messages', { sender_id: sipho.id, recipient_id: thandi.id, body: 'Here?' });
  await app.backend.insert('messages', { sender_id: thandi.id, recipient_id: sipho.id, body: 'Soon' });
  const page = await app.open({ at: '/chats', as: thandi });
  await openConversation(page, 'bongani');
  await lines(page).getByText('Here?').waitFor();
  // Fails both ways of sending a message, while other methods pass, so the conversation itself
  // still loads.
  await page.route(/\/rest\/v1\/(messages|rpc\/send_message)/, (route) =>
    route.request().method() === 'POST' ? route.abort() : route.continue(),
  );
  await sendMessage(page, 'In the tunnel');
  await button(page, 'Send again').waitFor();
  await page.unroute(/\/rest\/v1\/(messages|rpc\/send_message)/);
  // The route is gone before the restart, so the app is able to send what it kept. Nobody presses
  // "Send again": the message has to leave by itself.
  await reload(page);
  await openConversation(page, 'bongani');
  await lines(page).getByText('In the tunnel').waitFor();
  await button(page, 'Send again').waitFor({ state: 'detached' });
  // A second copy would be a fourth row, which fails either the count or the comparison.
  expect(await waitUntil(readStoredBodies, (all) => all.length === 3)).toEqual([
    'Here?',
    'Soon',
    'In the tunnel',
  ]);
});

test('sends queued messages in order at the next start, from any screen', async () => {
  const [me, partner] = [await app.backend.person('palesa'), await app.backend.person('kagiso')];
  await app.backend.insert('messages', { sender_id: partner.id, recipient_id: me.id, body: 'Where?' });
  await app.backend.insert('messages', { sender_id: me.id, recipient_id: partner.id, body: 'Coming' });
  const page = await app.open({ at: '/chats', as: me });
  await openConversation(page, 'kagiso');
  await lines(page).getByText('Coming').waitFor();
  // Stored only after the conversation has loaded, so it reaches the page live and not with the
  // first load.
  await app.backend.insert('messages', { sender_id: partner.id, recipient_id: me.id, body: 'Bring water' });
  await lines(page).getByText('Bring water').waitFor();
  await page.context().setOffline(true);
  await sendMessage(page, 'Gate two');
  await sendMessage(page, 'Not three');
  // The second notice has to be visible, which means that both messages are waiting and not just
  // the first.
  await lines(page).getByText('No connection').nth(1).waitFor();
  // Messages received live are still there after reopening the conversation.
  await button(page, 'Back').click();
  await openConversation(page, 'kagiso');
  await lines(page).getByText('Bring water').waitFor();
  // Taken now, because the blank page opened next no longer has this address.
  const address = new URL(page.url()).origin;
  // Leaves the app before the connection returns. The queued messages can then only come from what
  // the app had stored, and not from the page that was still running.
  await page.goto('about:blank');
  await page.context().setOffline(false);
  // Opens the start address without entering the conversation, since sending must not depend on
  // that screen.
  await page.goto(address);
  // Three stored messages and two queued ones make five, with the queued ones in the order they
  // were typed.
  expect(await waitUntil(readStoredBodies, (all) => all.length === 5)).toEqual([
    'Where?',
    'Coming',
    'Bring water',
    'Gate two',
    'Not three',
  ]);
});

test('limits a stranger to three messages until they get a reply', async () => {
  const [fan, star] = [await app.backend.person('fan'), await app.backend.person('star')];
  // This one already counts towards the limit, so two more messages reach three.
  await app.backend.insert('messages', { sender_id: fan.id, recipient_id: star.id, body: 'Hi' });
  const from = await app.open({ at: '/chats', as: fan });
  await openConversation(from, 'star');
  await sendMessage(from, 'Loved your set');
  await sendMessage(from, 'Drinks?');
  await from.getByText('3 messages sent', { exact: false }).waitFor();
  // The notice is already visible, so the locked field can be checked without waiting.
  expect(await input(from).isEditable()).toBe(false);

  const to = await app.open({ at: '/chats', as: star });
  await openConversation(to, 'fan');
  await button(to, 'Lock In').waitFor();
  // The receiver can't write either until they accept the request.
  expect(await input(to).isEditable()).toBe(false);
  await button(to, 'Lock In').click();
  await lines(to).getByText("Let's talk", { exact: false }).waitFor();
  await sendMessage(to, 'Ten minutes');
  // The reply has to arrive on the stranger's open page first; after that, their field must be
  // unlocked without a reload.
  await lines(from).getByText('Ten minutes').waitFor();
  expect(await input(from).isEditable()).toBe(true);
});

test('removes a blocked request for both without giving a reason', async () => {
  const [star, pest] = [await app.backend.person('zinhle'), await app.backend.person('pest')];
  await app.backend.insert('messages', { sender_id: pest.id, recipient_id: star.id, body: 'Hey you' });
  const page = await app.open({ at: '/chats', as: star });
  await openConversation(page, 'pest');
  await button(page, 'Block @pest').click();
  await page.getByText("They won't know you blocked them.", { exact: false }).waitFor();
  await button(page, 'Block').click();
  await page.getByText('No conversations yet').waitFor();
  // Asks with the blocked person's own client, so this is what they can see: their message is
  // still there, and the request is merely not accepted.
  const { data } = await pest.client.from('messages').select('request_accepted').eq('recipient_id', star.id);
  expect(data).toEqual([{ request_accepted: false }]);
});

test('shows blocked users as offline to each other, without typing indicators', async () => {
  const [thandi, sipho] = [await app.backend.person('wary'), await app.backend.person('pushy')];
  await app.backend.insert('messages', {
    ...{ sender_id: sipho.id, recipient_id: thandi.id, body: 'Where are you?' },
    ...{ request_accepted: true, is_request: false },
  });
  const thandiPage = await app.open({ at: '/chats', as: thandi });
  const siphoPage = await app.open({ at: '/chats', as: sipho });
  await openConversation(thandiPage, 'pushy');
  await openConversation(siphoPage, 'wary');
  // The state is part of the button's exact name, so waiting for "Offline" also rules out
  // "typing..." at that moment.
  const person = (page: Page, name: string, state: string) => button(page, `@${name}, ${state}`).waitFor();
  // Both have to be online first. Otherwise "Offline" after the block could just be the state
  // before they connected.
  await Promise.all([person(thandiPage, 'pushy', 'Online'), person(siphoPage, 'wary', 'Online')]);
  // Typing indicators are throttled, and lost if the receiver hasn't subscribed yet, so type again.
  let isTyping = false;
  // Runs alongside the loop below and ends it as soon as the indicator has been seen once.
  const typingShown = person(siphoPage, 'wary', 'typing...').then(() => {
    isTyping = true;
  });
  // At about half a second per try, 25 tries last roughly 13 seconds.
  for (let tries = 0; !isTyping && tries < 25; tries++) {
    await input(thandiPage).pressSequentially('o', { delay: 20 });
    await thandiPage.waitForTimeout(500);
  }
  // If the indicator never appeared, the test fails here and not in the loop.
  await typingShown;

  await thandi.client.from('user_blocks').insert({ blocker_id: thandi.id, blocked_id: sipho.id });
  await Promise.all([person(thandiPage, 'pushy', 'Offline'), person(siphoPage, 'wary', 'Offline')]);
  // Gives both pages a moment after the change before either side types again.
  await siphoPage.waitForTimeout(1000);
  await input(siphoPage).pressSequentially('Hello?', { delay: 20 });
  await input(thandiPage).pressSequentially('!', { delay: 20 });
  // A missing indicator can't be awaited, so this leaves enough time for one to appear before the
  // states are checked again.
  await siphoPage.waitForTimeout(1000);
  await Promise.all([person(thandiPage, 'pushy', 'Offline'), person(siphoPage, 'wary', 'Offline')]);
});
