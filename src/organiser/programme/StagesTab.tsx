/*
 * Lists the stages of one event and lets the organiser add, edit and delete them. useRead loads
 * the rows, and their reload runs both after a broadcast and through the row editor, so the list
 * follows changes made here and elsewhere. The editor handles capacity as text; the two store
 * callbacks turn it into a whole number or null before it reaches StageManager.
 */
import { leadingNumber } from '../../core/money/amount';
import { type Stage, StageManager } from '../../data/events/programme';
import { useRead } from '../../data/kit/useRead';
import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';
import { useColors } from '../../theme';
import { EditableList } from '../../ui/form/EditableList';
import type { RowContent } from '../../ui/form/EditableRow';
import { useRowEditor } from '../../ui/form/useRowEditor';
import type { ProgrammeTabProps } from './programmeTabs';

/** Colors for new stages, in turn. A stage keeps its color. */
const STAGE_COLORS = ['#00f2ff', '#8b5cf6', '#f59e0b', '#10b981', '#ef4444', '#ec4899'];

/**
 * Null has to pass through untouched, because Math.trunc(null) would give 0. Decimals are cut, not
 * rounded: 500.9 becomes 500.
 */
function parseCapacity(text: string) {
  const capacity = leadingNumber(text);
  return capacity === null ? null : Math.trunc(capacity);
}

export function StagesTab({ event }: ProgrammeTabProps) {
  const { primary } = useColors();
  const stages = useRead(event.id, () => StageManager.list(event.id));
  useEventBroadcasts(event.id, 'stalls', stages.reload);
  // Counts as 0 until the first read has delivered a list.
  const count = stages.value?.length ?? 0;
  const editor = useRowEditor({
    eventId: event.id,
    store: {
      // The color follows from the number of stages, not from the colors in use: with 7 stages, 7
      // % 6 = 1 picks the second color.
      create: (eventId, { capacity, ...stage }) =>
        StageManager.create(eventId, {
          ...stage,
          capacity: parseCapacity(capacity),
          color: STAGE_COLORS[count % STAGE_COLORS.length],
        }),
      // An undefined capacity means the edit doesn't touch it, so the key is left out. An emptied
      // field is a text, not undefined, and does go through parseCapacity.
      update: (id, { capacity, ...stage }) =>
        StageManager.update(
          id,
          capacity === undefined ? stage : { ...stage, capacity: parseCapacity(capacity) },
        ),
      delete: StageManager.delete,
    },
    reload: stages.reload,
    messages: {
      added: 'Stage added',
      removal: { title: 'Delete Stage', message: 'Delete this stage?', action: 'Delete' },
    },
    fields: [
      {
        key: 'name',
        label: 'Stage Name *',
        placeholder: 'Main Stage, Tent B…',
        required: 'Enter a stage name',
      },
      { key: 'capacity', label: 'Capacity', placeholder: '500', keyboard: 'number-pad' },
      { key: 'description', label: 'Description', placeholder: 'Brief description…', multiline: true },
    ],
  });
  // The capacity line is dropped for 0 as well as for null.
  const stageRowContent = ({ name, color, capacity, description }: Stage): RowContent => ({
    title: name,
    dot: color ?? primary,
    lines: [[!!capacity && `Cap: ${capacity}`], [description]],
  });
  return (
    <EditableList
      title="Stages"
      list={stages}
      editor={editor}
      contentOf={stageRowContent}
      add="Add Stage"
      empty={['🎪', 'No stages yet — add your first stage']}
      sheet={{ title: editor.isNew ? 'Add Stage' : 'Edit Stage' }}
    />
  );
}
