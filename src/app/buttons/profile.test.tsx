/*
 * Checks the settings, safety tools and profile forms of a person, including what happens to input
 * that was left unsaved or changed offline. The tests set starting values in the database, open
 * the app and compare columns of the profile after each press, or look for a text where nothing is
 * stored. Typing happens between two groups of steps, because a field must have been opened by an
 * earlier press. Some tests replace fetch, the location service or Linking to control what the
 * phone would do.
 */
import { Linking } from 'react-native';
import { backendReconnected } from '../../core/backend/connectionSignals';
import { waitUntil } from '../../core/backend/testing';
import { renderApp } from './renderApp';
import { expectHidden, expectVisible, tapThrough, write } from './userActions';

const app = renderApp();
const UNSAVED = 'Could not save that setting';
const OFFLINE = 'Not saved. Check your connection';

test('stores all settings of the profile', async () => {
  const [me] = await app.people('lebo');
  // "beacon" is true when the beacon is active and ends within a day. A missing end time would
  // make the comparison null, and coalesce turns that into false, so a beacon without an end fails
  // the test.
  const storedState = app.row(
    `select is_discoverable as found, show_online as online, share_events as events, identity_mode as mode,
      is_beacon_active and coalesce(beacon_expires_at < now() + interval '1 day', false) as beacon,
      push_token as rings, wants_email as mails, theme_id as theme, writing_style as letters,
      career_title as career
     from profiles where id = $1`,
    me.id,
  );
  // The app chooses the first theme of a new user.
  await app.backend.sql(`update profiles set theme_id = 'vaporwave', wants_email = true where id = $1`, [
    me.id,
  ]);
  await app.open(me);
  // The push token is stored some time after the app opens. Without this wait the switch could be
  // pressed while the token is still null, and "off" could not be told from "not yet registered".
  await waitUntil(storedState, ({ rings }) => rings);
  // The order matters: the beacon is dropped while incognito, and going public must end it along
  // with the hidden mode. Push notifications are switched off, which clears the token, and on
  // again, which must store the token of this phone. The sound setting has no column in the query,
  // so its text is the sole check.
  await app.pressEach(storedState, [
    ['Rera Vode > Settings', {}],
    ['Discoverable', { found: false }, '', UNSAVED],
    ['Show online status', { online: false }, '', UNSAVED],
    ['Share events', { events: false }, '', UNSAVED],
    ['Incognito', { mode: 'celebrity' }, 'Nobody sees you now', 'Not saved yet'],
    ['Drop a Beacon', { beacon: true }, 'Others see you now'],
    ['Public', { mode: 'public', beacon: false }, 'People who find you see your profile', 'Not saved yet'],
    ['Push notifications', { rings: null }, 'Notifications off', 'Could not change notifications'],
    [
      'Push notifications',
      { rings: 'ExponentPushToken[this-phone]' },
      'Notifications on',
      'This phone could not',
    ],
    ['Email me about new events', { mails: false }, '', 'Could not change emails'],
    ['Sound effects', {}, 'Sound effects off'],
    ['Aurora Veil', { theme: 'aurora_veil' }],
    ['Writing Style', {}],
    ['ᴀᴀ Small Caps', { letters: 'smallCaps' }, '', 'Could not save your writing style'],
    ['Aa Normal', { letters: 'normal' }, '', 'Could not save your writing style'],
    ['Your profession', {}],
  ]);
  await write('Career title', 'DJ');
  await app.pressEach(storedState, [
    ['Save Career Profile', { career: 'DJ' }, 'Career profile saved!', 'Could not save'],
  ]);
});

test('stores settings that were changed offline', async () => {
  const [me] = await app.people('thabiso');
  // Both columns start at the opposite of what the test will choose, so neither can pass by
  // accident.
  await app.backend.sql(
    `update profiles set identity_mode = 'celebrity', is_discoverable = false where id = $1`,
    [me.id],
  );
  const storedState = app.row(
    'select identity_mode as mode, is_discoverable as found from profiles where id = $1',
    me.id,
  );
  await app.open(me);
  await tapThrough('Rera Vode > Share');
  await expectVisible('While you are hidden');
  await tapThrough('Settings');
  // The stored mode must be on the screen before the network is cut, or the switches would be
  // pressed without knowing their state.
  await expectVisible('Nobody sees you now');
  // Rejects each request with the error that fetch gives in React Native without a connection.
  const fetchSpy = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
  await tapThrough('Public > Discoverable');
  const { privacySwitchOutbox } = await import('../../profile/settings/privacySwitchOutbox');
  // The switch was changed last, so it fails last.
  await waitUntil(() => privacySwitchOutbox.all()[0]?.reason);
  fetchSpy.mockRestore();
  // The signal has to come after fetch is restored, otherwise the retry would fail as well.
  // Nothing is pressed again: the kept changes must reach the database by themselves.
  backendReconnected.emit();
  await waitUntil(storedState, ({ found, mode }) => found && mode === 'public');
});

