import type { ComponentType } from 'react';
import { createSignal } from '../core/signal';
import type { Moment } from '../data/events/night/moments';
import type { ReportTarget } from '../data/people/reportManager';
import type { Event, Profile } from '../data/records';
import type { CropRect } from '../device/photo/photoSize';
import { getLoadedComponent, preloadComponent, showLoadError } from '../ui/lazyComponent';

export type Person = Pick<Profile, 'id' | 'username' | 'avatar_url'> &
  Partial<Profile> & {
    /** The account was deleted. What it sent in the last 30 days stays readable, without its name. */
    is_deleted?: boolean;
  };

/** The section of an event page that a notification refers to. */
export type TargetSection = 'lifts';

/**
 * Props of each lazy screen, by the name that `openScreen` takes. `src/app/screens.ts` maps the names to
 * components, which also get `onClose` and render a `ui/overlay/Sheet`.
 */
export interface ScreenParams {
  /** `isNew`: start with the sign-up. `minAge`: the age limit of the event that the user wants to join. */
  signIn: { reason?: string; isNew?: boolean; minAge?: number };
  newPassword: { onDone: () => void };
  /**
   * `targetSection`: the section to show first. `openedAt`: the time of the request; a page that is already
   * open then scrolls to its top.
   */
  event: { event: Event; targetSection?: TargetSection; openedAt?: number };
  rsvp: {
    event: Event;
    onRsvped?: (eventId: string, status: string) => void;
    /** Starts with the ticket, for users who are going. */
    showTicket?: boolean;
  };
  /** Tickets for all events that the user is going to. */
  myTickets: object;
  postEvent: { onCreated?: (event: Event) => void; onPostSuccess?: () => void };
  editEvent: {
    event: Event;
    onUpdated?: (event: Event) => void;
    onDeleted?: (eventId: string) => void;
    onSaved?: () => void;
  };
  /** Photos from all guests of an event. */
  gallery: { event: Event };
  /**
   * Entrance tools: scanner, check-in by name, guest list and live feed. By default, organisers start with
   * the feed, other team members with the scanner.
   */
  eventTools: { event: Event; tab?: 'scan' | 'checkin' | 'rsvps' | 'feed' };
  /** Lets the author choose the event's team. */
  eventTeam: { event: Event };
  /** Invites users with the same surname or clan name as the author. */
  inviteKin: { event: Event };
  /** Recent activity of other users on the host's events. */
  activityCenter: object;
  eventMap: {
    events: Event[];
    userCoords?: { lat: number; lon: number } | null;
    isRoute?: boolean;
    onSelectEvent?: (event: Event) => void;
  };
  /** Events nearby, as a list and on a map. */
  scout: object;
  /** `readUpcomingEvents` fetches further events. */
  roulette: {
    events: Event[];
    readUpcomingEvents: () => Promise<Event[] | undefined>;
    onSelectEvent?: (event: Event) => void;
  };
  profile: { userId: string; user?: Partial<Profile> };
  /** Searches people by name, looks and interests. With `nearKm`, it starts with people nearby. */
  directory: { nearKm?: number; name?: string };
  /** Searches people by when and where the user saw them. */
  whoWasThere: object;
  /**
   * Lets the user choose a person for an invitation, an award or a role. Hidden and blocked users aren't
   * listed.
   */
  choosePerson: {
    title: string;
    /** Purpose of the choice, such as the name of a club. */
    caption?: string;
    /** Button label on each row: "Invite". */
    action: string;
    /** Performs the action and shows errors. Returns whether it succeeded, which closes the screen. */
    onChoose: (person: Person) => Promise<boolean>;
  };
  /** Leaderboard for each talent. */
  talentBoard: object;
  /** Services for events: transport, helpers, logistics. */
  services: object;
  /** Followers of a user, or the users they follow. `total` is the count shown on the profile. */
  followList: { userId: string; mode: 'followers' | 'following'; total?: number };
  blockedPeople: object;
  /** Plays today's stories of these people in order. */
  stories: { people: readonly Person[]; startWith: string };
  /**
   * Links and notifications contain only the partner's id. In the two-pane layout, another partner can
   * replace the current one.
   */
  conversation: { partner: Pick<Person, 'id'> & Partial<Person>; initialMessage?: string };
  gift: { host: Person; eventId?: string };
  /** People who attended the same events as the user. */
  crossedPaths: object;
  eventChat: { event: Event };
  /** Lets the organiser set who is on stage now. */
  setNowPlaying: { event: Event };
  /** Posts a photo or short video from an event, visible for a day. */
  addMoment: { event: Event };
  /** Plays today's moments of an event in order. */
  moments: { event: Event; moments: readonly Moment[]; startWith: string };
  /** Lets the organiser manage performers, players and judges. */
  eventGuests: { event: Event; onChanged: () => void };
  talent: { playerId: string };
  /** The officials of a competition. */
  governance: { competitionId: string };
  categories: { title?: string; selected: string[]; onConfirm: (keys: string[]) => void };
  settings: object;
  /** The switches and modes that decide who sees the user. */
  privacy: object;
  /** Safety settings and "Disappear now". */
  safety: object;
  /** Emergency contacts and the message to them. */
  emergency: object;
  /** Settings for how others find the user. */
  findMe: object;
  /** Asks for the birthday alone. `isForDiscovery`: others can find the user from then on. */
  birthday: { isForDiscovery?: boolean; reason?: string };
  editProfile: object;
  changeEmail: object;
  /** Lets the user crop a picture. `onCut` receives null if they cancel. */
  cutPicture: {
    uri: string;
    width: number;
    height: number;
    shape: readonly [width: number, height: number];
    onCut: (area: CropRect | null) => void;
  };
  /** The user's clubs and open invitations. Notifications start with the invitations. */
  clubs: { tab?: 'invitations' };
  club: { clubId: string };
  /** Votes about the app, for users with enough points. */
  council: object;
  leaderboard: object;
  wallet: object;
  /** Dashboard for service providers. */
  providerHub: object;
  /** Dashboard for business owners. */
  businessHub: object;
  newReel: object;
  /** Offers to cancel a pending account deletion. */
  keepAccount: object;
  pathMap: object;
  report: { targetId: string; targetType: ReportTarget };
  /** `keepsFilter` restores the last search and category. */
  tutorials: { keepsFilter?: boolean };
  tutorialSteps: object;
  adminConsole: object;
}

