import type { ComponentType } from 'react';
import type { EventRights } from '../data/events/eventRoles';
import type { Event } from '../data/records';
import type { LoadComponent } from '../ui/lazyComponent';
import type { EventPart } from './screens';

/** What the feed lends to the sections that stand in and beside it. */
export interface FeedSlotProps {
  userId: string | null;
  /** What is loaded, in the order of the list. */
  events: Event[];
  /** The event that leads what trends. */
  topEvent: Event | null;
  onOpenEvent: (event: Event) => void;
  onOpenEventById: (eventId: string) => void;
  /** Brings the event's card into view, at a share of the list's height below its top. */
  onShowInList: (eventId: string, below?: number) => void;
  onPostEvent: () => void;
  onNavigateToServices: () => void;
  onNavigateToReels: (reelId?: string) => void;
}

/** What an event's card in the feed lends to its sections. */
export interface CardSlotProps {
  event: Event;
  userId: string | null;
}

export interface SectionLink {
  key: string;
  /** The section opens with the cursor in its text field. */
  isWriting?: boolean;
}

/** What the event page lends to the sections that stand in it. */
export interface EventSlotProps {
  /** As it is now: its counts change while the page is open. */
  event: Event;
  userId: string | null;
  /** What the viewer may do on this event. */
  rights: EventRights;
  /** Touch Downs of the last six hours. */
  here: number;
  /** 0 when there is no limit. */
  capacity: number;
  isSoldOut: boolean;
  hasStarted: boolean;
  isOver: boolean;
  /** From two hours before it begins guests are let in. */
  isDoorOpen: boolean;
  /** Played rather than performed. */
  isSport: boolean;
  /** The viewer has touched down here. */
  isHere: boolean;
  /** What the viewer comes for, where a notice led them here. */
  about?: EventPart;
  /** The section that a link on the page leads to: a new object for each tap. */
  linked?: SectionLink;
  /** Opens the tab with this section, and scrolls to it. */
  openSection?: (key: string, options?: Omit<SectionLink, 'key'>) => void;
}

/** What the own profile lends to its sections; the stored row is in `useAuth`. */
export interface ProfileSlotProps {
  userId: string;
  /** Rises when the person asks for everything anew: as the `part` of `useRead` it has it read again. */
  refreshKey: number;
  /** How often they touched down, as far as the page knows. */
  touchDowns: number;
}

/** The screens that host sections of other features, and what each hands to its sections. */
export interface SlotHosts {
  /** Above the event's title. What loads late here pushes the whole page down: reserve its height. */
  eventTop: EventSlotProps;
  /** Below the event's title, for its author. */
  eventHost: EventSlotProps;
  /** At the bottom of the event's picture, where late content moves nothing. */
  eventPicture: EventSlotProps;
  /** In the panel that shows how full it is, while the event runs. */
  eventLive: EventSlotProps;
  /** Below the title of an event that is over. */
  eventRecap: EventSlotProps;
  /** The tab "Info" of an event that is ahead or running, */
  eventInfo: EventSlotProps;
  /** and of one that is over. */
  eventInfoAfter: EventSlotProps;
  /** All that is left of it for whoever holds a ticket while the event is held back. */
  eventHeld: EventSlotProps;
  /** The tab "Manage", for the organiser, co-hosts and scanners. */
  eventManage: EventSlotProps;
  eventPolls: EventSlotProps;
  eventPlaylist: EventSlotProps;
  /** Above what its team writes of the stalls: how visitors see them. */
  eventVendors: {
    eventId: string;
    /** Rises when the stalls were changed: as the `part` of `useRead` it has them read again. */
    refreshKey?: number;
  };
  /** At the foot of a card, from when it comes into view. */
  eventCard: CardSlotProps & {
    /** From the day before the event until the night after: people may be there. */
    isAround: boolean;
  };
  /** Opened under a card by the button of the same key: "echo", "gallery", "pulse" or "rate". */
  eventCardSection: CardSlotProps & {
    /** The viewer helps to run the event. */
    inTeam: boolean;
    /** Asks a guest to sign in, who comes back to this card. */
    onAuthRequired: () => void;
  };
  /** People beside the feed, where there is room. What stands between its cards is listed in `src/feed/feedStrips.ts`. */
  feedPeople: FeedSlotProps;
  /** Under who is out now, in the feed of what the viewer's people do. */
  crewFeed: { userId: string };
  /** The own profile, behind the ways on: what it shows first, */
  ownProfile: ProfileSlotProps;
  /** what is folded away under "Progress", "Your Recap" and "Powers & Standing", */
  profileProgress: ProfileSlotProps;
  profileRecap: ProfileSlotProps;
  profileStanding: ProfileSlotProps;
  /** and the folded rows below these. */
  profileMore: ProfileSlotProps;
  explore: { userId: string | null };
}

export type SlotHost = keyof SlotHosts;

export type SlotRow<H extends SlotHost> = {
  key: string;
  /** The section's name, when it fails: "Playlist unavailable". */
  label: string;
  /** Without one the section always shows. */
  when?: (given: SlotHosts[H], now: Date) => boolean;
  /** A section of the host itself, which only has its place among the others. */
  isOwn?: boolean;
  load: LoadComponent;
  /** The height it keeps while its code is on its way. */
  reservedHeight?: number | ((given: SlotHosts[H]) => number);
  props: (given: SlotHosts[H]) => object;
};

export const reservedHeightOf = <H extends SlotHost>(
  { reservedHeight }: SlotRow<H>,
  hostProps: SlotHosts[H],
) => (typeof reservedHeight === 'function' ? reservedHeight(hostProps) : reservedHeight);

export type SlotTable = { [H in SlotHost]?: SlotRow<H>[] };

/**
 * One row of the tables in `src/app`: a section of one feature on the screen of another. Its code loads
 * when it first comes near the view. Without `props` it receives what the host hands out.
 */
export function slot<H extends SlotHost, P extends object = SlotHosts[H]>(
  row: Omit<SlotRow<H>, 'load' | 'props'> & {
    load: () => Promise<{ default: ComponentType<P> }>;
  } & (SlotHosts[H] extends P
      ? { props?: (given: SlotHosts[H]) => P }
      : { props: (given: SlotHosts[H]) => P }),
): SlotRow<H> {
  return { props: (hostProps: SlotHosts[H]) => hostProps, ...row } as SlotRow<H>;
}

let table: SlotTable = {};

/** Called with all that is built: at the start, and by pages that bring theirs along. */
export function addSlots(more: SlotTable) {
  table = { ...table, ...more };
}

export const allSlotsOf = <H extends SlotHost>(host: H) => (table[host] ?? []) as SlotRow<H>[];

/** The rows of a host whose condition holds, in their order. */
export const slotsOf = <H extends SlotHost>(host: H, hostProps: SlotHosts[H], now: Date) =>
  allSlotsOf(host).filter((row) => row.when?.(hostProps, now) ?? true);
