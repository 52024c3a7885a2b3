import { StyleSheet, View } from 'react-native';
import type { ServiceNode } from '../../data/economy/market';
import { starRating } from '../../data/economy/trustLedger';
import { toIntegrityScore } from '../../data/progress/integrity';
import { personDistanceText } from '../../data/ranking/discoveryManager';
import { useCurrency } from '../../device/useCurrency';
import { openProfile } from '../../shell/screens';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { Pill } from '../../ui/Pill';
import { PressableScale } from '../../ui/PressableScale';
import { StarRating } from '../../ui/Stars';
import { StatusDot } from '../../ui/StatusDot';
import { Text } from '../../ui/Text';

interface Props {
  provider: ServiceNode;
  /** The offer is the user's own, so it has no "Book" button. */
  isOwn: boolean;
  onBook: (provider: ServiceNode) => void;
}

export function ServiceCard({ provider, isOwn, onBook }: Props) {
  const colors = useColors();
  const money = useCurrency().format;
  const price = (rand: number | null) => (rand === null ? '?' : money(rand));
  const { username, display_name, avatar_url, service_type, distance_km, clients } = provider;
  const name = display_name || username || 'Provider';
  const score = toIntegrityScore(provider.social_integrity_score);
  return (
    <View
      role="article"
      aria-label={name}
      style={[styles.card, { backgroundColor: colors.surface, borderColor: colors.edge }]}
    >
      <PressableScale
        accessibilityLabel={`Open ${name}`}
        onPress={() => openProfile(provider.user_id, { username, display_name, avatar_url })}
        scaleTo={0.98}
        style={styles.line}
      >
        <Avatar name={name} url={avatar_url} size={48} />
        <View style={styles.text}>
          <Text variant="row" numberOfLines={1} style={styles.name}>
            {name}
          </Text>
          <Text variant="caption" numberOfLines={1}>
            @{username}
          </Text>
        </View>
        <StatusDot status={provider.available ? 'live' : 'muted'} />
        <Text variant="label" color={provider.available ? colors.ink(colors.success) : 'muted'}>
          {provider.available ? 'Online' : 'Offline'}
        </Text>
      </PressableScale>
      <View style={[styles.line, styles.wrap]}>
        {!!service_type && <Pill small selected soft icon="truck" label={service_type} />}
        <Pill small icon="map-pin" label={distance_km === null ? '? km' : personDistanceText(distance_km)} />
        <View style={styles.trust}>
          <StarRating count={starRating(score)} />
          <Text variant="label">
            <Text variant="label" color="muted">
              SIS{' '}
            </Text>
            {score}
            {` · ${clients ? `${clients} ${clients === 1 ? 'client' : 'clients'}` : 'no clients yet'}`}
          </Text>
        </View>
      </View>
      <View style={[styles.line, styles.foot, { borderTopColor: colors.line }]}>
        <Text variant="number" numberOfLines={1} style={styles.text}>
          {price(provider.price_min)}
          <Text variant="number" color="muted">
            {' – '}
          </Text>
          {price(provider.price_max)}
        </Text>
        {isOwn ? (
          <View style={styles.own}>
            <Icon name="user" size={16} color="muted" />
            <Text variant="caption">Your offer</Text>
          </View>
        ) : (
          <Button
            kind="smallSoft"
            label="Book"
            accessibilityLabel={`Book ${name}`}
            onPress={() => onBook(provider)}
            style={styles.book}
          />
        )}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { flex: 1, borderWidth: 1, borderRadius: RADIUS.glass, padding: SPACING.md, gap: ROW_GAP },
  line: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  wrap: { flexWrap: 'wrap' },
  text: { flex: 1, minWidth: 0 },
  name: { fontWeight: '800' },
  trust: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  foot: { borderTopWidth: 1, paddingTop: ROW_GAP, marginTop: 'auto' },
  own: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 6 },
  book: { minHeight: 44, minWidth: 84, borderRadius: 22 },
});