export type ScreenName = keyof ScreenParams;
export type ScreenProps<K extends ScreenName> = ScreenParams[K] & { onClose: () => void };
export type ScreenTable = {
  [K in ScreenName]?: () => Promise<{ default: ComponentType<ScreenProps<K>> }>;
};

/**
 * Pages, with functions that return the id of their subject. A page can be open several times, and going back
 * returns through all of them.
 */
const PAGE_SUBJECTS: Partial<{ [K in ScreenName]: (props: ScreenParams[K]) => string }> = {
  event: ({ event }) => event.id,
  profile: ({ userId }) => userId,
  conversation: ({ partner }) => partner.id,
};
/** Maximum number of open pages. If the user opens more, the oldest one is removed. */
const MAX_PAGES = 30;

export const isPageScreen = (name: ScreenName) => name in PAGE_SUBJECTS;

/** An open screen. `Screen` is null until its code has loaded. */
export type ScreenEntry = { id: number; name: ScreenName; props: object; Screen: ComponentType<any> | null };

let table: ScreenTable = {};
let openEntries: readonly ScreenEntry[] = [];
let nextId = 1;
const changes = createSignal();

function setOpenEntries(next: readonly ScreenEntry[]) {
  openEntries = next;
  changes.emit();
}

/** Registers the components of all screens, once at startup. */
export function registerScreens(next: ScreenTable) {
  table = next;
}

/**
 * Returns the entries that stay open below a new screen. A sheet can be open only once, and the oldest page
 * is removed at the limit.
 */
function entriesBelow(name: ScreenName) {
  if (!isPageScreen(name)) return openEntries.filter((entry) => entry.name !== name);
  const pages = openEntries.filter((entry) => isPageScreen(entry.name));
  return pages.length < MAX_PAGES ? openEntries : openEntries.filter((entry) => entry !== pages[0]);
}

