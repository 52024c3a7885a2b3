import { PixelRatio, StyleSheet, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { grouped } from '../../core/text/grouped';
import { isOnline } from '../../data/people/isOnline';
import { wholeScore } from '../../data/people/ranks';
import { useCurrency } from '../../device/useCurrency';
import { RADIUS, SPACING, TEXT_GROWTH, TYPE, useRoles } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { getCategoryColor } from '../categories';
import { eventPrice } from '../tiers';
import { handleOf } from './cardText';
import type { EventCardProps } from './props';

const LINE = TYPE.row.lineHeight;
const PALETTE = ['#0891b2', '#7c3aed', '#dc2626', '#059669', '#d97706', '#db2777'];

type AuthorRowProps = Pick<
  EventCardProps,
  'event' | 'userId' | 'isFollowing' | 'onFollow' | 'onOpenRarozProfile'
>;

/** Who invites, and what it costs. */
export function AuthorRow({ event, userId, isFollowing, onFollow, onOpenRarozProfile }: AuthorRowProps) {
  const roles = useRoles();
  const money = useCurrency().format;
  const author = event.profiles;
  const name = author?.username || 'Raroz';
  const isHere = useNow((now) => isOnline(author, now));
  const price = eventPrice(event, money);
  const priceColor =
    price === 'FREE' ? roles.success : event.category_color || getCategoryColor(event.category);
  const canFollow = userId && author?.id && author.id !== userId;
  return (
    <View style={styles.row}>
      <Avatar
        name={author?.username}
        url={author?.avatar_url}
        palette={PALETTE}
        online={isHere}
        ground={roles.surface}
        accessibilityLabel={`Open profile of ${name}`}
        onPress={() => onOpenRarozProfile(author)}
      />
      <View style={styles.names}>
        <View style={[styles.first, { height: LINE * Math.min(PixelRatio.getFontScale(), TEXT_GROWTH) }]}>
          <View style={styles.name}>
            <Text variant="row" numberOfLines={1} style={styles.shrink}>
              {name}
            </Text>
            {author?.is_verified && <Icon material name="check-decagram" size={15} color="primaryInk" />}
          </View>
          {!!author?.vibe_score && (
            <View
              style={styles.score}
              accessible
              role="img"
              aria-label={`Voru Score ${wholeScore(author.vibe_score)}`}
            >
              <Icon name="zap" size={12} color="primaryInk" />
              <Text variant="small">{grouped(wholeScore(author.vibe_score))}</Text>
            </View>
          )}
        </View>
        <Text variant="caption" numberOfLines={1}>
          {handleOf(author?.username)}
        </Text>
      </View>
      {canFollow && (
        <Button
          kind={isFollowing ? 'smallDone' : 'smallSoft'}
          label={isFollowing ? 'Following' : '+ Follow'}
          accessibilityLabel={isFollowing ? `Following ${name}` : `Follow ${name}`}
          onPress={() => onFollow(author.id!)}
          style={styles.follow}
        />
      )}
      <View style={[styles.price, { backgroundColor: roles.soft(priceColor) }]}>
        <Text color={roles.softInk(priceColor)} numberOfLines={2} style={styles.amount}>
          {price.replace(/^From /, 'From\n')}
        </Text>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACING.sm },
  // Less is no name: then the price goes below.
  names: { flex: 1, minWidth: 72 },
  // Where the name leaves no room beside it, the score wraps out of sight.
  first: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    columnGap: 5,
    rowGap: 12,
    overflow: 'hidden',
  },
  name: { flexDirection: 'row', alignItems: 'center', gap: 5, maxWidth: '100%' },
  shrink: { flexShrink: 1 },
  score: { flexDirection: 'row', alignItems: 'center', gap: 2 },
  // The names need the room.
  follow: { paddingHorizontal: 10 },
  price: {
    minHeight: 28,
    maxWidth: 120,
    marginLeft: 'auto',
    justifyContent: 'center',
    borderRadius: RADIUS.badge,
    paddingHorizontal: SPACING.sm,
  },
  // Two short lines leave the name its room.
  amount: { fontSize: 14, lineHeight: 17, fontWeight: '900', textAlign: 'center' },
});
