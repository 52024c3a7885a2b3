/*
 * Taps through the buttons of an event's card, its sheets and the feed around it. The steps are
 * rows of data: the button's name, the values expected in the database and, in some rows, a text
 * to appear. openFeed creates a host, a member and one event, and returns the page with a reader
 * for what that member has stored about that event. Steps build on earlier ones, as many labels
 * exist only after a previous tap, so their order matters. The last test changes the event by SQL
 * and reloads the page to see the journey follow.
 */
import { createInteractionReader, daysAhead, journey, type PressStep, pressEach, reload } from './journey';

const app = journey();

async function openFeed(hostName: string, name: string) {
  // Promise.all keeps the order of its input, so the first person is the author and the second the
  // one who opens the page. `lebo` is whoever `name` says, such as 'thandi'.
  const [host, lebo] = await Promise.all([hostName, name].map((username) => app.backend.person(username)));
  const id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Deep End',
    event_date: daysAhead(2),
    event_time: '19:00',
    venue_name: 'Sky Deck',
    ticket_url: 'https://tickets.example.com/deep-end',
    media: JSON.stringify([{ url: app.picture, type: 'image' }]),
  });
  const page = await app.open({ as: lebo });
  const readInteractions = createInteractionReader(app.backend, lebo.id, id);
  /** The open sheet, or the event card if there is none. */
  const onTop = page.locator('[role=article], [role=dialog]').last();
  // A locator is evaluated again at each use, so the same onTop moves to a sheet when it opens and
  // back to the card when it closes.
  return { page, stored: readInteractions, onTop };
}

afterEach(() => app.backend.sql('delete from events'));

test("stores every action on an event's card", async () => {
  const { stored, onTop } = await openFeed('host', 'lebo');
  // Choices are stored on confirmation only: 'Locked In' and 'Safety concern' change nothing until
  // 'Confirm RSVP' and 'Submit Report'. The second answer replaces the first, from 'going' to
  // 'not_going'.
  await pressEach(onTop, stored, [
    ['Bookmark event: Deep End', { saved: 1 }, 'Added to bookmarks'],
    ['Remove bookmark: Deep End', { saved: 0 }, 'Removed from bookmarks'],
    ['Like this image', { likes: 1 }],
    ['Unlike this image', { likes: 0 }],
    ['Open profile of host', {}],
    ['Follow', { follows: 1 }],
    ['Close', {}],
    ['Following host', { follows: 0 }],
    ['Follow host', { follows: 1 }],
    ['Voru this event. 0 vibes', { vibes: 1 }],
    ['Remove vibe. 1 vibes', { vibes: 0 }],
    ['React to this event', {}],
    ['Fire', { reaction: 'fire' }, 'Reacted 🔥'],
    ['React to this event', {}],
    [/^See who reacted/, {}, '@lebo'],
    ['Close', {}],
    ['Pin to your journey', {}, 'Added to your journey 📍'],
    ['Remove from journey', {}, 'Removed from your journey'],
    ['Share event: Deep End', {}, /^Copied\./],
    ['Get Tickets / RSVP', {}, /tickets\.example\.com/],
    ['Cancel', {}],
    ['Report this event', {}],
    ['Safety concern', {}],
    ['Submit Report', { reports: 1 }, 'Report Submitted'],
    ['Done', {}],
    ['RSVP', {}],
    ['Locked In', {}],
    ['Confirm RSVP', { answer: 'going' }, "You're Locked In! 🎉"],
    ['External Tickets', {}, /tickets\.example\.com/],
    ['Cancel', {}],
    ['Done', {}],
    ['Locked In: your answer', {}],
    ['Not Going', {}],
    ['Confirm RSVP', { answer: 'not_going' }, 'RSVP saved'],
    ['Done', {}],
    ['Deep End', {}],
    ['Close event details', {}],
    [/^Deep End, .* at Sky Deck$/, {}],
    ['Close event details', {}],
  ]);
});

test('stores every action around the cards', async () => {
  const { page, stored, onTop } = await openFeed('sipho', 'thandi');
  const actions: PressStep[] = [
    ['Voru it ⚡', { vibes: 1 }],
    ['Save', { saved: 1 }, 'Added to bookmarks'],
    ['Crown', { reaction: 'crown' }, 'Reacted 👑'],
    ['Share', {}, /^Copied\./],
    ['Add to Journey', {}, 'Added to your journey 📍'],
    ['Cancel', {}],
  ];
  for (const action of actions) {
    // The delay is the time between mouse down and mouse up. A short tap on this button opens the
    // event details, as in the test above; holding it for 600 ms leads to 'More actions' instead.
    await onTop.getByRole('button', { name: /^Deep End, .* at Sky Deck$/ }).click({ delay: 600 });
    await pressEach(onTop, stored, [['More actions', {}], action]);
  }

  // These buttons are outside the card, so the steps search the whole body. 'Mine' and 'Following'
  // are empty because this member has posted nothing and follows nobody.
  await pressEach(page.locator('body'), stored, [
    ['Post a Yolv', {}, 'New Royal Vibe'],
    ['Close', {}],
    ['See all, Trending Now', {}, 'Trending Zuzez'],
    ['Close', {}],
    ['Mine', {}, 'No Zuzez Yet'],
    ['Upcoming', {}, '· 1'],
    ['Following', {}, 'Your Crew is Quiet'],
    ['See All Upcoming', {}, '· 1'],
    ['Switch to grid view', {}],
    ['Open event: Deep End', {}],
    ['Close event details', {}],
    ['Switch to list view', {}],
  ]);
});

test('updates pinned events in the journey and removes cancelled ones', async () => {
  const { page } = await openFeed('zodwa', 'kabelo');
  // There is no where clause, so this relies on the event from openFeed being the only one.
  const move = (to: string) => app.backend.sql(`update events set ${to}`);
  await move('lat = -26.2, lon = 28');
  await reload(page);
  await page.getByRole('button', { name: 'Pin to your journey' }).click();
  // The venue changes after pinning, so the journey must show the current 'Old Mill' and not the
  // 'Sky Deck' it was pinned with.
  await move(`venue_name = 'Old Mill'`);
  await reload(page);
  const journeyButton = page.getByRole('button', { name: 'Your journey' });
  await journeyButton.click();
  await page.getByRole('dialog').getByRole('button', { name: 'Deep End, Old Mill' }).waitFor();
  await page.keyboard.press('Escape');
  await move(`status = 'cancelled'`);
  await reload(page);
  // The button is still there after the cancellation. Opening the journey explains what happened,
  // and only then does the button go away.
  await journeyButton.click();
  await page.getByText('Your pinned Yolvs are over or were called off.').waitFor();
  await journeyButton.waitFor({ state: 'detached' });
});
