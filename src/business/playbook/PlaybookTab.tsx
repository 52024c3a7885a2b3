import { StyleSheet, View } from 'react-native';
import { ROW_GAP, SIGNAL, SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { SegmentedControl } from '../../ui/SegmentedControl';
import { Text } from '../../ui/Text';
import type { TabProps } from '../hub/hub';
import { InfoCard } from '../hub/InfoCard';
import { BENEFITS } from './benefits';
import { getMarketingTips, stripLeadEmoji } from './tips';

const VIEWS = [
  { key: 'tips', label: 'How to use' },
  { key: 'benefits', label: 'Benefits' },
] as const;

/** How to grow a business of this kind, and what the app does for it. */
export default function PlaybookTab({ hub }: TabProps) {
  const roles = useRoles();
  const { playbookView: view, showPlaybook } = hub;
  const type = hub.business.business_type;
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
      <SegmentedControl label="Playbook" items={VIEWS} value={view} onChange={showPlaybook} />
      {view === 'tips' ? (
        <View role="list" aria-label="Tips" style={styles.list}>
          {tips.map((tip, at) => (
            <View key={tip} role="listitem" style={styles.row}>
              <View style={[styles.number, { backgroundColor: roles.tint }]}>
                <Text variant="label" color="primaryInk">
                  {at + 1}
                </Text>
              </View>
              <Text variant="cardBody" style={styles.words}>
                {stripLeadEmoji(tip)}
              </Text>
            </View>
          ))}
        </View>
      ) : (
        BENEFITS.map(([group, lines]) => (
          <View key={group} role="list" aria-label={group} style={styles.list}>
            <Text variant="over" accessibilityRole="header" style={styles.group}>
              {group}
            </Text>
            {lines.map((line) => (
              <View key={line} role="listitem" style={styles.row}>
                <Icon name="check" size={18} color={roles.ink(SIGNAL.success)} />
                <Text variant="cardBody" style={styles.words}>
                  {line}
                </Text>
              </View>
            ))}
          </View>
        ))
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { gap: ROW_GAP },
  list: { gap: ROW_GAP },
  group: { marginTop: SPACING.sm },
  row: { flexDirection: 'row', gap: ROW_GAP },
  number: { width: 28, height: 28, borderRadius: 14, alignItems: 'center', justifyContent: 'center' },
  words: { flex: 1, minWidth: 0, paddingTop: 4 },
});
