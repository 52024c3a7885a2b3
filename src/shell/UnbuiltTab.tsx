import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { GUTTER, PAGE_END, SPACING, useRoles } from '../theme';
import { Button } from '../ui/Button';
import { Column } from '../ui/Column';
import { Icon } from '../ui/Icon';
import { LiquidBackground } from '../ui/motion/LiquidBackground';
import { Page } from '../ui/Page';
import { ScreenHeader } from '../ui/ScreenHeader';
import { Text } from '../ui/Text';

export type UnbuiltTabProps = {
  title: string;
  caption?: string;
  /** Stands above the line. */
  lead?: string;
  /** One or two lines: what this place is for. */
  line: string;
  /** Stands above the list. */
  heading?: string;
  holds: readonly { icon: string; text: string }[];
  action?: { label: string; onPress: () => void };
  children?: ReactNode;
};

/** A place of the app that says what it is for while there is nothing in it. */
export function UnbuiltTab({
  title,
  caption,
  lead,
  line,
  heading = 'What you will find here',
  holds,
  action,
  children,
}: UnbuiltTabProps) {
  const roles = useRoles();
  return (
    <Page background={<LiquidBackground intensity={0.9} />}>
      <ScrollView contentContainerStyle={styles.page}>
        <Column style={styles.column}>
          <ScreenHeader title={title} caption={caption} />
          {!!lead && (
            <Text variant="cardTitle" accessibilityRole="header" style={styles.lead}>
              {lead}
            </Text>
          )}
          <Text color="muted" style={styles.line}>
            {line}
          </Text>
          <View
            style={[
              styles.panel,
              { backgroundColor: roles.surface, borderColor: roles.edge, borderTopColor: roles.edgeTop },
            ]}
          >
            <Text variant="over" accessibilityRole="header">
              {heading}
            </Text>
            {holds.map(({ icon, text }) => (
              <View key={text} style={styles.row}>
                <View style={[styles.disc, { backgroundColor: roles.tint }]}>
                  <Icon name={icon} size={18} color="primaryInk" />
                </View>
                <Text variant="row" style={styles.text}>
                  {text}
                </Text>
              </View>
            ))}
          </View>
          {action && <Button label={action.label} onPress={action.onPress} style={styles.action} />}
          {children}
        </Column>
      </ScrollView>
    </Page>
  );
}

const styles = StyleSheet.create({
  page: { paddingBottom: PAGE_END },
  column: { paddingTop: SPACING.sm },
  lead: { marginHorizontal: GUTTER, marginTop: SPACING.md },
  line: { marginHorizontal: GUTTER, marginTop: SPACING.sm, marginBottom: SPACING.lg, maxWidth: 460 },
  panel: {
    marginHorizontal: GUTTER,
    padding: GUTTER,
    gap: GUTTER,
    borderRadius: 22,
    borderWidth: 1,
  },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  disc: { width: 40, height: 40, borderRadius: 20, alignItems: 'center', justifyContent: 'center' },
  text: { flex: 1, fontWeight: '600' },
  action: { marginHorizontal: GUTTER, marginTop: SPACING.lg },
});
