/*
 * Describes how to reach the app's screens in the demo world and walks a page there. The three
 * tables map a screen's name to a `ScreenPath`, for signed-out users, members and event hosts;
 * whoever uses a table has to sign in the matching user first. `goToScreen` loads the path's URL,
 * or carries on from a screen that is already open, presses the named controls in order and waits
 * until no visible part is busy. Control names are texts of the app, so a changed label breaks the
 * paths through it.
 */
import type { Page } from 'playwright-core';
import { findControl, visit } from './journey';

/** A path to a screen of the demo world: the URL, then the names of the controls to press. */
export interface ScreenPath {
  /**
   * Two paths can share an open page only if this text is identical in both.
   */
  at: string;
  /**
   * Pressed from first to last, each on the screen the one before it opened. Left out when the URL
   * alone leads to the screen. A regular expression serves where part of the name varies, such as
   * a count or a date.
   */
  press?: (string | RegExp)[];
}

/**
 * This profile shows the card of the party below. Members and hosts start from the same place;
 * what they can press on the event's page differs.
 */
const HOST = '/profile/sipho.live';
/**
 * Matches the title up to the comma and leaves the rest of the card's name open. The full title is
 * needed because the same profile lists another "Piano on the Roof" event.
 */
const PARTY_CARD = /^Piano on the Roof: Full Moon, /;
/** Profile of the hackathon's host. The hackathon is always running. */
const RUNNING_EVENT_HOST_PATH = '/profile/hack.the.gap';
/**
 * Goes with the profile above: the card is looked for there, so the two have to change together.
 */
const RUNNING_EVENT_CARD = /^Hack the Gap, /;
/**
 * The Sunday league, co-hosted by the demo organiser. Demo ids are derived from names, so they don't change.
 */
const LEAGUE_PATH = '/event/169a0ea1-250e-4064-a9d7-b73b56dc911b';

/** One screen of each kind, as signed-out users see it. */
export const SIGNED_OUT_SCREENS: Record<string, ScreenPath> = {
  Feed: { at: '/' },
  Explore: { at: '/explore' },
  Lineup: { at: '/calendar' },
  Chats: { at: '/chats' },
  Pings: { at: '/notifications' },
  Profile: { at: '/profile' },
  'Sign in': { at: '/profile', press: ['Sign in / Join now', 'Sign in'] },
  'Sign up': { at: '/profile', press: ['Sign in / Join now'] },
};

