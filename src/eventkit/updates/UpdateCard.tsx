import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { useToday } from '../../core/hooks/useMinute';
import { shortDate } from '../../core/time/dates';
import { formatTimeOfDay, localDay } from '../../core/time/time';
import type { EventUpdate } from '../../data/events/night/eventUpdates';
import { ROW_GAP, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { FadeInView } from '../../ui/motion/FadeInView';
import { Text } from '../../ui/Text';
import { updateTypeInfoOf } from './updateTypes';

interface UpdateCardProps {
  update: EventUpdate;
  /** Deletes the update. Set only for the team, which also sees the update's type. */
  onRemove?: () => void;
  isRemoving?: boolean;
}

const ENTER_ANIMATION_MS = 280;

/** Returns the time, with the date if it isn't today. */
function postedAtText(postedAt: string, today: string) {
  const day = localDay(postedAt);
  const time = formatTimeOfDay(postedAt);
  return day === today ? time : `${shortDate(day)}, ${time}`;
}

export const UpdateCard = memo(({ update, onRemove, isRemoving }: UpdateCardProps) => {
  const colors = useColors();
  const today = useToday();
  const { icon, label, ...type } = updateTypeInfoOf(update.update_type);
  const color = type.color ?? colors.primary;
  return (
    <FadeInView direction="right" duration={ENTER_ANIMATION_MS} style={styles.card}>
      <View style={[styles.icon, { backgroundColor: colors.soft(color) }]}>
        <Icon name={icon} size={16} color={colors.softInk(color)} />
      </View>
      <View style={styles.text}>
        {onRemove && (
          <Text variant="over" color={colors.ink(color)}>
            {label}
          </Text>
        )}
        <Text>{update.message}</Text>
        <Text variant="caption">
          {`@${update.profiles?.username ?? 'organiser'} · ${postedAtText(update.created_at, today)}`}
        </Text>
      </View>
      {onRemove && (
        <IconButton
          kind="plain"
          icon="trash-2"
          iconSize={18}
          color={colors.ink(colors.danger)}
          label={`Delete “${update.message}”`}
          busy={isRemoving}
          onPress={onRemove}
        />
      )}
    </FadeInView>
  );
});

const styles = StyleSheet.create({
  card: { flexDirection: 'row', gap: ROW_GAP },
  icon: { width: 36, height: 36, borderRadius: 18, alignItems: 'center', justifyContent: 'center' },
  text: { flex: 1, minWidth: 0, gap: 2 },
});
