/*
 * Drives the marketplace through its visible labels, as providers, clients, gig posters and
 * minors, and compares what the screen says with what the database holds. Other people act
 * directly on the backend, through SQL, inserts or their own client, while the app is open as one
 * user. The tests share one `app`, so cached data and rows can outlive a test. `storedState`
 * describes a row to read, and `pressEach` receives it with steps that name the taps, the columns
 * that change and the texts that go with them.
 */
import { QueryCache } from '../../data/kit/queryCache';
import { renderApp } from './renderApp';
import { dismissToast, expectHidden, expectVisible, tapThrough, write } from './userActions';

const app = renderApp();

// Walks through both sides of the marketplace with one user: first an offer is saved and switched
// off, then a stranger's gig is taken, and finally an own gig is posted and closed.
test('manages a provider profile and gigs', async () => {
  const [me, poster] = await app.people('lebo', 'poster');
  const gig = await app.backend.insert('gig_posts', {
    user_id: poster.id,
    title: 'Carry a sofa',
    pay_rands: 450,
  });
  // `concat_ws` joins the columns into one string, skips nulls and writes booleans as t or f, so
  // an open offer reads "Bakkie 350 1500 t". The subqueries for `offer` and `gig` may return one
  // row at most, or Postgres raises an error. The user can therefore have only one gig here, and
  // the poster's gig stays out because it has another owner.
  const storedState = app.row(
    `select (select concat_ws(' ', service_type, price_min, price_max, available) from service_nodes where user_id = $1) as offer,
      (select concat_ws(' ', title, pay_rands, time_window, active) from gig_posts where user_id = $1) as gig,
      (select count(*)::int from gig_acceptances where gig_id = $2 and worker_id = $1) as taken`,
    me.id,
    gig,
  );
  await app.open(me);
  await tapThrough('Explore > Yolv services · live > My Hub > Open for business');
  await expectVisible('First say what you do and what it costs.');
  await tapThrough('SAVE SETTINGS');
  await expectVisible('⚠️ Price range is required.');
  // "cheap" holds no number, so the form still asks for both prices although "R1,500" is readable.
  // That text counts as 1500, with the comma separating thousands.
  await write('Min Price (R)', 'cheap');
  await write('Max Price (R)', 'R1,500');
  await tapThrough('SAVE SETTINGS');
  await expectVisible('⚠️ Type both prices');
  // 3500 is above the maximum of 1500, which triggers the check on the order of the prices. The
  // next value, 350, passes it.
  await write('Min Price (R)', '3500');
  await tapThrough('SAVE SETTINGS');
  await expectVisible('⚠️ Your lowest price must not be above your highest.');
  await write('Min Price (R)', '350');
  // Keep returns to the form with its values, which the next save proves by storing 350 and 1500.
  await tapThrough('Close > Keep');
  await app.pressEach(storedState, [
    [
      'SAVE SETTINGS',
      { offer: 'Bakkie 350 1500 t' },
      'Settings updated',
      '⚠️ Failed to save provider settings',
    ],
  ]);
  // The list below the hub shows the change too.
  await tapThrough('Back');
  await expectVisible('Your offer');
  await tapThrough('My Hub');
  // The same button that opened the settings form before now switches the saved offer off, so only
  // the last letter changes from t to f.
  await app.pressEach(storedState, [
    ['Open for business', { offer: 'Bakkie 350 1500 f' }, 'Status set to Offline', 'Failed to update status'],
  ]);
  await tapThrough('Back');
  await expectHidden('Your offer');
  await tapThrough('Gig Mode');
  // The second step presses the button again under its new label and expects no change, so `taken`
  // stays at 1.
  await app.pressEach(storedState, [
    ['Accept Gig', { taken: 1 }, 'Gig accepted! Contact poster', 'Could not accept this gig.'],
    ['Accepted', {}],
  ]);
  await tapThrough('Post Gig');
  await write('Title *', 'Two wardrobes');
  await write('Description *', 'No manual');
  // The title and description are filled in, so the missing pay alone causes this refusal.
  await tapThrough('POST GIG');
  await expectVisible('⚠️ Title, description and pay are required.');
  // Here the comma is a decimal sign and the space separates thousands, so the stored pay is
  // 1200.5. In "R1,500" above, the comma had three digits after it and separated thousands.
  await write('Pay (Rands) *', '1 200,50 rand');
  await app.pressEach(storedState, [
    [
      'POST GIG',
      { gig: 'Two wardrobes 1200.5 Flexible t' },
      'Gig posted successfully!',
      '⚠️ Could not post gig',
    ],
    ['Close Gig', { gig: 'Two wardrobes 1200.5 Flexible f' }, '', 'Could not close this gig.'],
  ]);
  await expectHidden('Two wardrobes');
  await tapThrough('Back');
});

