import { QueryCache } from '../../data/kit/queryCache';
import { drawnApp } from './drawnApp';
import { missing, press, readToast, see, write } from './hand';

const app = drawnApp();

test('a provider sets prices and goes offline; a gig is posted, taken and closed', async () => {
  const [me, poster] = await app.people('lebo', 'poster');
  const gig = await app.backend.insert('gig_posts', {
    user_id: poster.id,
    title: 'Carry a sofa',
    pay_rands: 450,
  });
  const stored = app.row(
    `select (select concat_ws(' ', service_type, price_min, price_max, available) from service_nodes where user_id = $1) as offer,
      (select concat_ws(' ', title, pay_rands, time_window, active) from gig_posts where user_id = $1) as gig,
      (select count(*)::int from gig_acceptances where gig_id = $2 and worker_id = $1) as taken`,
    me.id,
    gig,
  );
  await app.open(me);
  await press('Explore > Yolv services · live > My Hub > Open for business');
  await see('First say what you do and what it costs.');
  await press('SAVE SETTINGS');
  await see('⚠️ Price range is required.');
  await write('Min Price (R)', 'cheap');
  await write('Max Price (R)', 'R1,500');
  await press('SAVE SETTINGS');
  await see('⚠️ Type both prices');
  await write('Min Price (R)', '3500');
  await press('SAVE SETTINGS');
  await see('⚠️ Your lowest price is above your highest.');
  await write('Min Price (R)', '350');
  await press('Close > Keep');
  await app.pressEach(stored, [
    [
      'SAVE SETTINGS',
      { offer: 'Bakkie 350 1500 t' },
      'Settings updated',
      '⚠️ Failed to save provider settings',
    ],
  ]);
  // The list behind says the same as the hub.
  await press('Back');
  await see('Your offer');
  await press('My Hub');
  await app.pressEach(stored, [
    ['Open for business', { offer: 'Bakkie 350 1500 f' }, 'Status set to Offline', 'Failed to update status'],
  ]);
  await press('Back');
  await missing('Your offer');
  await press('Gig Mode');
  await app.pressEach(stored, [
    ['Accept Gig', { taken: 1 }, 'Gig accepted! Contact poster', 'Could not accept this gig.'],
    ['Accepted', {}],
  ]);
  await press('Post Gig');
  await write('Title *', 'Two wardrobes');
  await write('Description *', 'No manual');
  await press('POST GIG');
  await see('⚠️ Title, description and pay are required.');
  await write('Pay (Rands) *', '1 200,50 rand');
  await app.pressEach(stored, [
    [
      'POST GIG',
      { gig: 'Two wardrobes 1200.5 Flexible t' },
      'Gig posted successfully!',
      '⚠️ Could not post gig',
    ],
    ['Close Gig', { gig: 'Two wardrobes 1200.5 Flexible f' }, '', 'Could not close this gig.'],
  ]);
  await missing('Two wardrobes');
  await press('Back');
});

test('whoever hides and takes a gig, or books, can be asked when and where', async () => {
  const [me, ghost, unseen] = await app.people('mpho', 'ghostly', 'unlisted');
  const p_gig_id = await app.backend.insert('gig_posts', { user_id: me.id, title: 'Tune a piano' });
  await app.backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [ghost.id]);
  await app.backend.sql(`update profiles set identity_mode = 'celebrity' where id = $1`, [unseen.id]);
  await ghost.client.rpc('accept_gig', { p_gig_id, p_worker_id: ghost.id }).throwOnError();
  await app.backend.insert('service_bookings', { client_id: unseen.id, provider_id: me.id });
  const stored = app.row(
    `select string_agg(p.username, ', ' order by m.created_at) as asked
     from messages m join profiles p on p.id = m.recipient_id where m.sender_id = $1`,
    me.id,
  );
  await app.open(me);
  await press(`Pings > @${ghost.username} takes your gig > Message`);
  await write('Message', 'At nine?');
  await app.pressEach(stored, [['Send', { asked: ghost.username }]]);
  await press(`Back > Close > Rera Vode > Wallet > @${unseen.username} > Message`);
  await write('Message', 'Which gate?');
  await app.pressEach(stored, [['Send', { asked: `${ghost.username}, ${unseen.username}` }]]);
});

test('whoever closes a gig that is taken is reminded of who counts on it', async () => {
  const [me, lwazi] = await app.people('zuko', 'lwazi');
  const gig_id = await app.backend.insert('gig_posts', { user_id: me.id, title: 'Carry a piano' });
  await app.backend.insert('gig_acceptances', { gig_id, worker_id: lwazi.id });
  const stored = app.row('select active from gig_posts where id = $1', gig_id);
  await app.open(me);
  await press('Explore > Yolv services · live > Gig Mode');
  await app.pressEach(stored, [
    ['Close Gig', {}, 'Others no longer find it. Taken by @lwazi'],
    ['Close it', { active: false }],
  ]);
  await missing('Carry a piano');
});

