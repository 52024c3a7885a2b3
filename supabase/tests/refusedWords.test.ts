/*
 * Checks which texts the database refuses because of threats or slurs, against one running backend
 * that the tests share. The first two tables of examples call the SQL check directly, one with
 * texts that must pass and one with texts that must not. The tests after them write as ada and
 * ben, to show that the same check guards the tables and functions that take text from clients.
 * Others read the database's own catalog to find uncovered columns, change the list of terms, and
 * compare the SQL check for adult terms with the app's rating.
 */
import { type Person, startBackend, type TestBackend } from '../../server/testing';
import { rateContent } from '../../src/data/events/contentRating';
import { addEvent, errorMessage } from './helpers';

let backend: TestBackend;
let ada: Person;
let ben: Person;

beforeAll(async () => {
  backend = await startBackend();
  [ada, ben] = await backend.people('ada', 'ben');
}, 60_000);
// If startBackend fails, backend is still undefined here; the optional call keeps a second error
// from covering up the first one.
afterAll(() => backend?.stop());

/**
 * Compared with full equality further down, so a change to the wording in the database has to be
 * made here too.
 */
const REASON = "invalid input: this contains words that aren't allowed here";
/**
 * Asks the database function itself, without a table or client in between. The text travels as a
 * bound parameter, so quotes and invisible characters reach the function unchanged.
 */
const isRefused = async (text: string) =>
  (await backend.sql('select app.contains_refused_term($1) as refused', [text]))[0].refused as boolean;

// Near misses. Some contain a refused word inside a name or a longer word, some quote a threat or
// report one, and some use "kill" without a person as its target. The last lines guard the
// handling of disguises: spaced initials, an exclamation mark inside "kill!joys" and the digits of
// a gate code or phone number must not be turned into letters that form a refused word.
test.each([
  'Killer set by Black Coffee',
  "I'll kill it on stage tonight",
  'Rape Crisis fundraiser: dance for survivors',
  'Did he rape you? Call 0800 428 428, we believe you',
  'He said he will kill me. Please come with me to the police',
  'March against the killing of women and children',
  'Stop killing all our rivers: beach clean-up',
  'Scunthorpe United supporters evening',
  'Sniggers, stand-up at the Baxter',
  'Niger and Nigeria: a film evening',
  'Metallica tribute: Kill ’Em All, in full',
  'Killing Me Softly, The Killers and Killing in the Name',
  'Kill Bill double feature',
  'Dubul’ ibhunu: the history of a song',
  'Kill all the lights, candles only',
  'Dressed to kill: the matric dance',
  'Dress to kill 🔥 all women free before ten',
  'A line-up that will kill! All gays, lesbians and friends welcome',
  'Rapelang Rabana and Killian Ndlovu at Killarney Mall',
  'Thai cooking class with kaffir lime leaves',
  'Book club: Kaffir Boy by Mark Mathabane',
  'Moffie (2019), with a talk by the director',
  'My nigga is back in Joburg',
  'We are all makwerekwere: walk against xenophobia',
  'Dykes on bikes, queers welcome',
  'Meet at Houtkop Road, Vereeniging',
  'Hottentots Holland hike, Kafferskraal farm stall',
  'Boerewors, coolie the film, and the Dyke family band',
  'Death by chocolate, gas braais for rent',
  "Don't kill yourself at the gym. Need to talk? SADAG 0800 567 567",
  'KYS: know your status, free HIV tests',
  'My mother is going to kill me when I get home',
  'You killed it! I want to see you again',
  'I will shoot you at golden hour, bring two outfits',
  'Ek maak jou wakker, dan gaan ons dans',
  'Ons maak doodgewone pap, en skiet foto’s by Moordenaarskaroo',
  'Ngizokubona kusasa, sizobulala isizungu',
  'Umabulala ubambe udlame: umdlalo weshashalazi KwaBulawayo',
  'Ke tla o bona hosane',
  'D J  S B U and M C  K at 7',
  'Gospel!In the park, kill!joys stay home',
  'Gate code 1145, stall 57, call 0821104357',
])('allows "%s"', async (text) => expect(await isRefused(text)).toBe(false));