// Hidden users can be written to once a gig or a booking connects them with the user. One of them
// takes the user's gig, the other books the user as a provider.
test('allows messages to hidden users who book or take a gig', async () => {
  const [me, ghost, unseen] = await app.people('mpho', 'ghostly', 'unlisted');
  const p_gig_id = await app.backend.insert('gig_posts', { user_id: me.id, title: 'Tune a piano' });
  await app.backend.sql(`update profiles set identity_mode = 'ghost' where id = $1`, [ghost.id]);
  await app.backend.sql(`update profiles set identity_mode = 'celebrity' where id = $1`, [unseen.id]);
  // The worker accepts with their own client, as the app would do for them. Supabase returns
  // errors in the result, and `throwOnError` turns them into a failure of the test at this line.
  await ghost.client.rpc('accept_gig', { p_gig_id, p_worker_id: ghost.id }).throwOnError();
  await app.backend.insert('service_bookings', { client_id: unseen.id, provider_id: me.id });
  // Lists the recipients of the user's messages in the order of sending, so the second message
  // extends the string instead of replacing it.
  const storedState = app.row(
    `select string_agg(p.username, ', ' order by m.created_at) as asked
     from messages m join profiles p on p.id = m.recipient_id where m.sender_id = $1`,
    me.id,
  );
  await app.open(me);
  await tapThrough(`Pings > @${ghost.username} takes your gig > Message`);
  await write('Message', 'At nine?');
  await app.pressEach(storedState, [['Send', { asked: ghost.username }]]);
  await tapThrough(`Back > Close > Rera Vode > Wallet > @${unseen.username} > Message`);
  await write('Message', 'Which gate?');
  await app.pressEach(storedState, [['Send', { asked: `${ghost.username}, ${unseen.username}` }]]);
});

// Closing takes two steps if somebody has accepted the gig. The first tap stores nothing and names
// the worker, and the second sets `active` to false.
test('names the worker before closing a taken gig', async () => {
  const [me, lwazi] = await app.people('zuko', 'lwazi');
  const gig_id = await app.backend.insert('gig_posts', { user_id: me.id, title: 'Carry a piano' });
  await app.backend.insert('gig_acceptances', { gig_id, worker_id: lwazi.id });
  const storedState = app.row('select active from gig_posts where id = $1', gig_id);
  await app.open(me);
  await tapThrough('Explore > Yolv services · live > Gig Mode');
  await app.pressEach(storedState, [
    ['Close Gig', {}, 'Others no longer find it. Taken by @lwazi'],
    ['Close it', { active: false }],
  ]);
  await expectHidden('Carry a piano');
});

// A user of 17 may keep provider settings as long as the offer is inactive, but can't open for
// business, book, accept or post.
test('refuses services and gigs to minors with a reason', async () => {
  const [me, poster] = await app.people('teen', 'neighbour');
  await app.backend.sql(`update profiles set birth_date = current_date - interval '17 years' where id = $1`, [
    me.id,
  ]);
  await app.backend.insert('gig_posts', { user_id: poster.id, title: 'Carry a fridge', pay_rands: 200 });
  // The adult neighbour needs an offer and a gig, so that the minor has something to book and to
  // accept.
  const node = { service_type: 'Bakkie', price_min: 500, price_max: 700, available: true };
  await app.backend.insert('service_nodes', { user_id: poster.id, ...node });
  await app.open(me);
  await tapThrough('Explore > Yolv services · live > My Hub > Provider settings');
  await write('Min Price (R)', '50');
  await write('Max Price (R)', '90');
  await tapThrough('SAVE SETTINGS');
  await expectVisible('⚠️ Services and gigs are for people of 18 and over.');
  // The same prices are accepted once the switch is turned off, which shows that the age matters
  // only for an active offer.
  await tapThrough('Active & Discoverable > SAVE SETTINGS');
  await expectVisible('Settings updated');
  // The next refusals use the same sentence. A toast left on the screen would satisfy the
  // following check even if the tap had no effect.
  await dismissToast();
  await tapThrough('Open for business');
  await expectVisible('Services and gigs are for people of 18 and over.');
  await dismissToast();
  // The refusal appears at the first tap, not after the whole form.
  await tapThrough('Back');
  for (const tap of ['Book neighbour', 'Gig Mode > Accept Gig', 'Post Gig']) {
    await tapThrough(tap);
    await expectVisible('Services and gigs are for people of 18 and over.');
    await dismissToast();
  }
  // The last tap of the loop was Post Gig, and its form must not have opened.
  await expectHidden('POST A GIG');
});

