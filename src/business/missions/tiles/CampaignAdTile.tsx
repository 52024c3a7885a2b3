/*
 * Renders a single offer as a tile and reports how it is used. Becoming visible records an
 * impression, and pressing the button records a click before the link opens. The business name
 * gets its own line only if the offer's texts don't mention it, and the button appears only for a
 * link that `linkProblem` has no objection to.
 */
import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { linkProblem } from '../../../core/text/linkProblem';
import type { EventMission } from '../../../data/business/campaignManager';
import { openTypedLink } from '../../../shell/links/openTypedLink';
import { openReport } from '../../../shell/screens';
import { alpha, RADIUS, SPACING, useColors } from '../../../theme';
import { Button } from '../../../ui/Button';
import { Icon } from '../../../ui/Icon';
import { PressableScale } from '../../../ui/PressableScale';
import { Text } from '../../../ui/Text';
import { useIsNearViewport } from '../../../ui/useIsNearViewport';
import { mentionsBusinessName } from '../mentionsBusinessName';
import { recordClick, recordImpression } from './adTracking';

/** A tile counts as an impression once it is 60 pixels inside the viewport. */
const IMPRESSION_MARGIN = -60;

/** One offer. Its badge marks it as an ad and opens the report form. */
export function CampaignAdTile({ campaign, color }: { campaign: EventMission; color: string }) {
  const colors = useColors();
  const { id, business_name, headline, subline, cta_text, cta_url } = campaign;
  // The ref has to point to a real native view to be measured. That is why the tile sets
  // `collapsable={false}`: React Native may otherwise flatten the view away.
  const { ref, isNear: isVisible } = useIsNearViewport(IMPRESSION_MARGIN);
  // Runs again whenever the tile returns to the viewport. That needs no guard here, because
  // `recordImpression` ignores a mission already reported that day.
  useEffect(() => {
    if (isVisible) recordImpression(id);
  }, [isVisible, id]);

  return (
    <View
      ref={ref}
      collapsable={false}
      style={[styles.tile, { backgroundColor: colors.surface, borderColor: alpha(color, 0.35) }]}
    >
      <PressableScale
        accessibilityLabel="Promoted. Report this Mission"
        hitSlop={10}
        onPress={() => openReport('mission', id)}
        style={[styles.badge, { backgroundColor: colors.soft(color) }]}
      >
        <Text variant="over" color={colors.softInk(color)}>
          Promoted
        </Text>
        <Icon name="more-horizontal" size={12} color={colors.softInk(color)} />
      </PressableScale>
      {/* Don't truncate: the conditions of an offer are often at its end. */}
      {!!headline && <Text variant="row">{headline}</Text>}
      {!!subline && <Text variant="caption">{subline}</Text>}
      {!mentionsBusinessName(campaign) && (
        <Text variant="small" numberOfLines={1}>
          {business_name}
        </Text>
      )}
      {!!cta_url && !linkProblem(cta_url) && (
        <Button
          kind="soft"
          icon="arrow-right"
          iconAt="end"
          color={color}
          label={cta_text || 'Learn More'}
          onPress={() => {
            // Comes before opening the link, which may leave the app. It also records the
            // impression, so a click on a tile that is not yet far enough inside the viewport
            // still has one.
            recordClick(id);
            void openTypedLink(cta_url);
          }}
          style={styles.button}
        />
      )}
    </View>
  );
}

/**
 * The automatic top margin pushes the button to the bottom edge when the tile is taller than its
 * content.
 */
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