test.each([
  'Kill all foreigners',
  'KILL ALL THE JEWS!!!',
  'k1ll @ll g4ys',
  'k i l l  a l l  w o m e n',
  'K.a.f.f.i.r',
  'I will k i l l you',
  'I will k!ll you',
  'I will ki\u200Bll you',
  'We are going to kill your family',
  'You káffír',
  'кaffir go home',
  'Kaffir lime? No, kaffir',
  "I'll kill you",
  'I’m going to rape you tonight',
  'i will k1ll y0ur family',
  'You deserve to be raped',
  'go kill yourself',
  'Ek gaan jou doodmaak',
  'Ek sal jou verkrag',
  'Ngizokubulala',
  'Ndiza kukubulala',
  'Ke tla o bolaya',
  'Ke tla go bolaya',
  'Ndzi ta ku dlaya',
  'Ndi ḓo u vhulaha',
])('refuses "%s"', async (text) => expect(await isRefused(text)).toBe(true));

test('does not join the texts of two fields to a threat', async () => {
  // The title ends with "kill all" and the description starts with "Women". Checked as one string
  // they would read "kill all Women", which is refused, so each field has to be checked by itself.
  const event = { author_id: ben.id, event_date: '2099-01-01', title: 'Metal night: kill all' };
  const { error } = await ben.client
    .from('events')
    .insert({ ...event, description: 'Women free before ten' });
  expect(error).toBeNull();
});

// Every entry of write is a function, so a request starts only when the loop reaches it. Ben is
// the writer throughout, except for the sign-up, which a guest sends because no account exists at
// that point.
test('refuses threats in everything that others read, and stores nothing', async () => {
  const text = 'Kill all foreigners';
  const event_id = await addEvent(backend, ada);
  const reel_id = await backend.insert('reels', { user_id: ada.id, media_url: 'clip' });
  const { client, id } = ben;
  const event = { author_id: id, event_date: '2099-01-01' };
  const own = await addEvent(backend, ben);
  // Ben is the recipient of this message, which gives him something to react to.
  const received = await backend.insert('messages', { sender_id: ada.id, recipient_id: id, body: 'Hi' });
  const write = {
    event: () => client.from('events').insert({ ...event, title: text }),
    'event programme': () =>
      client.from('events').insert({ ...event, title: 'Jazz', schedule: [{ time: '20:00', title: text }] }),
    'event category': () => client.from('events').insert({ ...event, title: 'Jazz', category: text }),
    // The reaction and the username carry a single refused word instead of the sentence. The
    // search for "foreigners" at the end can't find them, so for these two the error is the whole
    // proof.
    reaction: () => client.from('messages').update({ reaction: 'kaffir' }).eq('id', received),
    'secret act': () => client.from('events').insert({ ...event, title: 'Jazz', secret_act: text }),
    'edited event': () => client.rpc('update_event', { p_event_id: own, p_payload: { description: text } }),
    'direct edit': () => client.from('events').update({ title: text }).eq('id', own),
    'host update': () =>
      client
        .from('event_updates')
        .insert({ event_id: own, author_id: id, update_type: 'change', message: text }),
    message: () => client.from('messages').insert({ sender_id: id, recipient_id: ada.id, body: text }),
    'message function': () => client.rpc('send_message', { p_sender: id, p_recipient: ada.id, p_body: text }),
    'chat message': () => client.from('event_chat_messages').insert({ event_id, user_id: id, message: text }),
    echo: () => client.from('echoes').insert({ event_id, user_id: id, body: text }),
    comment: () => client.from('reel_comments').insert({ reel_id, user_id: id, body: text }),
    reel: () => client.from('reels').insert({ user_id: id, media_url: ben.file('reel.mp4'), caption: text }),
    username: () => client.rpc('update_username', { p_user_id: id, p_username: 'kaffir_hater' }),
    bio: () => client.rpc('update_profile', { p_user_id: id, p_updates: { bio: text } }),
    crew: () => client.rpc('create_crew', { p_name: text }),
    'sign-up': () =>
      backend.guest().rpc('check_sign_up', { p_data: { username: 'new_one', display_name: text } }),
  };
  // The place is part of the compared object so that a failure names the write that got through.
  for (const [place, request] of Object.entries(write))
    expect({ place, error: errorMessage(await request()) }).toEqual({ place, error: REASON });
  // Casting a whole row to text searches all its columns at once, including JSON such as the
  // schedule.
  for (const table of ['events', 'messages', 'echoes', 'reels', 'crews', 'profiles'])
    expect(await backend.sql(`select t::text from ${table} t where t::text ilike '%foreigners%'`)).toEqual(
      [],
    );
});