function isOnTop<K extends ScreenName>(name: K, props: ScreenParams[K]) {
  const subject = PAGE_SUBJECTS[name];
  const newest = openEntries.at(-1);
  return !!subject && newest?.name === name && subject(newest.props as ScreenParams[K]) === subject(props);
}

/**
 * Opens a screen. Returns false if it doesn't exist.
 * - A sheet that is already open is reset and moves to the top.
 * - Pages stack, but a double tap opens only one.
 */
export function openScreen<K extends ScreenName>(name: K, props: ScreenParams[K]): boolean {
  const load = table[name];
  if (!load) return false;
  if (isOnTop(name, props)) {
    setOpenEntries(openEntries.map((entry) => (entry === openEntries.at(-1) ? { ...entry, props } : entry)));
    return true;
  }
  const id = nextId++;
  const Screen = getLoadedComponent(load);
  setOpenEntries([...entriesBelow(name), { id, name, props, Screen }]);
  if (!Screen) {
    preloadComponent(load).then(
      (component) =>
        setOpenEntries(
          openEntries.map((entry) => (entry.id === id ? { ...entry, Screen: component } : entry)),
        ),
      () => {
        if (!openEntries.some((entry) => entry.id === id)) return;
        closeEntry(id);
        void showLoadError();
      },
    );
  }
  return true;
}

/** Two-pane layout: replaces the page on top if it has the same name, else opens a new one. */
export function replaceTopScreen<K extends ScreenName>(name: K, props: ScreenParams[K]): boolean {
  const newest = openEntries.at(-1);
  if (newest?.name !== name) return openScreen(name, props);
  setOpenEntries(openEntries.map((entry) => (entry === newest ? { ...entry, props } : entry)));
  return true;
}

/** Loads the code of a screen in advance. Returns whether it succeeded. */
export async function loadScreen(name: ScreenName) {
  const load = table[name];
  if (!load) return false;
  const component = await preloadComponent(load).catch(() => null);
  return component !== null;
}
export const preloadScreen = (name: ScreenName) => void loadScreen(name);

function closeEntry(id: number) {
  if (openEntries.some((entry) => entry.id === id))
    setOpenEntries(openEntries.filter((entry) => entry.id !== id));
}

export function closeScreen(name: ScreenName) {
  if (openEntries.some((entry) => entry.name === name))
    setOpenEntries(openEntries.filter((entry) => entry.name !== name));
}

function closePage(page: ScreenName, subject: string) {
  const matchesPage = ({ name, props }: ScreenEntry) =>
    name === page && PAGE_SUBJECTS[page]?.(props as never) === subject;
  if (openEntries.some(matchesPage)) setOpenEntries(openEntries.filter((entry) => !matchesPage(entry)));
}

/** Closes the pages of an event that no longer exists. */
export const closeEvent = (eventId: string) => closePage('event', eventId);
/** Closes a conversation that accepts no more messages. */
export const closeConversation = (partnerId: string) => closePage('conversation', partnerId);

/** The open screens, newest last. */
export const screenStack = {
  get: () => openEntries,
  watch: changes.watch,
  close: closeEntry,
  closeAll: () => openEntries.length > 0 && setOpenEntries([]),
};

/** Opens the sign-in, or the sign-up if this device has never had an account. */
export const openSignIn = (reason?: string, minAge?: number) => openScreen('signIn', { reason, minAge });
/** Opens the sign-up. The user can switch to the sign-in. */
export const openSignUp = (reason?: string, minAge?: number) =>
  openScreen('signIn', { reason, isNew: true, minAge });
export const openBirthday = () => openScreen('birthday', {});
export const openEvent = (event: Event, targetSection?: TargetSection) =>
  openScreen('event', { event, targetSection, openedAt: targetSection && Date.now() });
export const openProfile = (userId: string, user?: Partial<Profile>) =>
  openScreen('profile', { userId, user });
export const openConversation = (partner: ScreenParams['conversation']['partner'], initialMessage?: string) =>
  openScreen('conversation', { partner, initialMessage });
export const openReport = (targetType: ScreenParams['report']['targetType'], targetId: string) =>
  openScreen('report', { targetId, targetType });
