import { StyleSheet, View } from 'react-native';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../theme';
import { Button } from '../ui/Button';
import { FieldGroup } from '../ui/form/FieldGroup';
import { Icon } from '../ui/Icon';
import { IconButton } from '../ui/IconButton';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { countDays, slotDayOf } from './eventTimes';
import { EMPTY_SLOT, type PostForm, type ScheduleItem } from './postForm';
import { SlotForm } from './SlotForm';
import { addOpenSlot, type ScheduleValues } from './scheduleSlots';

interface ScheduleBuilderProps {
  form: ScheduleValues & Pick<PostForm, 'pickedDate' | 'endDate' | 'isRecurring'>;
  set: (changes: Partial<ScheduleValues>) => void;
  valid?: boolean;
}

/** Editor for the event's programme. */
export function ScheduleBuilder({ form, set, valid }: ScheduleBuilderProps) {
  const colors = useColors();
  const { scheduleItems, slotFormOpen, newSlot } = form;
  const days = countDays(form.pickedDate, form.endDate);

  return (
    <FieldGroup
      label="Event Schedule"
      valid={valid}
      end={
        <Button
          kind="smallOutline"
          icon="plus"
          label="Add Slot"
          onPress={() => set({ slotFormOpen: !slotFormOpen })}
        />
      }
    >
      {form.isRecurring && (
        <Text variant="caption">
          This schedule applies to every date. To add something to one date only, open Manage on its page
          later.
        </Text>
      )}
      {scheduleItems.map((item) => (
        <SlotRow
          key={item.id}
          item={item}
          days={days}
          onRemove={() => set({ scheduleItems: scheduleItems.filter(({ id }) => id !== item.id) })}
        />
      ))}
      {slotFormOpen ? (
        <SlotForm
          slot={newSlot}
          days={days}
          onChange={(changes) => set({ newSlot: { ...newSlot, ...changes } })}
          onAdd={() => set(addOpenSlot(form))}
          onCancel={() => set({ newSlot: EMPTY_SLOT, slotFormOpen: false })}
        />
      ) : (
        !scheduleItems.length && (
          <PressableScale
            accessibilityLabel="Add a timeline"
            scaleTo={0.98}
            onPress={() => set({ slotFormOpen: true })}
            style={[styles.empty, { borderColor: colors.line }]}
          >
            <Icon name="clock" size={20} color="muted" />
            <Text variant="caption" center>
              Add a timeline — DJ sets, performances,{'\n'}speakers, activities, etc.
            </Text>
          </PressableScale>
        )
      )}
    </FieldGroup>
  );
}

interface SlotRowProps {
  item: ScheduleItem;
  /** Number of days the event lasts. */
  days: number;
  onRemove: () => void;
}

function SlotRow({ item, days, onRemove }: SlotRowProps) {
  const colors = useColors();
  return (
    <View style={[styles.slot, { backgroundColor: colors.fill }]}>
      <View style={[styles.time, { backgroundColor: colors.tint }]}>
        <Text variant="label" color="primaryInk" numberOfLines={1}>
          {item.time}
        </Text>
      </View>
      <View style={styles.text}>
        {days > 1 && <Text variant="over">Day {slotDayOf(item, days)}</Text>}
        <Text variant="row">{item.title}</Text>
        {!!item.performer && item.performer !== item.title && <Text variant="caption">{item.performer}</Text>}
        {!!item.notes && (
          <Text variant="caption" style={styles.notes}>
            {item.notes}
          </Text>
        )}
      </View>
      <IconButton kind="plain" icon="x" iconSize={16} label={`Remove ${item.title}`} onPress={onRemove} />
    </View>
  );
}

const styles = StyleSheet.create({
  empty: {
    minHeight: 84,
    borderRadius: RADIUS.input,
    borderWidth: 1.5,
    borderStyle: 'dashed',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    padding: SPACING.md,
  },
  slot: {
    minHeight: 56,
    borderRadius: RADIUS.input,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    paddingLeft: SPACING.md,
    paddingRight: SPACING.xs,
    paddingVertical: SPACING.sm,
  },
  time: { minHeight: 28, borderRadius: RADIUS.badge, paddingHorizontal: 8, justifyContent: 'center' },
  text: { flex: 1, minWidth: 0 },
  notes: { fontStyle: 'italic' },
});
