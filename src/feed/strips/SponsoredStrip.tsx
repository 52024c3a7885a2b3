import { StyleSheet, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { adSlotActive } from '../../data/business/adSlots';
import { useIdentity } from '../../shell/identity/useIdentity';
import { alpha, blendOver, GUTTER, on, RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { FadeInView } from '../../ui/motion/FadeInView';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import type { StripProps } from '../feedStrips';
import { type ContextualAd, useSponsoredAd } from './sponsoredAds';

/** Shows an ad between the events, except in Incognito mode. */
export default function SponsoredStrip({ section, index = 0 }: StripProps & { index?: number }) {
  const { identityMode, loading } = useIdentity();
  const isOpen = useNow((now) => adSlotActive('feed', now));
  const isAllowed = isOpen && !loading && identityMode !== 'celebrity';
  const { ad, close } = useSponsoredAd(String(index), 'attending', isAllowed);
  if (!ad) return null;
  const open = () => {
    if (ad.type === 'event' && ad.event_id) section.onOpenEventById(ad.event_id);
    else if (ad.type === 'service' || ad.type === 'gig') section.onNavigateToServices();
  };
  return (
    <FadeInView direction="">
      <AdCard ad={ad} onOpen={open} onClose={close} />
    </FadeInView>
  );
}

interface AdCardProps {
  ad: ContextualAd;
  onOpen: () => void;
  onClose: () => void;
}

function AdCard({ ad, onOpen, onClose }: AdCardProps) {
  const colors = useColors();
  const color = /^#[\da-f]{6}$/i.test(ad.color ?? '') ? (ad.color as string) : colors.primary;
  const softStyle = { backgroundColor: colors.soft(color) };
  const frame = {
    backgroundColor: blendOver(alpha(color, 0.06), colors.surface),
    borderColor: alpha(color, 0.3),
  };
  return (
    <View role="group" aria-label="Sponsored" style={[styles.card, frame]}>
      <View style={[styles.badge, softStyle]}>
        <Text variant="over" color={colors.softInk(color)}>
          {ad.badge || 'PROMOTED'}
        </Text>
      </View>
      <View style={styles.line}>
        <View style={[styles.icon, softStyle]}>
          <Icon name={ad.icon || 'zap'} color={colors.softInk(color)} />
        </View>
        <View style={styles.words}>
          <Text variant="row" numberOfLines={2}>
            {ad.headline}
          </Text>
          {!!ad.subline && (
            <Text variant="caption" numberOfLines={2}>
              {ad.subline}
            </Text>
          )}
        </View>
        <IconButton icon="x" label="Close sponsored card" kind="plain" iconSize={16} onPress={onClose} />
      </View>
      <PressableScale
        accessibilityLabel={`${ad.cta || 'View'}: ${ad.headline}`}
        onPress={onOpen}
        style={[styles.button, { backgroundColor: color }]}
      >
        <Text variant="row" color={on(color)} style={styles.heavy}>
          {ad.cta || 'View'}
        </Text>
        <Icon name="arrow-right" size={18} color={on(color)} />
      </PressableScale>
      <Text variant="small" style={styles.foot}>
        Sponsored · Dav Orozo RiVazazivu
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { gap: ROW_GAP, padding: GUTTER, borderWidth: 1, borderRadius: RADIUS.glass },
  badge: {
    alignSelf: 'flex-start',
    minHeight: 22,
    justifyContent: 'center',
    paddingHorizontal: SPACING.sm,
    borderRadius: RADIUS.badge,
  },
  line: { flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  icon: {
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: RADIUS.input,
  },
  words: { flex: 1, minWidth: 0, gap: 2 },
  button: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACING.sm,
    borderRadius: RADIUS.input,
  },
  heavy: { fontWeight: '800' },
  foot: { alignSelf: 'flex-end' },
});