test('manages emergency contacts, sends an SOS and hides the user', async () => {
  const [me] = await app.people('zola');
  // The index completes the phone number, so Nomsa gets +27821234560 and Thandi +27821234562.
  const contacts = ['Nomsa', 'Sipho', 'Thandi'].map((name, index) => ({
    name,
    phone: `+2782123456${index}`,
  }));
  await app.backend.sql('update profiles set emergency_contacts = $2 where id = $1', [
    me.id,
    JSON.stringify(contacts),
  ]);
  // The names are joined in the order of the stored array, so the test also notices when contacts
  // change places.
  const storedState = app.row(
    `select identity_mode as mode, is_discoverable as found,
      (select string_agg(one ->> 'name', ', ') from jsonb_array_elements(emergency_contacts) one) as help
     from profiles where id = $1`,
    me.id,
  );
  await app.open(me);
  await app.pressEach(storedState, [
    ['Rera Vode > Settings > Open the Safety Center > Emergency contacts & SOS', {}],
    ['Remove Thandi > Remove', { help: 'Nomsa, Sipho' }, '', OFFLINE],
  ]);
  // Another device adds a contact, and this one receives no realtime event.
  await app.backend.sql(`
    set session_replication_role = replica;
    update profiles set emergency_contacts = emergency_contacts || '{"name": "Gogo", "phone": "+27821234569"}' where id = '${me.id}';
    reset session_replication_role`);
  await tapThrough('Add emergency contact');
  await write('Name', 'Lindiwe');
  await write('Phone', '082 123 4567');
  // Closing a form with input asks first, and "Keep" must return to it with the input intact.
  // Saving must add Lindiwe to the list as stored now: writing back the list this phone knows
  // would lose Gogo.
  await app.pressEach(storedState, [
    ['Close', {}, 'Discard what you entered?'],
    ['Keep', {}],
    ['Save', { help: 'Nomsa, Sipho, Gogo, Lindiwe' }, 'Send an SOS to Lindiwe', OFFLINE],
  ]);
  // No location was found when the list opened, so it is requested again.
  const { LocationService } = await import('../../device/place/locationService');
  jest.spyOn(LocationService, 'requestAndGet').mockResolvedValue({ lat: -26.2, lon: 28.05 });
  const openUrlSpy = jest.spyOn(Linking, 'openURL').mockResolvedValue();
  await tapThrough('Send an SOS to Lindiwe');
  // The location is requested before the link opens, so the call to openURL has to be waited for.
  const link = await waitUntil(() => openUrlSpy.mock.calls[0]?.[0]);
  // The link may carry the position in escaped form, so it is decoded before the coordinates are
  // compared.
  expect(decodeURIComponent(link)).toContain('?q=-26.2,28.05');
  // Disappearing changes both the mode and the discovery switch, and "Bring me back" must restore
  // both. The last steps combine incognito with a beacon, where the Safety Center must say that
  // the person can be seen after all.
  await app.pressEach(storedState, [
    ['Close', {}],
    ['Disappear now > Disappear', { mode: 'ghost', found: false }, "You're invisible now"],
    ['Bring me back', { mode: 'public', found: true }, "You're back", "You're still hidden"],
    ['Disappear now > Disappear', { mode: 'ghost', found: false }, "You're invisible now"],
    // After a manual change of the mode, "Disappear now" is available again.
    ['Public', { mode: 'public' }],
    ['Disappear now > Disappear', { mode: 'ghost' }, "You're invisible now"],
    ['Incognito', { mode: 'celebrity' }],
    ['Drop a Beacon', {}, 'Others see you now'],
    ['Open the Safety Center', {}, 'Incognito, but your Beacon shows you to others'],
  ]);
});

test('requires a birthday for discovery and hides dating from minors', async () => {
  // Without a birth year, pressing "Discoverable" must ask for the birthday instead of switching
  // on.
  const me = await app.backend.person('ageless', { birth_year: null });
  const storedState = app.row(
    'select birth_year as born, is_discoverable as found from profiles where id = $1',
    me.id,
  );
  await app.open(me);
  await tapThrough('Rera Vode > Settings > Discoverable');
  await expectVisible('Your birthday');
  // With a birthday on 1 January, this person has already turned 16 on whatever day of the year
  // the test runs.
  const year = new Date().getFullYear() - 16;
  for (const [field, text] of Object.entries({ Day: '1', Month: '1', Year: String(year) }))
    await write(field, text);
  await app.pressEach(storedState, [['Save', { born: year }]]);
  await tapThrough('Edit profile');
  // Finding another choice first shows that the form has loaded, so the missing "Dating" is not
  // just a form still on its way.
  await expectVisible('Event Crew');
  await expectHidden('Dating');
  await tapThrough('Close > Back > Find Me');
  await expectVisible('Personal Info');
  await expectHidden('Communities & needs');
});

