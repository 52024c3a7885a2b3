import type { ComponentType } from 'react';
import { createSignal } from '../core/signal';
import type { Moment } from '../data/events/night/moments';
import type { ReportTarget } from '../data/people/reportManager';
import type { Event, Profile } from '../data/records';
import type { CropRect } from '../device/photo/photoSize';
import { getLoadedComponent, preloadComponent, showLoadError } from '../ui/lazyComponent';

export type Person = Pick<Profile, 'id' | 'username' | 'avatar_url'> & Partial<Profile>;

/** What of an event a notice can be about. */
export type EventPart = 'lifts';

/**
 * What every door is opened with. Behind each stands one sheet or screen of some feature; which one is
 * said in `src/app/screens.ts`, the only place that names it. The sheet receives these and `onClose`,
 * and draws itself with `ui/overlay/Sheet`.
 */
export interface ScreenParams {
  /** `isNew`: begins with making an account. `minAge`: the age limit of the event that the account is made for. */
  signIn: { reason?: string; isNew?: boolean; minAge?: number };
  newPassword: { onDone: () => void };
  /** `about`: what somebody comes for stands first. `cameAt`: then; a page that stands open already goes back to its top. */
  event: { event: Event; about?: EventPart; cameAt?: number };
  rsvp: {
    event: Event;
    onRsvped?: (eventId: string, status: string) => void;
    /** For somebody who is going: begins with the ticket. */
    showTicket?: boolean;
  };
  /** The tickets of everything the signed-in person is going to. */
  myTickets: object;
  postEvent: { onCreated?: (event: Event) => void; onPostSuccess?: () => void };
  editEvent: {
    event: Event;
    onUpdated?: (event: Event) => void;
    onDeleted?: (eventId: string) => void;
    onSaved?: () => void;
  };
  /** What everybody took at an event. */
  gallery: { event: Event };
  /** An event's door: scanner, check-in by name, guest list and live feed. Without a `tab` it opens with the feed. */
  eventTools: { event: Event; tab?: 'scan' | 'checkin' | 'rsvps' | 'feed' };
  /** Who helps at an event, for its author to choose. */
  eventTeam: { event: Event };
  /** Invites people who share the author's names. */
  inviteKin: { event: Event };
  /** What people did around the signed-in host. */
  activityCenter: object;
  eventMap: {
    events: Event[];
    userCoords?: { lat: number; lon: number } | null;
    isRoute?: boolean;
    onSelectEvent?: (event: Event) => void;
  };
  /** What is on around somebody, as a list and on a map. */
  scout: object;
  /** `readComing` tells what else is coming. */
  roulette: {
    events: Event[];
    readComing: () => Promise<Event[] | undefined>;
    onSelectEvent?: (event: Event) => void;
  };
  profile: { userId: string; user?: Partial<Profile> };
  /** Finds people by name, by looks and by what they like; begins with who is around, when told how far. */
  directory: { nearKm?: number; name?: string };
  /** Finds people by when and where one saw them. */
  whoWasThere: object;
  /**
   * Finds a person to do something with: an invitation, an award, a role. Whoever hides or is blocked is never found.
   */
  choosePerson: {
    title: string;
    /** What it is for: the club's name. */
    caption?: string;
    /** What stands on each person's row: "Invite". */
    action: string;
    /** Does it, tells what went wrong, and answers whether it worked: then the sheet closes. */
    onChoose: (person: Person) => Promise<boolean>;
  };
  /** The best of every talent. */
  talentBoard: object;
  /** Who helps with an event: transport, muscle, logistics. */
  services: object;
  /** Who follows somebody, or is followed by them. `total` is the count that the profile shows. */
  followList: { userId: string; mode: 'followers' | 'following'; total?: number };
  /** Whom the signed-in person has blocked. */
  blockedPeople: object;
  /** What these people tell today, one after the other. */
  stories: { people: readonly Person[]; startWith: string };
  /** Links and notices know the partner's id alone. Beside the list, another partner may take the place of the last. */
  conversation: { partner: Pick<Person, 'id'> & Partial<Person>; initialMessage?: string };
  gift: { host: Person; eventId?: string };
  /** The people who were at the same events. */
  crossedPaths: object;
  /** The room in which everybody at an event writes. */
  eventChat: { event: Event };
  /** Who is on stage at this moment, for the organiser to say. */
  setNowPlaying: { event: Event };
  /** Shows a photo or short video at an event for a day. */
  addMoment: { event: Event };
  /** What people show of an event today, one after the other. */
  moments: { event: Event; moments: readonly Moment[]; startWith: string };
  /** Who performs, plays or judges at an event, for its organiser to say. */
  eventGuests: { event: Event; onChanged: () => void };
  talent: { playerId: string };
  /** Who decides in a competition. */
  governance: { competitionId: string };
  categories: { title?: string; selected: string[]; onConfirm: (keys: string[]) => void };
  settings: object;
  /** How the user is protected, and the way to vanish. */
  safety: object;
  /** The people to call, and the message to them. */
  emergency: object;
  /** How others find the user; may begin at one field. */
  findMe: { field?: 'birthday' };
  editProfile: object;
  /** Which part of a picture counts; null when the person thinks better of it. */
  cutPicture: {
    uri: string;
    width: number;
    height: number;
    shape: readonly [width: number, height: number];
    onCut: (part: CropRect | null) => void;
  };
  /** The clubs of the signed-in person, and the invitations that wait for an answer; a notice begins with these. */
  clubs: { tab?: 'invitations' };
  club: { clubId: string };
  /** Where those with enough points decide about the app. */
  council: object;
  leaderboard: object;
  wallet: object;
  /** What a provider of services works with. */
  providerHub: object;
  /** What the owner of a business works with. */
  businessHub: object;
  newReel: object;
  /** For somebody whose account waits to be erased. */
  keepAccount: object;
  pathMap: object;
  report: { targetId: string; targetType: ReportTarget };
  /** `keepsFilter` reopens it with the last search and category. */
  tutorials: { keepsFilter?: boolean };
  /** The steps of the tutorial that is open. */
  tutorialSteps: object;
  adminConsole: object;
}

