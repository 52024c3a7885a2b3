/*
 * Defines the programme tabs, the props they share and which of them an event type shows.
 */
import type { EventKindConfig } from '../../data/events/eventKinds';
import type { Event } from '../../data/records';

/**
 * The event supplies the data to load; the kind supplies settings such as vendor categories.
 */
export interface ProgrammeTabProps {
  event: Event;
  kind: EventKindConfig;
}

export type ProgrammeTabKey = 'lineup' | 'stages' | 'sessions' | 'vendors' | 'scores' | 'awards' | 'updates';

/**
 * The order here is the display order, since filtering keeps it. A tab without a feature shows for
 * every event type, as Awards and Updates do. The feature can differ from the key: scores depends
 * on "judge_scores".
 */
const TABS: { key: ProgrammeTabKey; label: string; icon: string; material?: boolean; feature?: string }[] = [
  { key: 'lineup', label: 'Lineup', icon: 'mic', feature: 'lineup' },
  { key: 'stages', label: 'Stages', icon: 'layers', feature: 'stages' },
  { key: 'sessions', label: 'Schedule', icon: 'calendar', feature: 'sessions' },
  { key: 'vendors', label: 'Vendors', icon: 'shopping-bag', feature: 'vendors' },
  { key: 'scores', label: 'Scores', icon: 'award', feature: 'judge_scores' },
  { key: 'awards', label: 'Awards', icon: 'award' },
  { key: 'updates', label: 'Updates', icon: 'broadcast', material: true },
];

/** Returns the tabs for an event type, in display order. */
export const programmeTabsOf = ({ features }: Pick<EventKindConfig, 'features'>) =>
  TABS.filter(({ feature }) => !feature || (features as string[]).includes(feature));
