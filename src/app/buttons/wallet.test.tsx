import { loseAnswers } from '../../core/backend/testing';
import { drawnApp } from './drawnApp';
import { press, see, write } from './hand';

const app = drawnApp();

test('bookings end in the wallet, and a review follows', async () => {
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
  const stored = app.row(
    `select string_agg(b.service_type || ' ' || b.status, ', ' order by b.service_type) as jobs,
      (select count(*)::int from disputes) as disputes, (select string_agg(r.comment, ', ') from service_reviews r) as reviews
     from service_bookings b`,
  );
  await app.open(me);
  await app.pressEach(stored, [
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
  await app.pressEach(stored, [['SUBMIT REVIEW', { reviews: 'On time' }, 'Review shared with the kingdom!']]);

  await book('Muscle');
  await app.pressEach(stored, [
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
  ['ended as one side left the app', 'unpaid', 'This booking stays unpaid.', 'noxolo', 'vuyisile'],
])('a job that was %s meanwhile is not disputed by mistake', async (_, status, says, ...names) => {
  const [client, me] = await app.people(...names);
  await app.backend.insert('service_bookings', {
    client_id: client.id,
    provider_id: me.id,
    service_type: 'Photography',
    amount_cents: 65_000,
  });
  const stored = app.row('select status from service_bookings where client_id = $1', client.id);
  await app.open(me);
  await app.pressEach(stored, [['Rera Vode > Wallet', {}, 'AGREED']]);
  // On a bad line no word of it comes, nor that the client has blocked them since.
  await app.backend.sql(`
    begin;
    set local session_replication_role = replica;
    update service_bookings set status = '${status}' where client_id = '${client.id}';
    insert into user_blocks (blocker_id, blocked_id) values ('${client.id}', '${me.id}');
    commit`);
  await app.pressEach(stored, [['Dispute > Dispute', {}, says]]);
});

test.each([
  ['who did a job', 'mandla', 'thuli'],
  ['who marked it as done on another device', 'dineo', 'vuyo'],
])('%s sees in their open wallet that it is done', async (side, mine, theirs) => {
  const [me, other] = await app.people(mine, theirs);
  const [client, provider] = side === 'who did a job' ? [other, me] : [me, other];
  await app.backend.insert('service_bookings', { client_id: client.id, provider_id: provider.id });
  await app.open(me);
  await press('Rera Vode > Wallet');
  await see('AGREED');
  await client.client.from('service_bookings').update({ status: 'completed' }).eq('client_id', client.id);
  await see('COMPLETED');
});

test("the client's other device says that a job was released, and the open hub of who did it what it brought", async () => {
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
  await press('Rera Vode > Wallet');
  await see('AGREED');
  await release();
  await see('COMPLETED');

  await app.open(driver);
  await press('Explore > Yolv services · live > My Hub');
  await see('R650.00');
  await book();
  await release();
  await see('R1300.00');
});

test('who did the job is paid and reviewed, also after they have blocked the client', async () => {
  const [me, driver] = await app.people('zola', 'themba');
  await app.backend.insert('service_bookings', {
    client_id: me.id,
    provider_id: driver.id,
    service_type: 'Bakkie',
    amount_cents: 65_000,
  });
  await app.backend.insert('user_blocks', { blocker_id: driver.id, blocked_id: me.id });
  const stored = app.row(
    `select b.status, r.comment from service_bookings b left join service_reviews r on r.booking_id = b.id
     where b.client_id = $1`,
    me.id,
  );
  await app.open(me);
  await app.pressEach(stored, [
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
  await app.pressEach(stored, [['SUBMIT REVIEW', { comment: 'Rude' }]]);
});

test('whoever books while they are Incognito can be blocked from there', async () => {
  const [client, me] = await app.people('unseen', 'packer');
  await app.backend.sql(`update profiles set identity_mode = 'celebrity' where id = $1`, [client.id]);
  await app.backend.insert('service_bookings', { client_id: client.id, provider_id: me.id });
  const stored = app.row('select count(*)::int as blocks from user_blocks where blocked_id = $1', client.id);
  await app.open(me);
  await app.pressEach(stored, [
    [`Rera Vode > Wallet > @${client.username}`, {}, 'Profile not found'],
    ['More > Block > Block', { blocks: 1 }, '@user blocked', 'Could not block'],
  ]);
});

test('diamonds are cashed out, and what can’t be read is no empty wallet', async () => {
  const [me] = await app.people('kabza');
  await app.backend.insert('diamond_ledger', { user_id: me.id, amount: 250 });
  const stored = app.row(
    'select sum(amount)::int as left, (select count(*)::int from cashout_requests) as asked from diamond_ledger',
  );
  await app.open(me);
  await app.pressEach(stored, [['Rera Vode > Wallet > Gifting & Earnings > CASH OUT', {}]]);
  for (const [amount, words] of [
    ['99.5', 'Minimum cash out is 100 diamonds.'],
    ['300', 'Insufficient diamond balance.'],
  ]) {
    await write('Diamonds', amount);
    await app.pressEach(stored, [['Submit Request', {}, words]]);
  }
  await write('Diamonds', '100');
  await app.pressEach(stored, [
    ['Submit Request', { left: 150, asked: 1 }, 'Cashout request submitted: R 18', 'permission denied'],
  ]);
  await app.unreadable(async () => {
    await press('Refresh');
    await see('Your balances could not be loaded');
    await press('XP Ledger');
    await see('Your ledger is unavailable');
    await press('Gigs');
    await see('Your gigs are unavailable');
  });
});

test('the own page and the wallet show what was earned since the app was opened', async () => {
  const [me, host] = await app.people('earner', 'door');
  const earn = (points: number) =>
    app.backend.sql('update profiles set own_score = $2 where id = $1', [me.id, points]);
  await app.open(me);
  await press('Rera Vode');
  await see('Your first ticket at a door starts a streak');
  await press('Vuv Uvod');
  await earn(258);
  const event_id = await app.backend.insert('events', { author_id: host.id, title: 'First night' });
  await app.backend.insert('event_rsvps', { event_id, user_id: me.id, status: 'going' });
  await app.backend.insert('event_checkins', { event_id, user_id: me.id });
  await press('Rera Vode');
  await see('258 pts');
  await see('1-week door streak');
  await earn(300);
  await press('Wallet');
  await see('300.0');
});

test('the last coins and diamonds that leave on a bad line are known to have left', async () => {
  const [me, host] = await app.people('generous', 'maphorisa');
  await app.backend.insert('coin_ledger', { user_id: me.id, amount: 10 });
  await app.backend.insert('diamond_ledger', { user_id: me.id, amount: 100 });
  const event_id = await app.backend.insert('events', { author_id: host.id, title: 'Deep End' });
  const left = app.row(
    `select (select sum(amount)::int from coin_ledger where user_id = $1) as coins,
      (select sum(amount)::int from diamond_ledger where user_id = $1) as diamonds`,
    me.id,
  );
  await app.open(me, `/event/${event_id}`);
  await press('Gift maphorisa');
  loseAnswers('process_gift', 3);
  await app.pressEach(left, [
    ['Send High Five', { coins: 0 }, 'No answer came'],
    ['Send High Five', {}, 'Your last gift did arrive'],
  ]);
  await press('Close > Close event details > Rera Vode > Wallet > Gifting & Earnings > CASH OUT');
  await write('Diamonds', '100');
  loseAnswers('request_cashout', 3);
  await app.pressEach(left, [
    ['Submit Request', { diamonds: 0 }, 'No answer came'],
    ['Submit Request', {}, 'Your last request did arrive'],
  ]);
});
