import { screen } from '@testing-library/react-native/pure';
import { dropResponses, waitUntil } from '../../core/backend/testing';
import { renderApp } from './renderApp';
import { expectVisible, tapThrough, write } from './userActions';

const app = renderApp();

/** Waits until the balance has been refetched after a payment, also behind a dialog. */
const balanceIs = (text: string) =>
  waitUntil(() => screen.queryAllByText(text, { includeHiddenElements: true }).length);

test('completes, reviews and disputes bookings', async () => {
  const [me, driver] = await app.people('lebo', 'bongani');
  const book = (service_type: string) =>
    app.backend.insert('service_bookings', {
      client_id: me.id,
      provider_id: driver.id,
      service_type,
      pickup_address: 'Vilakazi St',
      amount_cents: 65_000,
    });
  await book('Bakkie');
  const storedState = app.row(
    `select string_agg(b.service_type || ' ' || b.status, ', ' order by b.service_type) as jobs,
      (select count(*)::int from disputes) as disputes, (select string_agg(r.comment, ', ') from service_reviews r) as reviews
     from service_bookings b`,
  );
  await app.open(me);
  await app.pressEach(storedState, [
    ['Rera Vode > Wallet', {}, 'The app takes no payment yet'],
    ['Job done ✓ > Cancel', {}],
    [
      'Job done ✓ > Job done ✓',
      { jobs: 'Bakkie completed' },
      'The job is done!',
      'Could not mark the job as done',
    ],
    [`Close > Review, @${driver.username} > SUBMIT REVIEW`, {}, '⚠️ Please add a short comment'],
  ]);
  await write('Feedback', 'On time');
  await app.pressEach(storedState, [['SUBMIT REVIEW', { reviews: 'On time' }, 'Review sent.']]);

  await book('Muscle');
  await app.pressEach(storedState, [
    ['Refresh', {}, 'MUSCLE'],
    [
      'Dispute > Dispute',
      { jobs: 'Bakkie completed, Muscle disputed', disputes: 1 },
      'Dispute opened',
      'Could not open dispute',
    ],
  ]);
});

test.each([
  ['marked as done on another device', 'completed', 'This job is marked as done already.', 'nomsa', 'vusi'],
  ['closed as unpaid after a block', 'unpaid', 'This booking stays unpaid.', 'noxolo', 'vuyisile'],
])("doesn't dispute a job that was %s", async (_, status, expectedText, ...names) => {
  const [client, me] = await app.people(...names);
  await app.backend.insert('service_bookings', {
    client_id: client.id,
    provider_id: me.id,
    service_type: 'Photography',
    amount_cents: 65_000,
  });
  const storedState = app.row('select status from service_bookings where client_id = $1', client.id);
  await app.open(me);
  await app.pressEach(storedState, [['Rera Vode > Wallet', {}, 'AGREED']]);
  // Simulates a bad connection: this device receives neither the new status nor the client's block.
  await app.backend.sql(`
    begin;
    set local session_replication_role = replica;
    update service_bookings set status = '${status}' where client_id = '${client.id}';
    insert into user_blocks (blocker_id, blocked_id) values ('${client.id}', '${me.id}');
    commit`);
  await app.pressEach(storedState, [['Dispute > Dispute', {}, expectedText]]);
});

test.each([
  ['who did a job', 'mandla', 'thuli'],
  ['who marked it as done on another device', 'dineo', 'vuyo'],
])('updates the open wallet of the user %s', async (side, mine, theirs) => {
  const [me, otherSide] = await app.people(mine, theirs);
  const [client, provider] = side === 'who did a job' ? [otherSide, me] : [me, otherSide];
  await app.backend.insert('service_bookings', { client_id: client.id, provider_id: provider.id });
  await app.open(me);
  await tapThrough('Rera Vode > Wallet');
  await expectVisible('AGREED');
  await client.client.from('service_bookings').update({ status: 'completed' }).eq('client_id', client.id);
  await expectVisible('COMPLETED');
});

test("updates the client's wallet and the provider's earnings", async () => {
  const [client, driver] = await app.people('naledi', 'sipho');
  const book = () =>
    app.backend.insert('service_bookings', {
      client_id: client.id,
      provider_id: driver.id,
      amount_cents: 65_000,
    });
  const release = () =>
    client.client.from('service_bookings').update({ status: 'completed' }).eq('client_id', client.id);
  await book();
  await app.open(client);
  await tapThrough('Rera Vode > Wallet');
  await expectVisible('AGREED');
  await release();
  await expectVisible('COMPLETED');

  await app.open(driver);
  await tapThrough('Explore > Yolv services · live > My Hub');
  await expectVisible('R650.00');
  await book();
  await release();
  await expectVisible('R1300.00');
});

