/*
 * Switches between numbered tips chosen by business type and the fixed groups of benefits. The
 * chosen view lives in the hub: the segmented control reports a change through showPlaybook and
 * the value comes back as playbookView, so this tab keeps no state of its own. The tips are looked
 * up again on each render, which returns one of the shared lists.
 */
import { StyleSheet, View } from 'react-native';
import { ROW_GAP, SIGNAL_COLORS, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { SegmentedControl } from '../../ui/SegmentedControl';
import { Text } from '../../ui/Text';
import type { HubTabProps } from '../hub/businessHub';
import { InfoCard } from '../hub/InfoCard';
import { BENEFIT_GROUPS } from './benefits';
import { getMarketingTips, stripLeadEmoji } from './marketingTips';

/**
 * The const assertion keeps the keys as the literals 'tips' and 'benefits' instead of plain
 * strings. The render tests only for 'tips', so a third key would show the benefits until it gets
 * a branch.
 */
const VIEW_OPTIONS = [
  { key: 'tips', label: 'How to use' },
  { key: 'benefits', label: 'Benefits' },
] as const;

/** Marketing tips for the type of business, and the app's benefits. */
export default function PlaybookTab({ hub }: HubTabProps) {
  const colors = useColors();
  const { playbookView: view, showPlaybook } = hub;
  const type = hub.business.business_type;
  // The whole tip with its emoji is the React key, so tips within a list must differ; the emoji is
  // cut off only for display, where the number stands in front. An empty or null type gives the
  // general list, and the card then says 'business'.
  const tips = getMarketingTips(type);
  return (
    <View style={styles.page}>
      <InfoCard
        icon="book-open"
        title="Business Playbook"
        text={
          view === 'tips'
            ? `${tips.length} ways to grow your ${type || 'business'}`
            : 'Why Dav Orozo works for your business'
        }
      />
      <SegmentedControl label="Playbook" items={VIEW_OPTIONS} value={view} onChange={showPlaybook} />
      {view === 'tips' ? (
        <View role="list" aria-label="Tips" style={styles.list}>
          {tips.map((tip, index) => (
            <View key={tip} role="listitem" style={styles.row}>
              <View style={[styles.number, { backgroundColor: colors.tint }]}>
                <Text variant="label" color="primaryInk">
                  {index + 1}
                </Text>
              </View>
              <Text variant="cardBody" style={styles.words}>
                {stripLeadEmoji(tip)}
              </Text>
            </View>
          ))}
        </View>
      ) : (
        BENEFIT_GROUPS.map(([group, benefits]) => (
          <View key={group} role="list" aria-label={group} style={styles.list}>
            <Text variant="over" accessibilityRole="header" style={styles.group}>
              {group}
            </Text>
            {benefits.map((benefit) => (
              <View key={benefit} role="listitem" style={styles.row}>
                <Icon name="check" size={18} color={colors.ink(SIGNAL_COLORS.success)} />
                <Text variant="cardBody" style={styles.words}>
                  {benefit}
                </Text>
              </View>
            ))}
          </View>
        ))
      )}
    </View>
  );
}

/**
 * The radius of number is half its side of 28, which makes it a circle, so change them together.
 */
const styles = StyleSheet.create({
  page: { gap: ROW_GAP },
  list: { gap: ROW_GAP },
  group: { marginTop: SPACING.sm },
  row: { flexDirection: 'row', gap: ROW_GAP },
  number: { width: 28, height: 28, borderRadius: 14, alignItems: 'center', justifyContent: 'center' },
  words: { flex: 1, minWidth: 0, paddingTop: 4 },
});
