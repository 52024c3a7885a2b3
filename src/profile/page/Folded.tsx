/*
 * Renders the own profile's titled, foldable slot hosts and a last untitled one, leaving out a
 * titled section whose host is empty at the moment. OwnPage asks hasFolded first to decide on a
 * side column, and then places Folded either there or below the tabs. The list of sections serves
 * both, so the answer and the drawing stay in step.
 */
import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { SlotRows } from '../../shell/SlotRows';
import { type OwnSection, slotsOf } from '../../shell/slots';
import { ROW_GAP } from '../../theme';
import { CollapsibleSection } from '../../ui/CollapsibleSection';
import { xpProgress } from '../standing/xp';
import { useOwnRow } from './useOwnRow';

/**
 * The order here is the order on the page, and isOpen is only the state a section starts in.
 */
const SECTIONS = [
  { host: 'profileProgress', title: 'Progress', icon: 'trending-up', isOpen: true },
  { host: 'profileRecap', title: 'Your Recap', icon: 'film', isOpen: false },
  { host: 'profileStanding', title: 'Powers & Standing', icon: 'shield', isOpen: false },
] as const;

export const hasFolded = (given: OwnSection, now: Date) =>
  [...SECTIONS.map(({ host }) => host), 'profileMore' as const].some(
    (host) => slotsOf(host, given, now).length > 0,
  );

/** What one looks up now and then. */
export function Folded({ given }: { given: OwnSection }) {
  const now = useMinute();
  const row = useOwnRow();
  // A row that is not there yet counts as no streak, so nothing is shown for it.
  const streak = row?.current_streak ?? 0;
  // Only the 'profileProgress' section displays this. Zero xp gives false rather than a level, and
  // with no streak either the joined text is empty.
  const progress = [
    !!row?.xp && `LVL ${xpProgress(row.xp).level}`,
    streak > 0 && `${streak} ${streak === 1 ? 'day' : 'days'}`,
  ];
  return (
    <View>
      {SECTIONS.filter(({ host }) => slotsOf(host, given, now).length > 0).map(
        ({ host, title, icon, isOpen }) => (
          <CollapsibleSection
            key={host}
            title={title}
            icon={icon}
            value={host === 'profileProgress' ? progress.filter(Boolean).join(' · ') : undefined}
            defaultOpen={isOpen}
          >
            <View style={styles.rows}>
              <SlotRows host={host} given={given} gap={ROW_GAP} />
            </View>
          </CollapsibleSection>
        ),
      )}
      <SlotRows host="profileMore" given={given} />
    </View>
  );
}

const styles = StyleSheet.create({ rows: { gap: ROW_GAP } });
