import type { ComponentType } from 'react';
import type { EventRights } from '../data/events/eventRoles';
import type { Event } from '../data/records';
import type { LoadComponent } from '../ui/lazyComponent';
import type { TargetSection } from './screens';

/** Props of sections in and beside the feed. */
export interface FeedSlotProps {
  userId: string | null;
  /** The loaded events, in display order. */
  events: Event[];
  /** Ids of the events that further pages added. */
  laterIds: ReadonlySet<string>;
  /** True if further pages can be loaded. */
  hasMore: boolean;
  /** The first trending event. */
  topEvent: Event | null;
  onOpenEvent: (event: Event) => void;
  onOpenEventById: (eventId: string) => void;
  /** Scrolls to the event's card. `below` is its distance from the top, as a share of the list's height. */
  onShowInList: (eventId: string, below?: number) => void;
  onPostEvent: () => void;
  onNavigateToServices: () => void;
  onNavigateToReels: (reelId?: string) => void;
}

/** Props of sections in an event card. */
export interface CardSlotProps {
  event: Event;
  userId: string | null;
}

export interface SectionLink {
  key: string;
  /** Focuses the section's text field. */
  isWriting?: boolean;
}

/** Props of sections on the event page. */
export interface EventSlotProps {
  /** The current event. Its counts change while the page is open. */
  event: Event;
  userId: string | null;
  /** The viewer's permissions for this event. */
  rights: EventRights;
  /** Touch Downs of the last six hours. */
  here: number;
  /** 0 means unlimited. */
  capacity: number;
  isSoldOut: boolean;
  hasStarted: boolean;
  isOver: boolean;
  /** True while guests can enter: from two hours before the start until six hours after the end. */
  isDoorOpen: boolean;
  /** True for matches, which have teams instead of performers. */
  isSport: boolean;
  /** The viewer has touched down here. */
  isHere: boolean;
  /** The section that a notification refers to. */
  targetSection?: TargetSection;
  /** The section that a link on the page opens. A new object for each tap. */
  linked?: SectionLink;
  /** Opens the tab that contains the section, and scrolls to it. */
  openSection?: (key: string, options?: Omit<SectionLink, 'key'>) => void;
}

/** Props of sections on the user's own profile. The stored row is in `useAuth`. */
export interface ProfileSlotProps {
  userId: string;
  /** Increases on a manual refresh. Pass it to `useRead` as `refetchKey` to read the data again. */
  refreshKey: number;
  /** Number of Touch Downs, as far as the page knows. */
  touchDowns: number;
}

/** The screens that contain sections of other features, with the props of these sections. */
export interface SlotHosts {
  /** Above the event's title. Reserve the height of late content, because it would shift the whole page. */
  eventTop: EventSlotProps;
  /** Below the event's title, for its author. */
  eventHost: EventSlotProps;
  /** At the bottom of the event's picture, where late content shifts nothing. */
  eventPicture: EventSlotProps;
  /** In the attendance panel, while the event runs. */
  eventLive: EventSlotProps;
  /** Below the title of a past event. */
  eventRecap: EventSlotProps;
  /** On the Info tab before and during the event. */
  eventInfo: EventSlotProps;
  /** On the Info tab after the event. */
  eventInfoAfter: EventSlotProps;
  /** The only sections that ticket holders see while an event is suspended. */
  suspendedEvent: EventSlotProps;
  /** On the Manage tab, for the organiser, co-hosts and scanners. */
  eventManage: EventSlotProps;
  eventPolls: EventSlotProps;
  eventPlaylist: EventSlotProps;
  /** Above the team's vendor editor, as a preview of what visitors see. */
  eventVendors: {
    eventId: string;
    /** Increases when the vendors change. Pass it to `useRead` as `refetchKey` to read them again. */
    refreshKey?: number;
  };
  /** At the bottom of an event card, mounted when it comes into view. */
  eventCard: CardSlotProps & {
    /** True from the day before the event until the night after, when guests may be there. */
    isAround: boolean;
  };
  /** Opened below a card by the button with the same key: "echo", "gallery", "pulse" or "rate". */
  eventCardSection: CardSlotProps & {
    /** True if the viewer belongs to the event's team. */
    inTeam: boolean;
    /** Asks a signed-out user to sign in, then returns to this card. */
    onAuthRequired: () => void;
  };
  /** In the crew feed, below the people who are out now. */
  crewFeed: { userId: string };
  /** On the user's own profile, below the main buttons. */
  ownProfile: ProfileSlotProps;
  /** In the folded section "Progress". */
  profileProgress: ProfileSlotProps;
  /** In the folded section "Your Recap". */
  profileRecap: ProfileSlotProps;
  /** In the folded section "Powers & Standing". */
  profileStanding: ProfileSlotProps;
  /** Folded rows below "Powers & Standing". */
  profileMore: ProfileSlotProps;
  explore: { userId: string | null };
}

export type SlotHost = keyof SlotHosts;

export type SlotRow<H extends SlotHost> = {
  key: string;
  /** Name of the section in error messages: "Playlist unavailable". */
  label: string;
  /** If omitted, the section always shows. */
  when?: (hostProps: SlotHosts[H], now: Date) => boolean;
  /** The host renders this section itself. The row only sets its position. */
  isOwn?: boolean;
  load: LoadComponent;
  /** Height that is reserved while the code loads. */
  reservedHeight?: number | ((hostProps: SlotHosts[H]) => number);
  props: (hostProps: SlotHosts[H]) => object;
};

export const reservedHeightOf = <H extends SlotHost>(
  { reservedHeight }: SlotRow<H>,
  hostProps: SlotHosts[H],
) => (typeof reservedHeight === 'function' ? reservedHeight(hostProps) : reservedHeight);

export type SlotTable = { [H in SlotHost]?: SlotRow<H>[] };

/**
 * Defines a section of one feature on the screen of another. Its code loads near the viewport. Without
 * `props`, it receives the host's props.
 */
export function slot<H extends SlotHost, P extends object = SlotHosts[H]>(
  row: Omit<SlotRow<H>, 'load' | 'props'> & {
    load: () => Promise<{ default: ComponentType<P> }>;
  } & (SlotHosts[H] extends P
      ? { props?: (hostProps: SlotHosts[H]) => P }
      : { props: (hostProps: SlotHosts[H]) => P }),
): SlotRow<H> {
  return { props: (hostProps: SlotHosts[H]) => hostProps, ...row } as SlotRow<H>;
}

let table: SlotTable = {};

/** Registers sections, at startup or when a lazy page loads. */
export function addSlots(more: SlotTable) {
  table = { ...table, ...more };
}

export const allSlotsOf = <H extends SlotHost>(host: H) => (table[host] ?? []) as SlotRow<H>[];

/** Returns the sections of a host whose condition is true, in order. */
export const slotsOf = <H extends SlotHost>(host: H, hostProps: SlotHosts[H], now: Date) =>
  allSlotsOf(host).filter((row) => row.when?.(hostProps, now) ?? true);
