import type { ComponentType } from 'react';
import { createSignal } from '../core/signal';
import type { Moment } from '../data/events/night/moments';
import type { ReportTarget } from '../data/people/reportManager';
import type { Event, Profile } from '../data/records';
import type { PhotoPart } from '../device/photo/photoSize';
import { couldNotOpen, fetchPart, partHere } from '../ui/lateCode';

export type Person = Pick<Profile, 'id' | 'username' | 'avatar_url'> & Partial<Profile>;

/** What of an event a notice can be about. */
export type EventPart = 'lifts';

/**
 * What every door is opened with. Behind each stands one sheet or screen of some feature; which one is
 * said in `src/app/doors.ts`, the only place that names it. The sheet receives these and `onClose`,
 * and draws itself with `ui/overlay/Sheet`.
 */
export interface Doors {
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
    onCut: (part: PhotoPart | null) => void;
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

export type DoorName = keyof Doors;
export type DoorProps<K extends DoorName> = Doors[K] & { onClose: () => void };
export type DoorTable = {
  [K in DoorName]?: () => Promise<{ default: ComponentType<DoorProps<K>> }>;
};

/** Pages lie over each other as they were opened, and back leads through each of them again. */
const PAGES: Partial<{ [K in DoorName]: (props: Doors[K]) => string }> = {
  event: ({ event }) => event.id,
  profile: ({ userId }) => userId,
  conversation: ({ partner }) => partner.id,
};
/** Who goes on and on comes back through so many. */
const DEEPEST = 30;

export const isPage = (name: DoorName) => name in PAGES;

/** One open door. Its screen is there once its code has arrived. */
export type OpenDoor = { id: number; name: DoorName; props: object; Screen: ComponentType<any> | null };

let table: DoorTable = {};
let open: readonly OpenDoor[] = [];
let nextId = 1;
const changes = createSignal();

function put(next: readonly OpenDoor[]) {
  open = next;
  changes.tell();
}

/** Called once at start, with all that is built. */
export function setDoors(next: DoorTable) {
  table = next;
}

/** What stays open beside a new door: a sheet stands once, and the deepest page makes room. */
function besides(name: DoorName) {
  if (!isPage(name)) return open.filter((door) => door.name !== name);
  const pages = open.filter((door) => isPage(door.name));
  return pages.length < DEEPEST ? open : open.filter((door) => door !== pages[0]);
}

function isOnTop<K extends DoorName>(name: K, props: Doors[K]) {
  const subject = PAGES[name];
  const newest = open.at(-1);
  return !!subject && newest?.name === name && subject(newest.props as Doors[K]) === subject(props);
}

/**
 * Opens a door and answers whether there is such a one. A sheet that is open already begins anew on top; pages
 * stack, but two taps open one.
 */
export function openDoor<K extends DoorName>(name: K, props: Doors[K]): boolean {
  const load = table[name];
  if (!load) return false;
  if (isOnTop(name, props)) {
    put(open.map((door) => (door === open.at(-1) ? { ...door, props } : door)));
    return true;
  }
  const id = nextId++;
  const Screen = partHere(load);
  put([...besides(name), { id, name, props, Screen }]);
  if (!Screen) {
    fetchPart(load).then(
      (arrived) => put(open.map((door) => (door.id === id ? { ...door, Screen: arrived } : door))),
      () => {
        if (!open.some((door) => door.id === id)) return;
        shut(id);
        void couldNotOpen();
      },
    );
  }
  return true;
}

/** Beside a list: the page of the next row takes the place of the last one's, if that still lies on top. */
export function turnDoor<K extends DoorName>(name: K, props: Doors[K]): boolean {
  const newest = open.at(-1);
  if (newest?.name !== name) return openDoor(name, props);
  put(open.map((door) => (door === newest ? { ...door, props } : door)));
  return true;
}

/** Fetches the code behind a door before it is asked for; answers whether it came. */
export async function fetchDoor(name: DoorName) {
  const load = table[name];
  if (!load) return false;
  const part = await fetchPart(load).catch(() => null);
  return part !== null;
}
export const prepareDoor = (name: DoorName) => void fetchDoor(name);

function shut(id: number) {
  if (open.some((door) => door.id === id)) put(open.filter((door) => door.id !== id));
}

export function closeDoor(name: DoorName) {
  if (open.some((door) => door.name === name)) put(open.filter((door) => door.name !== name));
}

function closePage(page: DoorName, subject: string) {
  const isOf = ({ name, props }: OpenDoor) => name === page && PAGES[page]?.(props as never) === subject;
  if (open.some(isOf)) put(open.filter((door) => !isOf(door)));
}

/** The event is gone, and so is whatever page shows it. */
export const closeEvent = (eventId: string) => closePage('event', eventId);
/** Nothing more can be written to them. */
export const closeConversation = (partnerId: string) => closePage('conversation', partnerId);

/** What stands open, newest last; read by the host that draws it. */
export const openDoors = {
  get: () => open,
  watch: changes.watch,
  close: shut,
  closeAll: () => open.length > 0 && put([]),
};

/** On a device that never had an account it opens with the sign-up. */
export const openSignIn = (reason?: string, minAge?: number) => openDoor('signIn', { reason, minAge });
/** For what people make an account for; signing in is one tap away. */
export const openSignUp = (reason?: string, minAge?: number) =>
  openDoor('signIn', { reason, isNew: true, minAge });
export const openEvent = (event: Event, about?: EventPart) =>
  openDoor('event', { event, about, cameAt: about && Date.now() });
export const openProfile = (userId: string, user?: Partial<Profile>) => openDoor('profile', { userId, user });
export const openConversation = (partner: Doors['conversation']['partner'], initialMessage?: string) =>
  openDoor('conversation', { partner, initialMessage });
export const openReport = (targetType: Doors['report']['targetType'], targetId: string) =>
  openDoor('report', { targetId, targetType });
