/*
 * Draws one mission as a card with its state, figures, targeted phases and the actions that its
 * state permits. The state is derived from the mission and the current minute, and then decides
 * the color, the description and which buttons appear. The row changes no data itself: it reports
 * a press through one of three callbacks, and the parent opens a form or stores the new status.
 */
import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { groupThousands } from '../../core/text/numbers';
import type { AdCampaign } from '../../data/business/businessManager';
import type { MissionStatus } from '../../data/business/campaignManager';
import type { Targeting } from '../../data/business/targeting';
import { alpha, RADIUS, ROW_GAP, SIGNAL_COLORS, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { IconButton } from '../../ui/IconButton';
import { Text } from '../../ui/Text';
import { InlineStats } from '../hub/InlineStats';
import { clickThroughRate, formatRand, returnOnInvestment } from './formatStats';
import { missionStateOf } from './missionState';

interface MissionRowProps {
  mission: AdCampaign;
  onEdit: () => void;
  /** Called for a mission whose end date has passed: it needs new dates to run again. */
  onRenew: () => void;
  /**
   * Receives the status wanted next, not the present one: 'paused' for a running mission,
   * otherwise 'active'.
   */
  onToggle: (status: MissionStatus) => void;
}

/** Returns "DURING EVENT" for "during_event". */
const phaseLabelOf = (phase: string) => phase.replace('_', ' ').toUpperCase();

export function MissionRow({ mission, onEdit, onRenew, onToggle }: MissionRowProps) {
  const colors = useColors();
  const { name, campaign_type, impressions, clicks, revenue_attributed, budget_spent } = mission;
  // Derived from the mission and the time, so it may differ from mission.status. The conditions
  // below must test this value, or the buttons could contradict the label shown.
  const { status, color, description } = missionStateOf(mission, useMinute());
  // Targeting may be null or lack phases. Both cases end as an empty list, so the map below needs
  // no check of its own.
  const phases = (mission.targeting as Targeting | null)?.event_phases ?? [];
  // Any other state that still gets the button offers RESUME.
  const isRunning = status === 'active';
  // A removed mission has neither button, and a hidden one can be edited but not toggled. RESUME
  // has two paths: an ended mission with an end date goes to onRenew, because setting it active
  // would leave the passed date in place, while a paused one goes straight to onToggle('active').
  return (
    <View
      role="listitem"
      style={[styles.card, { backgroundColor: colors.surface, borderColor: alpha(color, 0.35) }]}
    >
      <View style={styles.head}>
        <View style={styles.words}>
          <Text variant="row" numberOfLines={1}>
            {name}
          </Text>
          <View style={styles.status}>
            <View style={[styles.dot, { backgroundColor: color }]} />
            <Text variant="label" color={colors.ink(color)}>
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
            color={colors.muted}
            label={`Edit ${name}`}
            onPress={onEdit}
          />
        )}
      </View>
      <Text variant="caption" color="text">
        {description}
      </Text>
      <InlineStats
        stats={[
          ['Reach', groupThousands(impressions)],
          ['Clicks', groupThousands(clicks)],
          ['CTR', clickThroughRate(mission)],
          ['ROI', returnOnInvestment(revenue_attributed, budget_spent)],
          ['Spent', formatRand(budget_spent)],
        ]}
      />
      <View style={styles.foot}>
        <View style={styles.tags}>
          {phases.map((phase) => (
            <Text key={phase} variant="over" style={[styles.tag, { backgroundColor: colors.fill }]}>
              {phaseLabelOf(phase)}
            </Text>
          ))}
        </View>
        {status !== 'removed' && status !== 'hidden' && (
          <Button
            kind="soft"
            icon={isRunning ? 'pause' : 'play'}
            color={isRunning ? SIGNAL_COLORS.warning : SIGNAL_COLORS.success}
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

/**
 * The words column needs minWidth 0 so that a long name is cut to one line and does not push the
 * edit button out. The tags keep flex 1 even when empty, which holds the toggle button at the
 * right edge.
 */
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