/** One screen of each kind for signed-in users. */
export const MEMBER_SCREENS: Record<string, ScreenPath> = {
  Feed: { at: '/' },
  Story: { at: '/', press: [/^Story by sipho/] },
  Roulette: { at: '/', press: ['Voru Roulette'] },
  'Path map': { at: '/', press: ['Path map'] },
  'Post an event': { at: '/', press: ['Post a Yolv'] },
  'Pick a date': { at: '/', press: ['Post a Yolv', /^Date: /] },
  Reels: { at: '/reels' },
  'Comments of a reel': { at: '/reels', press: [/^Comments/] },
  'New reel': { at: '/reels', press: ['Post a reel'] },
  Explore: { at: '/explore' },
  Scout: { at: '/explore', press: [/^Events near you/] },
  Lineup: { at: '/calendar' },
  'Whole month': { at: '/calendar', press: [/whole month$/] },
  Chats: { at: '/chats' },
  Crew: { at: '/chats', press: ['Crew'] },
  'One crew': { at: '/chats', press: ['Crew', 'Crew Front Row'] },
  'New crew': { at: '/chats', press: ['Crew', 'New crew'] },
  Conversation: { at: '/chats', press: [/^@lerato/] },
  Pings: { at: '/notifications' },
  Person: { at: HOST },
  'Report somebody': { at: HOST, press: ['More', 'Report'] },
  Followers: { at: HOST, press: [/Followers/] },
  'Event page': { at: HOST, press: [PARTY_CARD] },
  RSVP: { at: HOST, press: [PARTY_CARD, 'RSVP'] },
  'Event that is over': { at: HOST, press: [/^Piano on the Roof: Opening Night, /] },
  'Event that is on': { at: RUNNING_EVENT_HOST_PATH, press: [RUNNING_EVENT_CARD] },
  Polls: { at: RUNNING_EVENT_HOST_PATH, press: [RUNNING_EVENT_CARD, 'Polls'] },
  Playlist: { at: RUNNING_EVENT_HOST_PATH, press: [RUNNING_EVENT_CARD, 'Playlist'] },
  Lifts: { at: RUNNING_EVENT_HOST_PATH, press: [RUNNING_EVENT_CARD, /^Carpool Board/] },
  'Ask in the programme': { at: RUNNING_EVENT_HOST_PATH, press: [RUNNING_EVENT_CARD, 'Create Poll'] },
  'Event chat': { at: RUNNING_EVENT_HOST_PATH, press: [RUNNING_EVENT_CARD, 'Event Chat'] },
  'New moment': { at: RUNNING_EVENT_HOST_PATH, press: [RUNNING_EVENT_CARD, 'Share Your Moment'] },
  Gallery: { at: '/', press: ['View event gallery'] },
  Reactions: { at: '/', press: ['React to this event'] },
  Profile: { at: '/profile' },
  'Edit profile': { at: '/profile', press: ['Edit Profile'] },
  Settings: { at: '/profile', press: ['Settings'] },
  'Change email': { at: '/profile', press: ['Settings', /^Email, /] },
  'Writing style': { at: '/profile', press: ['Settings', /^Writing Style/] },
  Safety: { at: '/profile', press: ['Settings', 'Open the Safety Center'] },
  Emergency: { at: '/profile', press: ['Settings', 'Open the Safety Center', /^Emergency contacts/] },
  'Blocked people': { at: '/profile', press: ['Settings', 'Blocked people'] },
  'Delete account': { at: '/profile', press: ['Settings', 'Delete account'] },
  'Find me': { at: '/profile', press: ['Find Me'] },
  'Find people': { at: '/profile', press: ['Find Them'] },
  'Who was there': { at: '/profile', press: ['History', 'Filters', 'Describe'] },
  'Crossed paths': { at: '/profile', press: ['Crossed'] },
  Tickets: { at: '/profile', press: [/^My Tickets/] },
  Clubs: { at: '/profile', press: ['Clubs'] },
  Club: { at: '/profile', press: ['Clubs', /^Vilakazi Rovers/] },
  'New club': { at: '/profile', press: ['Clubs', '+ Create'] },
  'Talent board': { at: '/explore', press: ['Open Talent Rovor leaderboard'] },
  'Player card': { at: '/explore', press: ['Open Talent Rovor leaderboard', /^#1,/, 'Rate'] },
  Council: { at: '/profile', press: ['Council'] },
  Leaderboard: { at: '/profile', press: ['Leaderboard'] },
  Academy: { at: '/profile', press: ['Tutorials'] },
  'Your recap': { at: '/profile', press: ['Expand Your Recap'] },
  "The year's story": { at: '/profile', press: ['Expand Your Recap', /Open the story recap$/] },
  Wallet: { at: '/profile', press: ['Wallet'] },
  'Coins and diamonds': { at: '/profile', press: ['Wallet', 'Gifting & Earnings'] },
  'Gift to a host': { at: HOST, press: [PARTY_CARD, /^Gift /] },
  'Edit an event': { at: '/profile', press: [/^Edit or delete/] },
  'Pick a time': { at: '/', press: ['Post a Yolv', /^Start time: /] },
  // Keep this last: the grid setting persists.
  'Feed as a grid': { at: '/', press: ['Switch to grid view'] },
};

/** Additional screens for the hosts of an event. */
export const HOST_SCREENS: Record<string, ScreenPath> = {
  'Own event': { at: HOST, press: [PARTY_CARD] },
  Dashboard: { at: HOST, press: [PARTY_CARD, /^Organizer Dashboard/] },
  Team: { at: HOST, press: [PARTY_CARD, 'Manage Team'] },
  'Invite relatives': { at: HOST, press: [PARTY_CARD, 'Invite My People'] },
  'Guests & Lineup': { at: HOST, press: [PARTY_CARD, 'Manage, Guests & Lineup'] },
  Programme: { at: HOST, press: [PARTY_CARD, /Manage$/] },
  'New act': { at: HOST, press: [PARTY_CARD, /Manage$/, 'Add'] },
  Stages: { at: HOST, press: [PARTY_CARD, /Manage$/, 'Stages'] },
  'Match day': { at: LEAGUE_PATH, press: [/Manage$/] },
  Score: { at: LEAGUE_PATH, press: [/Manage$/, /^Alex Thunder – : –/] },
  Teams: { at: LEAGUE_PATH, press: [/Manage$/, 'Teams'] },
  Door: { at: HOST, press: [PARTY_CARD, 'Scan tickets'] },
  'Who is let in by name': { at: HOST, press: [PARTY_CARD, 'Scan tickets', 'Manual'] },
  'Guest list': { at: HOST, press: [PARTY_CARD, 'Scan tickets', 'Guest List'] },
  'Business hub': { at: '/profile', press: ['Business'] },
  Missions: { at: '/profile', press: ['Business', 'Missions & Promos'] },
  'New mission': { at: '/profile', press: ['Business', 'New Mission', 'Start from scratch'] },
  'One offer for each part of a night': {
    at: '/profile',
    press: ['Business', 'Missions & Promos', /^Stage Playbook/],
  },
};

/**
 * Presses a control, scrolling down first: lower parts of a page load when they come near the visible area.
 */
async function pressControl(page: Page, name: string | RegExp) {
  // Needs a page with a fixed viewport; without one, Playwright returns null here.
  const { width, height } = page.viewportSize()!;
  const target = findControl(page.locator('body'), name);
  // Makes up to 20 rounds of 200 ms, about four seconds in all, and stops as soon as the control
  // is visible.
  for (let scrolls = 0; scrolls < 20 && !(await target.isVisible()); scrolls++) {
    await page.waitForTimeout(200);
    // The first five rounds only wait, which gives a control that is still loading a second to
    // appear without moving the page. The other 15 scroll by 500 px each, so up to 7,500 px.
    if (scrolls < 5) continue;
    // The wheel scrolls whatever lies under the pointer. On a viewport of 1000 by 800 that is the
    // point 700, 560, right of and below the middle.
    await page.mouse.move(0.7 * width, 0.7 * height);
    await page.mouse.wheel(0, 500);
  }
  // Also runs when the rounds are used up, so a control that never appeared fails here and isn't
  // skipped.
  await target.click();
}

/**
 * Goes to a screen and waits until it has loaded. If the `open` screen is on the path to it, continues from
 * there.
 */
export async function goToScreen(page: Page, { at, press: names = [] }: ScreenPath, open?: ScreenPath) {
  // An `open` screen without presses is just its URL, so any path with the same URL continues from
  // it. The caller vouches that the page really shows this screen; nothing here checks it.
  const pressed = open?.press ?? [];
  // True if the open screen's presses are the beginning of the wanted ones. From "Post an event"
  // to "Pick a date", both start at "/" with "Post a Yolv", so only the date is left to press.
  // Names are compared as text because two equal regular expressions are still different objects.
  const leadsOn =
    open?.at === at &&
    pressed.length <= names.length &&
    pressed.every((name, step) => String(name) === String(names[step]));
  // Any other open screen is left by loading the URL, so the presses start from a known page.
  if (!leadsOn) await visit(page, at);
  // Skips the presses already made. If the wanted screen is the open one, nothing remains and only
  // the waiting below runs.
  for (const name of leadsOn ? names.slice(pressed.length) : names) await pressControl(page, name);
  // Wait for the sheet's animation and the requests it starts.
  await page.waitForTimeout(500);
  // Tabs prepared in the background finish loading when they are shown.
  await page.waitForFunction(
    () => ![...document.querySelectorAll('[aria-busy=true]')].some((part) => part.checkVisibility()),
  );
}