test('whoever is too young for it reads why they can neither offer, post nor take anything', async () => {
  const [me, poster] = await app.people('teen', 'neighbour');
  await app.backend.sql(`update profiles set birth_date = current_date - interval '17 years' where id = $1`, [
    me.id,
  ]);
  await app.backend.insert('gig_posts', { user_id: poster.id, title: 'Carry a fridge', pay_rands: 200 });
  const node = { service_type: 'Bakkie', price_min: 500, price_max: 700, available: true };
  await app.backend.insert('service_nodes', { user_id: poster.id, ...node });
  await app.open(me);
  await press('Explore > Yolv services · live > My Hub > Provider settings');
  await write('Min Price (R)', '50');
  await write('Max Price (R)', '90');
  await press('SAVE SETTINGS');
  await see('⚠️ Services and gigs are for people of 18 and over.');
  await press('Active & Discoverable > SAVE SETTINGS');
  await see('Settings updated');
  await readToast();
  await press('Open for business');
  await see('Services and gigs are for people of 18 and over.');
  await readToast();
  // The list says so at the first tap, not after a whole form.
  await press('Back');
  for (const tap of ['Book neighbour', 'Gig Mode > Accept Gig', 'Post Gig']) {
    await press(tap);
    await see('Services and gigs are for people of 18 and over.');
    await readToast();
  }
  await missing('POST A GIG');
});

test('what can’t be read is never told as nothing', async () => {
  const [me] = await app.people('thabo');
  await app.open(me);
  await press('Rera Vode');
  await see('@thabo');
  await press('Explore');
  await see('Yolv services · live');
  // The marketplace of the last test was still open when this person signed in, and may have read both lists.
  QueryCache.clear();
  await app.unreadable(async () => {
    await press('Yolv services · live');
    await see('Failed to load service providers.');
    await press('Gig Mode');
    await see('Failed to load active gigs.');
    await press('Gig Mode ON > My Hub');
    await see('Your hub could not be loaded');
    await press('Provider settings');
    await see('Your settings could not be loaded');
  });
});

test('whoever has just booked sees on the open sheet that the other side disputes it, and how that ended', async () => {
  const [client, driver] = await app.people('sofa_buyer', 'sofa_driver');
  const node = {
    user_id: driver.id,
    service_type: 'Bakkie',
    price_min: 500,
    price_max: 700,
    available: true,
  };
  await app.backend.insert('service_nodes', node);
  await app.open(client);
  await press('Explore > Yolv services · live > Book sofa_driver');
  for (const field of ['Pickup Address', 'Drop-off Address', 'Date & Time']) await write(field, 'Sunday');
  // One tap beside the button doesn't lose two addresses.
  await press('Close > Keep > Book');
  await see('Agreed');
  const [{ id }] = await app.backend.sql('select id from service_bookings where client_id = $1', [client.id]);
  await driver.client.rpc('dispute_booking', { p_booking_id: id, p_reason: 'No sofa' }).throwOnError();
  await see('DISPUTED');
  await missing('Agreed');
  await app.backend.sql(`select settle_dispute($1, 'unpaid')`, [id]);
  await see('It stays unpaid.');
  await missing('The app takes no payment yet. Pay each other directly.');
});

test('whoever offers something else at another price has the client told both before anything is booked', async () => {
  const [client, provider] = await app.people('box_owner', 'box_packer');
  const node = {
    user_id: provider.id,
    service_type: 'Bakkie',
    price_min: 500,
    price_max: 700,
    available: true,
  };
  const id = await app.backend.insert('service_nodes', node);
  await app.open(client);
  await press('Explore > Yolv services · live > Book box_packer');
  for (const field of ['Pickup Address', 'Drop-off Address', 'Date & Time']) await write(field, 'Sunday');
  await app.backend.sql(`update service_nodes set service_type = 'Packing', price_max = 9500 where id = $1`, [
    id,
  ]);
  await press('Book');
  await see('They offer something else now, Packing. Nothing was booked.');
  await readToast();
  await see('Packing');
  await press('Book');
  await see('The price is now R 5,000. Nothing was booked yet.');
});

test('whoever reads that a booking failed hears that it had arrived before they book somebody else', async () => {
  const [client, ...drivers] = await app.people('piano_owner', 'first_driver', 'second_driver');
  for (const { id: user_id } of drivers) {
    const node = { user_id, service_type: 'Bakkie', price_min: 500, price_max: 700, available: true };
    await app.backend.insert('service_nodes', node);
  }
  const stored = app.row(
    'select count(*)::int as booked from service_bookings where client_id = $1',
    client.id,
  );
  const fill = async () => {
    for (const field of ['Pickup Address', 'Drop-off Address', 'Date & Time']) await write(field, 'Sunday');
  };
  await app.open(client);
  await press('Explore > Yolv services · live > Book first_driver');
  await fill();
  // The line is gone as soon as it was sent.
  const { fetch } = globalThis;
  const cut = jest.spyOn(globalThis, 'fetch').mockImplementation(async (...request) => {
    const answer = await fetch(...request);
    if (String(request[0]).includes('service_bookings')) throw new TypeError('fetch failed');
    return answer;
  });
  await app.pressEach(stored, [['Book', { booked: 1 }, 'Booking failed']]);
  cut.mockRestore();
  await press('Close > Discard > Book second_driver');
  await fill();
  await app.pressEach(stored, [
    ['Book', {}, 'Your booking of @first_driver had arrived'],
    ['Book', { booked: 2 }, 'Agreed'],
  ]);
});
