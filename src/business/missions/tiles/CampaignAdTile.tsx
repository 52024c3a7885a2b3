import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { linkFault } from '../../../core/text/linkFault';
import type { MissionTile } from '../../../data/business/campaignManager';
import { openReport } from '../../../shell/doors';
import { openContent } from '../../../shell/links/openContent';
import { alpha, RADIUS, SPACING, useRoles } from '../../../theme';
import { Button } from '../../../ui/Button';
import { Icon } from '../../../ui/Icon';
import { PressableScale } from '../../../ui/PressableScale';
import { Text } from '../../../ui/Text';
import { useNearView } from '../../../ui/useNearView';
import { saysWho } from '../saysWho';
import { noteSeen, noteTap } from './seen';

/** So much of a tile stands in view before it counts as seen. */
const SEEN = -60;

/** One offer. Its badge says that somebody pays for it, and leads to a complaint. */
export function CampaignAdTile({ campaign, color }: { campaign: MissionTile; color: string }) {
  const roles = useRoles();
  const { id, business_name, headline, subline, cta_text, cta_url } = campaign;
  const { ref, near } = useNearView(SEEN);
  useEffect(() => {
    if (near) noteSeen(id);
  }, [near, id]);

  return (
    <View
      ref={ref}
      collapsable={false}
      style={[styles.tile, { backgroundColor: roles.surface, borderColor: alpha(color, 0.35) }]}
    >
      <PressableScale
        accessibilityLabel="Promoted. Report this Mission"
        hitSlop={10}
        onPress={() => openReport('mission', id)}
        style={[styles.badge, { backgroundColor: roles.soft(color) }]}
      >
        <Text variant="over" color={roles.softInk(color)}>
          Promoted
        </Text>
        <Icon name="more-horizontal" size={12} color={roles.softInk(color)} />
      </PressableScale>
      {/* Whole: what an offer asks for stands at its end. */}
      {!!headline && <Text variant="row">{headline}</Text>}
      {!!subline && <Text variant="caption">{subline}</Text>}
      {!saysWho(campaign) && (
        <Text variant="small" numberOfLines={1}>
          {business_name}
        </Text>
      )}
      {!!cta_url && !linkFault(cta_url) && (
        <Button
          kind="soft"
          icon="arrow-right"
          iconAt="end"
          color={color}
          label={cta_text || 'Learn More'}
          onPress={() => {
            noteTap(id);
            void openContent(cta_url);
          }}
          style={styles.button}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  tile: {
    width: 240,
    borderWidth: 1,
    borderRadius: RADIUS.glass,
    padding: SPACING.md,
    gap: SPACING.sm,
  },
  badge: {
    alignSelf: 'flex-start',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    borderRadius: RADIUS.badge,
    paddingHorizontal: 8,
    paddingVertical: 5,
  },
  button: { marginTop: 'auto' },
});
