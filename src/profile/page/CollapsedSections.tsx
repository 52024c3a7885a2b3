/*
 * Builds the folding part of the own profile: a titled section for each listed slot host that
 * currently has something in it, then one more host without a title. The exported check asks
 * slotsOf the same question for the same hosts, so a caller can learn beforehand whether anything
 * would show here. Both depend on the time; the component takes it from a minute clock, the check
 * from its caller.
 */
import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { SlotRows } from '../../shell/SlotRows';
import { type ProfileSlotProps, slotsOf } from '../../shell/slots';
import { ROW_GAP } from '../../theme';
import { CollapsibleSection } from '../../ui/CollapsibleSection';
import { xpProgressOf } from '../sections/xpProgressOf';
import { useOwnProfileRow } from './useOwnProfileRow';

const COLLAPSED_SECTIONS = [
  { host: 'profileProgress', title: 'Progress', icon: 'trending-up', isOpen: true },
  { host: 'profileRecap', title: 'Your Recap', icon: 'film', isOpen: false },
  { host: 'profileStanding', title: 'Powers & Standing', icon: 'shield', isOpen: false },
] as const;

/**
 * The untitled 'profileMore' counts too, so this can be true while no titled section is shown.
 */
export const hasCollapsedSections = (slotProps: ProfileSlotProps, now: Date) =>
  [...COLLAPSED_SECTIONS.map(({ host }) => host), 'profileMore' as const].some(
    (host) => slotsOf(host, slotProps, now).length > 0,
  );

export function CollapsedSections({ slotProps }: { slotProps: ProfileSlotProps }) {
  const now = useMinute();
  const row = useOwnProfileRow();
  const streak = row?.current_streak ?? 0;
  // Missing parts are false and are filtered out before joining: level 3 with a streak of 4 reads
  // "LVL 3 · 4 days", no xp with a streak of 1 reads "1 day".
  const progress = [
    !!row?.xp && `LVL ${xpProgressOf(row.xp).level}`,
    streak > 0 && `${streak} ${streak === 1 ? 'day' : 'days'}`,
  ];
  return (
    <View>
      {COLLAPSED_SECTIONS.filter(({ host }) => slotsOf(host, slotProps, now).length > 0).map(
        ({ host, title, icon, isOpen }) => (
          <CollapsibleSection
            key={host}
            title={title}
            icon={icon}
            value={host === 'profileProgress' ? progress.filter(Boolean).join(' · ') : undefined}
            defaultOpen={isOpen}
          >
            <View style={styles.rows}>
              <SlotRows host={host} sectionProps={slotProps} gap={ROW_GAP} />
            </View>
          </CollapsibleSection>
        ),
      )}
      <SlotRows host="profileMore" sectionProps={slotProps} />
    </View>
  );
}

const styles = StyleSheet.create({ rows: { gap: ROW_GAP } });