export type ScreenName = keyof ScreenParams;
export type ScreenProps<K extends ScreenName> = ScreenParams[K] & { onClose: () => void };
export type ScreenTable = {
  [K in ScreenName]?: () => Promise<{ default: ComponentType<ScreenProps<K>> }>;
};

/** Pages lie over each other as they were opened, and back leads through each of them again. */
const PAGE_SUBJECTS: Partial<{ [K in ScreenName]: (props: ScreenParams[K]) => string }> = {
  event: ({ event }) => event.id,
  profile: ({ userId }) => userId,
  conversation: ({ partner }) => partner.id,
};
/** Who goes on and on comes back through so many. */
const MAX_PAGES = 30;

export const isPageScreen = (name: ScreenName) => name in PAGE_SUBJECTS;

/** One open door. Its screen is there once its code has arrived. */
export type ScreenEntry = { id: number; name: ScreenName; props: object; Screen: ComponentType<any> | null };

let table: ScreenTable = {};
let openEntries: readonly ScreenEntry[] = [];
let nextId = 1;
const changes = createSignal();

function setOpenEntries(next: readonly ScreenEntry[]) {
  openEntries = next;
  changes.emit();
}

/** Called once at start, with all that is built. */
export function registerScreens(next: ScreenTable) {
  table = next;
}

/** What stays open beside a new door: a sheet stands once, and the deepest page makes room. */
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
 * Opens a door and answers whether there is such a one. A sheet that is open already begins anew on top; pages
 * stack, but two taps open one.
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

/** Beside a list: the page of the next row takes the place of the last one's, if that still lies on top. */
export function replaceTopScreen<K extends ScreenName>(name: K, props: ScreenParams[K]): boolean {
  const newest = openEntries.at(-1);
  if (newest?.name !== name) return openScreen(name, props);
  setOpenEntries(openEntries.map((entry) => (entry === newest ? { ...entry, props } : entry)));
  return true;
}

/** Fetches the code behind a door before it is asked for; answers whether it came. */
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
  const isOf = ({ name, props }: ScreenEntry) =>
    name === page && PAGE_SUBJECTS[page]?.(props as never) === subject;
  if (openEntries.some(isOf)) setOpenEntries(openEntries.filter((entry) => !isOf(entry)));
}

/** The event is gone, and so is whatever page shows it. */
export const closeEvent = (eventId: string) => closePage('event', eventId);
/** Nothing more can be written to them. */
export const closeConversation = (partnerId: string) => closePage('conversation', partnerId);

/** What stands open, newest last; read by the host that draws it. */
export const screenStack = {
  get: () => openEntries,
  watch: changes.watch,
  close: closeEntry,
  closeAll: () => openEntries.length > 0 && setOpenEntries([]),
};

/** On a device that never had an account it opens with the sign-up. */
export const openSignIn = (reason?: string, minAge?: number) => openScreen('signIn', { reason, minAge });
/** For what people make an account for; signing in is one tap away. */
export const openSignUp = (reason?: string, minAge?: number) =>
  openScreen('signIn', { reason, isNew: true, minAge });
export const openEvent = (event: Event, about?: EventPart) =>
  openScreen('event', { event, about, cameAt: about && Date.now() });
export const openProfile = (userId: string, user?: Partial<Profile>) =>
  openScreen('profile', { userId, user });
export const openConversation = (partner: ScreenParams['conversation']['partner'], initialMessage?: string) =>
  openScreen('conversation', { partner, initialMessage });
export const openReport = (targetType: ScreenParams['report']['targetType'], targetId: string) =>
  openScreen('report', { targetId, targetType });
