import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { grouped } from '../../core/text/grouped';
import type { AdCampaign } from '../../data/business/businessManager';
import type { MissionStatus } from '../../data/business/campaignManager';
import type { Targeting } from '../../data/business/targeting';
import { alpha, RADIUS, ROW_GAP, SIGNAL, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { IconButton } from '../../ui/IconButton';
import { Text } from '../../ui/Text';
import { SmallFigures } from '../hub/SmallFigures';
import { ctr, rand, roi } from './figures';
import { missionState } from './missionState';

interface MissionRowProps {
  mission: AdCampaign;
  onEdit: () => void;
  /** Its days are over: it runs again once it has new ones. */
  onRenew: () => void;
  onToggle: (status: MissionStatus) => void;
}

/** "during_event" reads DURING EVENT. */
const tagOf = (phase: string) => phase.replace('_', ' ').toUpperCase();

/** One mission: who sees it now, what came of it, and its switch. */
export function MissionRow({ mission, onEdit, onRenew, onToggle }: MissionRowProps) {
  const roles = useRoles();
  const { name, campaign_type, impressions, clicks, revenue_attributed, budget_spent } = mission;
  const { status, color, line } = missionState(mission, useMinute());
  const phases = (mission.targeting as Targeting | null)?.event_phases ?? [];
  const isRunning = status === 'active';
  return (
    <View
      role="listitem"
      style={[styles.card, { backgroundColor: roles.surface, borderColor: alpha(color, 0.35) }]}
    >
      <View style={styles.head}>
        <View style={styles.words}>
          <Text variant="row" numberOfLines={1}>
            {name}
          </Text>
          <View style={styles.status}>
            <View style={[styles.dot, { backgroundColor: color }]} />
            <Text variant="label" color={roles.ink(color)}>
              {status.toUpperCase()}
            </Text>
            <Text
              variant="caption"
              numberOfLines={1}
              style={styles.type}
            >{`· ${campaign_type.replace('_', ' ')}`}</Text>
          </View>
        </View>
        {status !== 'removed' && (
          <IconButton
            icon="edit-2"
            kind="plain"
            iconSize={18}
            color={roles.muted}
            label={`Edit ${name}`}
            onPress={onEdit}
          />
        )}
      </View>
      <Text variant="caption" color="text">
        {line}
      </Text>
      <SmallFigures
        figures={[
          ['Reach', grouped(impressions)],
          ['Clicks', grouped(clicks)],
          ['CTR', ctr(mission)],
          ['ROI', roi(revenue_attributed, budget_spent)],
          ['Spent', rand(budget_spent)],
        ]}
      />
      <View style={styles.foot}>
        <View style={styles.tags}>
          {phases.map((phase) => (
            <Text key={phase} variant="over" style={[styles.tag, { backgroundColor: roles.fill }]}>
              {tagOf(phase)}
            </Text>
          ))}
        </View>
        {status !== 'removed' && (
          <Button
            kind="soft"
            icon={isRunning ? 'pause' : 'play'}
            color={isRunning ? SIGNAL.warning : SIGNAL.success}
            label={isRunning ? 'PAUSE' : 'RESUME'}
            accessibilityLabel={`${isRunning ? 'Pause' : 'Resume'} ${name}`}
            onPress={() =>
              status === 'ended' && mission.end_date ? onRenew() : onToggle(isRunning ? 'paused' : 'active')
            }
          />
        )}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { borderWidth: 1, borderRadius: RADIUS.glass, padding: SPACING.md, gap: ROW_GAP },
  head: { flexDirection: 'row', alignItems: 'center', marginTop: -SPACING.xs, marginRight: -SPACING.sm },
  words: { flex: 1, minWidth: 0, gap: 2 },
  status: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  dot: { width: 8, height: 8, borderRadius: 4 },
  type: { flexShrink: 1 },
  foot: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  tags: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  tag: { borderRadius: RADIUS.badge, paddingHorizontal: 8, paddingVertical: 4, overflow: 'hidden' },
});
