import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { useToday } from '../../core/hooks/useMinute';
import { shortDate } from '../../core/time/dates';
import { clockText, localDay } from '../../core/time/time';
import type { EventUpdate } from '../../data/events/night/eventUpdates';
import { ROW_GAP, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { FadeInView } from '../../ui/motion/FadeInView';
import { Text } from '../../ui/Text';
import { updateType } from './updateTypes';

interface UpdateCardProps {
  update: EventUpdate;
  /** For the team, which also reads what kind it is. */
  onRemove?: () => void;
  isRemoving?: boolean;
}

const ARRIVE_MS = 280;

/** The time of day, with its day once that is over. */
function saidAt(moment: string, today: string) {
  const day = localDay(moment);
  const time = clockText(moment);
  return day === today ? time : `${shortDate(day)}, ${time}`;
}

export const UpdateCard = memo(({ update, onRemove, isRemoving }: UpdateCardProps) => {
  const roles = useRoles();
  const today = useToday();
  const { icon, label, ...type } = updateType(update.update_type);
  const color = type.color ?? roles.primary;
  return (
    <FadeInView direction="right" duration={ARRIVE_MS} style={styles.card}>
      <View style={[styles.icon, { backgroundColor: roles.soft(color) }]}>
        <Icon name={icon} size={16} color={roles.softInk(color)} />
      </View>
      <View style={styles.text}>
        {onRemove && (
          <Text variant="over" color={roles.ink(color)}>
            {label}
          </Text>
        )}
        <Text>{update.message}</Text>
        <Text variant="caption">
          {`@${update.profiles?.username ?? 'organiser'} · ${saidAt(update.created_at, today)}`}
        </Text>
      </View>
      {onRemove && (
        <IconButton
          kind="plain"
          icon="trash-2"
          iconSize={18}
          color={roles.ink(roles.danger)}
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
