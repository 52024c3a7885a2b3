import { StyleSheet, View } from 'react-native';
import { alpha, RADIUS, SPACING, useRoles } from '../../../theme';
import { Group } from '../../../ui/form/Group';
import { Text } from '../../../ui/Text';
import { saysWho } from '../saysWho';
import type { MissionForm } from './missionForm';

const ORANGE = '#f97316';

/** The mission as it will stand on event pages, with every letter that is typed. */
export function AdPreview({ form, business_name }: { form: MissionForm; business_name: string }) {
  const roles = useRoles();
  const { headline, subline, cta_text, cta_url } = form;
  if (!headline.trim() && !subline.trim()) return null;
  return (
    <Group label="Ad preview">
      <View style={[styles.card, { backgroundColor: roles.surface, borderColor: alpha(ORANGE, 0.4) }]}>
        <Text
          variant="over"
          color={roles.softInk(ORANGE)}
          style={[styles.badge, { backgroundColor: roles.soft(ORANGE) }]}
        >
          Sponsored
        </Text>
        {!!headline.trim() && <Text variant="cardTitle">{headline}</Text>}
        {!!subline.trim() && <Text color="muted">{subline}</Text>}
        {!saysWho({ business_name, headline, subline }) && <Text variant="small">{business_name}</Text>}
        {!!cta_text.trim() && !!cta_url.trim() && (
          <View style={[styles.button, { backgroundColor: roles.primary }]}>
            <Text variant="label" color="onPrimary">
              {cta_text}
            </Text>
          </View>
        )}
      </View>
      {!cta_url.trim() && <Text variant="caption">Without a link it has no button.</Text>}
    </Group>
  );
}

const styles = StyleSheet.create({
  card: {
    alignItems: 'flex-start',
    borderWidth: 1,
    borderRadius: RADIUS.glass,
    padding: SPACING.md,
    gap: SPACING.sm,
  },
  badge: { borderRadius: RADIUS.badge, paddingHorizontal: 8, paddingVertical: 5, overflow: 'hidden' },
  button: { borderRadius: 18, paddingHorizontal: 14, paddingVertical: 10, marginTop: SPACING.xs },
});
