/*
 * Draws a live preview of an ad from the values of the mission form. It reads the form on each
 * render and keeps no copy, so it follows every edit. Which parts appear depends on which fields
 * hold more than spaces.
 */
import { StyleSheet, View } from 'react-native';
import { alpha, RADIUS, SPACING, useColors } from '../../../theme';
import { FieldGroup } from '../../../ui/form/FieldGroup';
import { Text } from '../../../ui/Text';
import { mentionsBusinessName } from '../mentionsBusinessName';
import type { MissionForm } from './missionForm';

const ORANGE = '#f97316';

/** Shows the mission as event pages will show it; updates while typing. */
export function AdPreview({ form, business_name }: { form: MissionForm; business_name: string }) {
  const colors = useColors();
  const { headline, subline, cta_text, cta_url } = form;
  // Spaces alone count as empty. A headline of three spaces with no subline shows no preview at
  // all, not even the label.
  if (!headline.trim() && !subline.trim()) return null;
  // The business name gets its own line only when the check finds it in neither text, which avoids
  // naming it twice. The button needs both a text and a link, and it is a plain view that cannot
  // be pressed. The !! turns each text into a boolean, since an empty string must not be rendered
  // outside a Text.
  return (
    <FieldGroup label="Ad preview">
      <View style={[styles.card, { backgroundColor: colors.surface, borderColor: alpha(ORANGE, 0.4) }]}>
        <Text
          variant="over"
          color={colors.softInk(ORANGE)}
          style={[styles.badge, { backgroundColor: colors.soft(ORANGE) }]}
        >
          Sponsored
        </Text>
        {!!headline.trim() && <Text variant="cardTitle">{headline}</Text>}
        {!!subline.trim() && <Text color="muted">{subline}</Text>}
        {!mentionsBusinessName({ business_name, headline, subline }) && (
          <Text variant="small">{business_name}</Text>
        )}
        {!!cta_text.trim() && !!cta_url.trim() && (
          <View style={[styles.button, { backgroundColor: colors.primary }]}>
            <Text variant="label" color="onPrimary">
              {cta_text}
            </Text>
          </View>
        )}
      </View>
      {!cta_url.trim() && <Text variant="caption">Without a link it has no button.</Text>}
    </FieldGroup>
  );
}

/**
 * Aligning to the start keeps the badge and the button as wide as their text instead of stretching
 * them across the card.
 */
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
