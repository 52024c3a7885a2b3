import { sortActs } from '../../data/events/feeds/playOrder';
import { type LineupAct, LineupManager } from '../../data/events/programme';
import { useRead } from '../../data/kit/useRead';
import type { Event } from '../../data/records';
import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';
import { openScreen } from '../../shell/screens';
import { Button } from '../../ui/Button';
import { EditableList } from '../../ui/form/EditableList';
import type { RowContent } from '../../ui/form/EditableRow';
import { optionsOf } from '../../ui/form/formFields';
import { useRowEditor } from '../../ui/form/useRowEditor';
import { programmeDayField, programmeDayText } from './dayField';
import type { ProgrammeTabProps } from './programmeTabs';
import { findTimeProblem, timeRangeText } from './programmeTimes';

const DEFAULT_ROLES = ['Host', 'Guest', 'Performer'];

const actRowContent = (
  event: Event,
  { name, set_date, set_start, set_end, stage, role, social_handle }: LineupAct,
): RowContent => ({
  title: name,
  lines: [
    [
      { text: programmeDayText(event, set_date), tone: 'strong' },
      { text: timeRangeText(set_start, set_end), tone: 'strong' },
      set_start && stage,
      role && { text: role, tone: 'accent' },
      social_handle,
    ],
  ],
});

/** Performers, speakers and hosts with their times. */
export function LineupTab({ event, kind }: ProgrammeTabProps) {
  const acts = useRead(event.id, () => LineupManager.list(event.id));
  useEventBroadcasts(event.id, 'programme', acts.reload);
  const editor = useRowEditor({
    eventId: event.id,
    store: LineupManager,
    reload: acts.reload,
    check: ({ set_start, set_end }) => findTimeProblem(set_start, set_end),
    messages: {
      added: 'Added to lineup',
      failed: 'Error saving',
      removal: { title: 'Remove', message: 'Remove this person from the lineup?', action: 'Remove' },
    },
    fields: [
      { key: 'name', label: 'Name *', placeholder: 'Artist / Speaker / Host', required: 'Enter a name' },
      ...programmeDayField('set_date', event),
      { key: 'set_start', label: 'Set Start', placeholder: '20:00', isTime: true, isHalfWidth: true },
      { key: 'set_end', label: 'Set End', placeholder: '21:30', isTime: true, isHalfWidth: true },
      {
        kind: 'choice',
        key: 'role',
        label: 'ROLE',
        options: optionsOf(kind.lineup_roles ?? DEFAULT_ROLES),
        start: kind.lineup_roles?.[0],
      },
      { key: 'stage', label: 'Stage / Room', placeholder: 'Main Stage, Room A…' },
      { key: 'social_handle', label: 'Social Handle', placeholder: '@handle', isHandle: true },
      { key: 'bio', label: 'Bio', placeholder: 'Short bio…', multiline: true },
    ],
  });
  const rows = sortActs(event, acts.value ?? []);
  return (
    <EditableList
      title={`${kind.label} Lineup`}
      list={acts}
      rows={rows}
      editor={editor}
      contentOf={(act) => actRowContent(event, act)}
      add="Add"
      sheet={{ title: editor.isNew ? 'Add to Lineup' : 'Edit to Lineup' }}
      empty={['🎭', 'No lineup yet — add your first act']}
      actions={
        rows.length > 0 && (
          <Button
            kind="smallQuiet"
            icon="music"
            label="Now Playing"
            onPress={() => openScreen('setNowPlaying', { event })}
          />
        )
      }
    />
  );
}