test('completes and reviews a job of a provider who blocked the client', async () => {
  const [me, driver] = await app.people('zola', 'themba');
  await app.backend.insert('service_bookings', {
    client_id: me.id,
    provider_id: driver.id,
    service_type: 'Bakkie',
    amount_cents: 65_000,
  });
  await app.backend.insert('user_blocks', { blocker_id: driver.id, blocked_id: me.id });
  const storedState = app.row(
    `select b.status, r.comment from service_bookings b left join service_reviews r on r.booking_id = b.id
     where b.client_id = $1`,
    me.id,
  );
  await app.open(me);
  await app.pressEach(storedState, [
    ['Rera Vode > Wallet', {}, 'If the job isn’t done yet'],
    [
      'Job done ✓ > Job done ✓',
      { status: 'completed' },
      'The job is done!',
      'Could not mark the job as done',
    ],
    ['Close > Review', {}, 'How was your experience with them?'],
  ]);
  await write('Feedback', 'Rude');
  await app.pressEach(storedState, [['SUBMIT REVIEW', { comment: 'Rude' }]]);
});

test('allows blocking a client in Incognito mode', async () => {
  const [client, me] = await app.people('unseen', 'packer');
  await app.backend.sql(`update profiles set identity_mode = 'celebrity' where id = $1`, [client.id]);
  await app.backend.insert('service_bookings', { client_id: client.id, provider_id: me.id });
  const storedState = app.row(
    'select count(*)::int as blocks from user_blocks where blocked_id = $1',
    client.id,
  );
  await app.open(me);
  await app.pressEach(storedState, [
    [`Rera Vode > Wallet > @${client.username}`, {}, 'Profile not found'],
    ['More > Block > Block', { blocks: 1 }, '@user blocked', 'Could not block'],
  ]);
});

test('cashes out diamonds and shows errors for unreadable balances', async () => {
  const [me] = await app.people('kabza');
  await app.backend.insert('diamond_ledger', { user_id: me.id, amount: 250 });
  const storedState = app.row(
    'select sum(amount)::int as left, (select count(*)::int from cashout_requests) as asked from diamond_ledger',
  );
  await app.open(me);
  await app.pressEach(storedState, [['Rera Vode > Wallet > Gifting & Earnings > CASH OUT', {}]]);
  for (const [amount, errorText] of [
    ['99.5', 'Minimum cash out is 100 diamonds.'],
    ['300', 'Insufficient diamond balance.'],
  ]) {
    await write('Diamonds', amount);
    await app.pressEach(storedState, [['Submit Request', {}, errorText]]);
  }
  await write('Diamonds', '100');
  await app.pressEach(storedState, [
    ['Submit Request', { left: 150, asked: 1 }, 'Cashout request submitted: R 18', 'permission denied'],
  ]);
  await balanceIs('150.0');
  await app.unreadable(async () => {
    await tapThrough('Refresh');
    await expectVisible('Your balances could not be loaded');
    await tapThrough('XP Ledger');
    await expectVisible('Your ledger is unavailable');
    await tapThrough('Bookings');
    await expectVisible('Your bookings are unavailable');
  });
});

test('refreshes points and streaks on the profile and in the wallet', async () => {
  const [me, host] = await app.people('earner', 'door');
  const earn = (points: number) =>
    app.backend.sql('update profiles set own_score = $2 where id = $1', [me.id, points]);
  await app.open(me);
  await tapThrough('Rera Vode');
  await expectVisible('Your first ticket at a door starts a streak');
  await tapThrough('Vuv Uvod');
  await earn(258);
  const event_id = await app.backend.insert('events', { author_id: host.id, title: 'First night' });
  await app.backend.insert('event_rsvps', { event_id, user_id: me.id, status: 'going' });
  await app.backend.insert('event_checkins', { event_id, user_id: me.id });
  await tapThrough('Rera Vode');
  await expectVisible('258 pts');
  await expectVisible('1-week door streak');
  await earn(300);
  await tapThrough('Wallet');
  await expectVisible('300.0');
});

test('reports gifts and cash-outs that were stored despite lost responses', async () => {
  const [me, host] = await app.people('generous', 'maphorisa');
  await app.backend.insert('coin_ledger', { user_id: me.id, amount: 393 });
  await app.backend.insert('diamond_ledger', { user_id: me.id, amount: 143 });
  const event_id = await app.backend.insert('events', { author_id: host.id, title: 'Deep End' });
  const left = app.row(
    `select (select sum(amount)::int from coin_ledger where user_id = $1) as coins,
      (select sum(amount)::int from diamond_ledger where user_id = $1) as diamonds`,
    me.id,
  );
  await app.open(me, `/event/${event_id}`);
  await tapThrough('Gift maphorisa > Living Legend');
  dropResponses('process_gift', 3);
  await app.pressEach(left, [['Send Living Legend', { coins: 143 }, 'No response. Try again']]);
  // Before that, a second tap would repeat the payment under the same ID.
  await balanceIs('143');
  await app.pressEach(left, [['Send Living Legend', {}, 'Your last gift was sent']]);
  await tapThrough('Close > Close event details > Rera Vode > Wallet > Gifting & Earnings > CASH OUT');
  await write('Diamonds', '100');
  dropResponses('request_cashout', 3);
  await app.pressEach(left, [['Submit Request', { diamonds: 43 }, 'No response. Try again']]);
  await balanceIs('43.0');
  await app.pressEach(left, [['Submit Request', {}, 'Your last request was sent']]);
});
