import { backendClient } from '../../core/backend/backendClient';
import { watchRowChanges } from '../../core/backend/useRowChanges';
import { eventTable, storedOrThrow } from '../kit/eventTable';
import { EventCache } from '../kit/twoLevelCache';
import type { Event, Row } from '../records';
import { programmeConfig } from './eventKinds';
import { HackTeamManager, JudgeScoreManager } from './night/contest';
import { EventUpdates } from './night/eventUpdates';

const NULLS_FIRST = { nullsFirst: true };
const now = () => new Date().toISOString();

export type LineupAct = Row<'event_lineup'>;
export type Stage = Row<'event_stages'>;
export type EventVendor = Row<'event_vendors'>;
export type ProgrammeSession = Row<'event_sessions'>;

const lineup = eventTable('event_lineup', [
  ['set_date', NULLS_FIRST],
  ['set_start', NULLS_FIRST],
  ['position'],
]);

export const LineupManager = {
  ...lineup,

  /** Stores the order of acts that have no time or the same time. */
  async reorder(ids: readonly string[]): Promise<void> {
    await Promise.all(ids.map((id, position) => lineup.update(id, { position })));
  },
};

/** Manages stages and rooms. */
export const StageManager = eventTable('event_stages', [['position']]);

const setlistTable = eventTable('event_setlists', [['track_number']]);

/** Manages the songs of each act. */
export const SetlistManager = {
  list: (eventId: string, lineupId?: string) =>
    setlistTable.list(eventId, lineupId ? { lineup_id: lineupId } : {}),
  create: setlistTable.create,
  markPlayed: (id: string) => setlistTable.update(id, { is_played: true, played_at: now() }),
  unmarkPlayed: (id: string) => setlistTable.update(id, { is_played: false, played_at: null }),
  delete: setlistTable.delete,
};

const vendorTable = eventTable('event_vendors', [['stall_number']]);

export interface MenuItem {
  id: string;
  /** Missing means available. */
  available?: boolean;
  name: string;
  description?: string;
  price?: number | string;
}

/** Reads and writes the whole menu, because it is stored as one list. `fields` are stored with it. */
async function updateMenu(
  vendorId: string,
  change: (menu: MenuItem[]) => MenuItem[],
  fields: Partial<EventVendor> = {},
) {
  const { menu_items: menu } = (await storedOrThrow(
    'event_vendors.menu',
    backendClient.from('event_vendors').select('menu_items').eq('id', vendorId).single(),
  )) as { menu_items: unknown };
  if (!Array.isArray(menu)) throw new Error('This menu could not be read.');
  await vendorTable.update(vendorId, {
    ...fields,
    menu_items: change(menu) as unknown as EventVendor['menu_items'],
  });
}

export const VendorManager = {
  ...vendorTable,
  changeMenu: updateMenu,

  /** Lists all vendors and updates the cache that the visitors' view reads. */
  async list(eventId: string): Promise<EventVendor[] | undefined> {
    const all = await vendorTable.list(eventId);
    const open = all?.filter(({ is_active }) => is_active).sort((a, b) => a.name.localeCompare(b.name));
    if (open) await EventCache.saveVendors(eventId, open);
    return all;
  },

  async addMenuItem(vendorId: string, fields: Omit<MenuItem, 'id'> & { id?: string }): Promise<MenuItem> {
    const item = { id: String(Date.now()), available: true, ...fields };
    await updateMenu(vendorId, (menu) => [...menu, item]);
    return item;
  },

  toggleMenuItemAvailability: (vendorId: string, itemId: string): Promise<void> =>
    updateMenu(vendorId, (menu) =>
      menu.map((item) => (item.id === itemId ? { ...item, available: item.available === false } : item)),
    ),
};

const sessions = eventTable('event_sessions', [
  ['session_date', NULLS_FIRST],
  ['start_time', NULLS_FIRST],
  ['position'],
]);

export const SessionManager = {
  ...sessions,

  /** The database notifies followers the first time a session goes live. */
  setLive: (id: string, isLive: boolean) => sessions.update(id, { is_live: isLive }),

  /** Calls `onChange` when sessions change. Returns an unsubscribe function. */
  subscribeToEvent: (eventId: string, onChange: () => void) =>
    watchRowChanges(`sessions:${eventId}`, [
      { table: 'event_sessions', filter: `event_id=eq.${eventId}`, onRow: () => onChange() },
    ]),
};

export const SpeakerManager = eventTable('event_speakers', [
  ['is_keynote', { ascending: false }],
  ['position'],
]);

/** For each feature: the name in the result and the function that reads it. */
const LIST_BY_FEATURE = {
  lineup: ['lineup', LineupManager.list],
  stages: ['stages', StageManager.list],
  setlist: ['setlist', SetlistManager.list],
  vendors: ['vendors', VendorManager.list],
  sessions: ['sessions', SessionManager.list],
  speakers: ['speakers', SpeakerManager.list],
  teams: ['teams', HackTeamManager.list],
  judge_scores: ['judgeScores', JudgeScoreManager.getParticipantAverages],
  live_updates: ['updates', EventUpdates.read],
} as const;

type ListByFeature = (typeof LIST_BY_FEATURE)[keyof typeof LIST_BY_FEATURE];
type ProgrammeLists = { [L in ListByFeature as L[0]]?: Awaited<ReturnType<L[1]>> };

/** Reads all lists that the event's kind offers, in parallel. Lists that fail are undefined. */
export async function fetchEventManagementData(
  event: Pick<Event, 'id' | 'category' | 'categories'>,
): Promise<ProgrammeLists> {
  const { features } = programmeConfig(event);
  const offered = Object.entries(LIST_BY_FEATURE).filter(([feature]) =>
    (features as string[]).includes(feature),
  );
  const read = offered.map(async ([, [name, list]]) => [name, await list(event.id).catch(() => undefined)]);
  return Object.fromEntries(await Promise.all(read));
}