test('edits names and profile details', async () => {
  const [me] = await app.people('naledi');
  const storedState = app.row(
    'select display_name as name, username, bio, gender, looking_for as wish, city from profiles where id = $1',
    me.id,
  );
  await app.open(me);
  await tapThrough('Rera Vode > Change your name');
  await write('Name', 'Naledi M');
  await app.pressEach(storedState, [
    ['Save name', { name: 'Naledi M' }, 'Name updated!', 'Failed to update name'],
    ['Change your username', {}],
  ]);
  await write('Username', 'naledi_m');
  // Choosing the gender and the wish stores nothing yet, hence the empty expectation. They are
  // saved below together with the bio and the city.
  await app.pressEach(storedState, [
    ['Save username', { username: 'naledi_m' }, 'Username updated!', 'Could not save your username'],
    ['Edit Profile > Woman > Event Crew', {}],
  ]);
  await write('Bio', 'Loud');
  // Only the city is stored, because the lists filter by it.
  await write('Location', 'Maboneng, Johannesburg');
  const savedFields = { bio: 'Loud', gender: 'Woman', wish: 'Event Crew', city: 'Johannesburg' };
  await app.pressEach(storedState, [['Save Profile', savedFields, 'Profile updated!', OFFLINE]]);
});

test('selects the interests from the sign-up in the picker', async () => {
  const [me] = await app.people('ayanda');
  // The sign-up stores other words than the picker: "Sports" must be recognised and saved as
  // "sport". Pressing "Food" then deselects it, which works only if the stored "Food" was
  // recognised too.
  await app.backend.sql(`update profiles set interests = '{Food,Sports}' where id = $1`, [me.id]);
  await app.open(me);
  await tapThrough('Rera Vode > Find Me > My Interests > Edit interests > Food & Drink > Food');
  // Type a category without adding it with its own button.
  await write('Your own category', 'Rooftop Yoga');
  // The count of 2 is made up of the sport and the typed category, which must be included although
  // it was never added. "Rooftop Yoga" becomes custom_rooftop_yoga: lower case, an underscore for
  // the space and a prefix.
  await app.pressEach(app.row('select interests from profiles where id = $1', me.id), [
    ['Confirm (2)', {}],
    ['Save Profile', { interests: ['sport', 'custom_rooftop_yoga'] }, 'Profile saved!', OFFLINE],
  ]);
});

test("saves a typed sibling that wasn't added with its button", async () => {
  const [me] = await app.people('lerato');
  await app.open(me);
  await tapThrough('Rera Vode > Find Me > Personal Info > Add sibling');
  // The space at the end is deliberate: the stored name must be "Thabo" without it. Age and
  // relationship stay untouched and are saved as 0 and an empty text.
  await write('Name', 'Thabo ');
  await app.pressEach(app.row('select siblings from profiles where id = $1', me.id), [
    ['Save Profile', { siblings: [{ name: 'Thabo', age: 0, relationship: '' }] }, 'Profile saved!', OFFLINE],
  ]);
});

test('warns about a birthday under 18 before saving', async () => {
  const [me] = await app.people('sindi');
  await app.open(me);
  await tapThrough('Rera Vode > Find Me > Personal Info');
  await write('Day', '05');
  await write('Month', '05');
  await write('Year', '2012');
  await expectVisible('Until you turn 18');
  // Changing the year alone must remove the warning, without saving in between.
  await write('Year', '2002');
  await expectHidden('Until you turn 18');
  // Unsaved input must not be saved later together with other changes.
  await tapThrough('Back > Find Me');
  await expectVisible('Your changes from last time are still here');
  await tapThrough('Discard');
  await expectHidden('Your changes from last time are still here');
  // The other profile form asks for the year alone and must give the same warning.
  await tapThrough('Back > Edit Profile');
  await write('Birth Year', '2012');
  await expectVisible('Until you turn 18');
});

test('keeps a like in the gallery after changing the tab', async () => {
  const [me] = await app.people('maker');
  await app.backend.insert('reels', { user_id: me.id, media_type: 'image', media_url: me.file('a.jpg') });
  await app.open(me);
  await tapThrough('Rera Vode > Gallery');
  // The label carries the number of likes once the photo is liked. Going to "Saved" and back must
  // show the same label, so the like may not live in the closed tab alone, and the last step must
  // bring the stored count back to 0.
  await app.pressEach(app.row('select like_count as likes from reels where user_id = $1', me.id), [
    ['Like photo 1', { likes: 1 }, 'Unlike photo 1, 1'],
    ['Saved > Gallery', {}, 'Unlike photo 1, 1'],
    ['Unlike photo 1, 1', { likes: 0 }, 'Like photo 1'],
  ]);
});