// The first screens load while the backend still answers. Only then are reads made to fail, so
// that the errors come from the marketplace and not from the start of the app.
test('shows errors instead of empty lists in the marketplace', async () => {
  const [me] = await app.people('thabo');
  await app.open(me);
  await tapThrough('Rera Vode');
  await expectVisible('@thabo');
  await tapThrough('Explore');
  await expectVisible('Yolv services · live');
  // The marketplace of the last test may have cached both lists for this user.
  QueryCache.clear();
  // The lists, the hub and the settings are opened in turn, and each must show its own error
  // message.
  await app.unreadable(async () => {
    await tapThrough('Yolv services · live');
    await expectVisible('Failed to load service providers.');
    await tapThrough('Gig Mode');
    await expectVisible('Failed to load active gigs.');
    await tapThrough('Gig Mode ON > My Hub');
    await expectVisible('Your hub could not be loaded');
    await tapThrough('Provider settings');
    await expectVisible('Your settings could not be loaded');
  });
});

// The client's page stays open while the driver disputes the booking and the dispute is settled.
// No tap follows the booking, so the new texts must arrive by themselves.
test('updates an open booking when it is disputed and settled', async () => {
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
  await tapThrough('Explore > Yolv services · live > Book sofa_driver');
  for (const field of ['Pickup Address', 'Drop-off Address', 'Date & Time']) await write(field, 'Sunday');
  // Closing the form by mistake must not lose both addresses.
  await tapThrough('Close > Keep > Book');
  await expectVisible('Agreed');
  // The client is new and has booked once, so the first row is the booking on the screen.
  const [{ id }] = await app.backend.sql('select id from service_bookings where client_id = $1', [client.id]);
  await driver.client.rpc('dispute_booking', { p_booking_id: id, p_reason: 'No sofa' }).throwOnError();
  await expectVisible('DISPUTED');
  await expectHidden('Agreed');
  await app.backend.sql(`select settle_dispute($1, 'unpaid')`, [id]);
  await expectVisible('It stays unpaid.');
  await expectHidden('The app takes no payment yet. Pay each other directly.');
});

// The offer changes between opening the form and pressing Book. The service type is reported first
// and the price at the next tap, and neither tap books anything.
test('refuses a booking if the offer or its price has changed', async () => {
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
  await tapThrough('Explore > Yolv services · live > Book box_packer');
  for (const field of ['Pickup Address', 'Drop-off Address', 'Date & Time']) await write(field, 'Sunday');
  // Only the maximum rises, so the range becomes 500 to 9500. Its midpoint is 5000, the price
  // named in the second refusal, while the midpoint of the old range was 600.
  await app.backend.sql(`update service_nodes set service_type = 'Packing', price_max = 9500 where id = $1`, [
    id,
  ]);
  await tapThrough('Book');
  await expectVisible('They offer something else now, Packing. Nothing was booked.');
  // The toast contains the word Packing too, so it has to go before the next line can check the
  // form itself.
  await dismissToast();
  await expectVisible('Packing');
  await tapThrough('Book');
  await expectVisible('The price is now R 5,000. Nothing was booked yet.');
});

// A booking can be stored although the app sees a network error. The user then turns to another
// driver and must learn about the first booking before making a second.
test('reports a booking that was stored despite a lost response', async () => {
  const [client, ...drivers] = await app.people('piano_owner', 'first_driver', 'second_driver');
  for (const { id: user_id } of drivers) {
    const node = { user_id, service_type: 'Bakkie', price_min: 500, price_max: 700, available: true };
    await app.backend.insert('service_nodes', node);
  }
  const storedState = app.row(
    'select count(*)::int as booked from service_bookings where client_id = $1',
    client.id,
  );
  const fill = async () => {
    for (const field of ['Pickup Address', 'Drop-off Address', 'Date & Time']) await write(field, 'Sunday');
  };
  await app.open(client);
  await tapThrough('Explore > Yolv services · live > Book first_driver');
  await fill();
  // The connection breaks right after the request was sent.
  const { fetch } = globalThis;
  // The real request is awaited first, so the row exists when the error is thrown. Requests to
  // other addresses get their normal response. The original `fetch` is taken from `globalThis`
  // beforehand, because calling the spy from within itself would never end.
  const fetchSpy = jest.spyOn(globalThis, 'fetch').mockImplementation(async (...request) => {
    const response = await fetch(...request);
    if (String(request[0]).includes('service_bookings')) throw new TypeError('fetch failed');
    return response;
  });
  await app.pressEach(storedState, [['Book', { booked: 1 }, 'Booking failed']]);
  // The app must reach the backend normally again, or the second booking would fail in the same
  // way.
  fetchSpy.mockRestore();
  await tapThrough('Close > Discard > Book second_driver');
  await fill();
  // The first tap only reports the earlier booking and leaves the count at 1. The second tap
  // confirms the new one and raises it to 2.
  await app.pressEach(storedState, [
    ['Book', {}, 'Your booking of @first_driver went through'],
    ['Book', { booked: 2 }, 'Agreed'],
  ]);
});