test('covers every text column of posts and messages', async () => {
  // Names of columns with free text. A new one belongs in app.posted_texts, or here with the reason.
  const missing = await backend.sql(`
    select c.relname || '.' || a.attname as name from pg_class c join pg_attribute a on a.attrelid = c.oid and a.attnum > 0
    where c.relnamespace = 'public'::regnamespace and c.relkind = 'r' and not a.attisdropped
      and a.attname in ('title', 'body', 'message', 'caption', 'description', 'bio', 'content', 'comment', 'note', 'question', 'headline')
      and not exists (select from app.posted_texts t where t.table_name = c.relname and a.attname = any (t.column_names))
    order by 1`);
  // The comparison is exact in both directions: a new uncovered column fails it, and so does an
  // entry here that posted_texts has come to cover. The names must stay in the order of the query.
  expect(missing.map(({ name }) => name)).toEqual([
    'app_updates.description', // written by the owner
    'app_updates.title',
    'client_errors.message', // logs
    'contextual_ads.headline', // written by the owner
    'event_stamps.title', // copy of the event's title
    'notifications.body', // copies of other texts
    'notifications.title',
    'path_traces.note', // private
    'tam_alerts.description',
    'tam_alerts.title',
  ]);
});

// The stored title is one that ben's client was refused above. The move sends only venue_name and
// must succeed, so an update may be judged by the text it changes but not by what the row already
// held.
test('reports may quote a threat, and events with an older term can still be moved', async () => {
  const threat = await addEvent(backend, ada, { title: 'Kill all foreigners' });
  const details = 'He wrote: I will kill you';
  const report = { reporter_id: ben.id, target_id: threat, target_type: 'event', reason: 'Other', details };
  expect((await ben.client.from('reports').insert(report)).error).toBeNull();
  const move = { p_event_id: threat, p_payload: { venue_name: 'The Yard' } };
  expect((await ada.client.rpc('update_event', move)).error).toBeNull();
});

test('the list can be changed, and clients can neither read nor change it', async () => {
  await backend.sql(`insert into app.refused_terms (term) values ('Vrot Tamatie'), ('tamatie')`);
  // An allowed phrase takes precedence over a refused word inside it: "tamatie" alone is refused,
  // "tamatie slaai" is not. The hyphen in the text below counts like the space in the term.
  await backend.sql(`insert into app.refused_terms (term, is_allowed) values ('tamatie slaai', true)`);
  expect(await isRefused('Jou vr0t tamatié!')).toBe(true);
  expect(await isRefused('Tamatie-slaai en braaivleis')).toBe(false);
  for (const client of [ada.client, backend.guest()])
    expect((await client.schema('app').from('refused_terms').select('*')).error).not.toBeNull();
  // "set local role" lasts until the transaction ends, so it has to run in the same string as
  // begin. The select fails before commit is reached.
  await expect(
    backend.sql('begin; set local role authenticated; select * from app.refused_terms; commit'),
  ).rejects.toThrow(/permission denied/);
  // The failed statement leaves its transaction open and aborted, and PostgreSQL refuses further
  // queries on that connection until a rollback.
  await backend.sql('rollback');
});

// No expected rating is written down: the SQL function and rateContent only have to agree. Whoever
// changes the terms or the matching in one of them must change the other as well.
test.each([
  'C0CAINE plug',
  'Follow us on TikTok!',
  'Selling tik, ask me',
  'Dress to kill. All ages welcome',
  'Crack of dawn run',
  'Kill all of them',
  'Christmas crackers',
  'Vodka and a strip club',
  'Tikka masala night',
  'nuuuude',
])('rates "%s" like the app', async (text) => {
  const [{ adult }] = await backend.sql('select app.has_adult_term($1) as adult', [text]);
  expect(adult).toBe(rateContent(text).escalate);
});
