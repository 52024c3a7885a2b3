/*
 * Turns one player into a framed portrait with overall figure, position, club, name and a row of
 * stats. The data is first shaped into a list of stats, a ground colour and the overall figure;
 * the markup then uses these for both the picture and its spoken description. It keeps no state
 * and handles no presses.
 */
import { StyleSheet, View } from 'react-native';
import { thumb } from '../../core/text/thumb';
import {
  playerName,
  playerOVR,
  ratingText,
  resolveStat,
  statLabel,
  talentConfig,
} from '../../data/sport/talentConfig';
import { alpha, over, useRoles } from '../../theme';
import { BrandLogo } from '../../ui/BrandLogo';
import { gradient } from '../../ui/gradient';
import { Icon } from '../../ui/Icon';
import { avatarColor, initial } from '../../ui/letterAvatar';
import { SmartImage } from '../../ui/media/SmartImage';
import { AnimatedCounter } from '../../ui/motion/AnimatedCounter';
import { Text, type TextProps } from '../../ui/Text';
import type { CardPlayer } from './usePlayerCard';

const BRAND = 'DAV OROZO';
/**
 * The dark base of the card: the two gradients use it at different opacities, and the ground
 * colour is laid over it.
 */
const NIGHT = '#060a0b';
/**
 * Leaves the middle of the card clear: 0.35 opaque at the top edge, nothing at 40% of the height,
 * 0.92 from 82% down, behind the stats.
 */
const SHADE = gradient(
  `linear-gradient(180deg, ${alpha(NIGHT, 0.35)}, ${alpha(NIGHT, 0)} 40%, ${alpha(NIGHT, 0.92)} 82%)`,
);
/** What stands on a photo at the left. */
const SIDE = gradient(`linear-gradient(90deg, ${alpha(NIGHT, 0.72)}, ${alpha(NIGHT, 0)} 62%)`);

/** "STR" */
const positionCode = ({ primary_position, sport_type, category }: CardPlayer) =>
  (primary_position || sport_type || talentConfig(category).noun).slice(0, 3).toUpperCase();

/**
 * White text of fixed size. Props given by the caller win because they are spread last, which is
 * how the initial gets its 0.85 white. Ignoring the system's font scale keeps the lines within a
 * frame that can't grow with them.
 */
const Ink = (props: TextProps) => <Text allowFontScaling={false} color="#ffffff" {...props} />;

/** What people show around: dark in every theme, all a stranger needs in one frame, and nothing in it can be pressed. */
export function PlayerFace({ player }: { player: CardPlayer }) {
  // From the theme come only the border's tint and the colour of the verified mark.
  const { primary, scrimInk } = useRoles();
  const ink = scrimInk(primary);
  const { category, nationality, current_club: club, photo_url, is_verified } = player;
  // The category decides which stats are shown and in which order. Six characters are kept of each
  // label, so "Assists" would read "ASSIST"; the row shares its width equally, and longer labels
  // would run into each other.
  const stats = talentConfig(category).cardStats.map((key) => ({
    key,
    label: statLabel(category, key).toUpperCase().slice(0, 6),
    value: resolveStat(player, key),
  }));
  // The same stats as words for the description, such as "7 ASSIST". Only the rating goes through
  // ratingText, as it does in the row below.
  const shown = stats.map(({ key, label, value }) =>
    [key === 'career_rating' ? ratingText(value) : value, label].join(' '),
  );
  // The colour is picked by club name, or by the player's full name if there is none, and mixed at
  // half strength into the dark base, so that white text stays readable on it.
  const ground = over(alpha(avatarColor(club?.name ?? player.full_name), 0.5), NIGHT);
  // Used twice below, as the big number and in the description.
  const ovr = playerOVR(player);
  // Being accessible, this view is a single element for screen readers, so the texts within aren't
  // reached one by one and the label has to carry them. Missing values drop out of it: without
  // nationality and club it goes from the position straight to the stats. The second gradient is
  // drawn only over a photo, since the plain ground is already dark. The thin rule appears only if
  // a nationality or club follows it.
  return (
    <View
      accessible
      role="img"
      aria-label={[
        playerName(player),
        `overall ${ovr}`,
        player.primary_position,
        nationality,
        club?.name,
        ...shown,
      ]
        .filter(Boolean)
        .join(', ')}
      style={[styles.card, { backgroundColor: ground, borderColor: alpha(ink, 0.4) }]}
    >
      {photo_url ? (
        <SmartImage source={thumb.feed(photo_url)} style={StyleSheet.absoluteFill} />
      ) : (
        <View style={styles.letter}>
          <Ink color={alpha('#ffffff', 0.85)} style={styles.initial}>
            {initial(player.full_name)}
          </Ink>
        </View>
      )}
      <View style={[StyleSheet.absoluteFill, SHADE]} />
      {!!photo_url && <View style={[StyleSheet.absoluteFill, SIDE]} />}
      <View style={styles.top}>
        <View style={styles.left}>
          <Ink style={styles.ovr}>{ovr}</Ink>
          <Ink style={styles.code}>{positionCode(player)}</Ink>
          {!!(nationality || club) && <View style={styles.rule} />}
          {!!nationality && (
            <Ink numberOfLines={1} style={styles.nation}>
              {nationality.toUpperCase()}
            </Ink>
          )}
          {!!club && (
            <Ink numberOfLines={1} style={styles.club}>
              {club.name || club.short_name}
            </Ink>
          )}
        </View>
        <View style={styles.brand}>
          <BrandLogo size={20} />
          <Ink style={styles.brandName}>{BRAND}</Ink>
        </View>
      </View>
      <View style={styles.nameLine}>
        <Ink numberOfLines={2} adjustsFontSizeToFit style={styles.name}>
          {playerName(player)}
        </Ink>
        {is_verified && <Icon name="check-circle" size={20} color={ink} />}
      </View>
      <View style={styles.figures}>
        {stats.map(({ key, label, value }) => (
          <View key={key} style={styles.figure}>
            {key === 'career_rating' ? (
              <Ink style={styles.value}>{ratingText(value)}</Ink>
            ) : (
              <AnimatedCounter allowFontScaling={false} color="#ffffff" value={value} style={styles.value} />
            )}
            <Ink color={alpha('#ffffff', 0.75)} style={styles.label}>
              {label}
            </Ink>
          </View>
        ))}
      </View>
    </View>
  );
}

/**
 * Width leads and height follows: a card 358 wide is 470 high, and growth stops at a width of 400.
 * The growing "top" keeps name and stats at the lower edge, over the darkest part of the gradient.
 * The name may take two lines and shrinks to fit, leaving room for the verified mark beside it.
 * Each stat takes an equal share of the row, however many the category has.
 */
const styles = StyleSheet.create({
  card: {
    alignSelf: 'center',
    width: '100%',
    maxWidth: 400,
    aspectRatio: 358 / 470,
    borderRadius: 22,
    borderWidth: 1,
    overflow: 'hidden',
  },
  letter: { position: 'absolute', inset: 0, alignItems: 'center', justifyContent: 'center' },
  initial: { fontSize: 160, lineHeight: 190, fontWeight: '900' },
  top: { flex: 1, flexDirection: 'row', justifyContent: 'space-between', padding: 14, paddingLeft: 18 },
  left: { flexShrink: 1, minWidth: 0, maxWidth: '62%' },
  ovr: { fontSize: 76, lineHeight: 76, fontWeight: '900', letterSpacing: -4 },
  code: { fontSize: 20, lineHeight: 26, fontWeight: '800', letterSpacing: 0.5 },
  rule: { width: 34, height: 2, marginVertical: 8, backgroundColor: 'rgba(255,255,255,0.6)' },
  nation: { fontSize: 14, lineHeight: 20, fontWeight: '800' },
  club: { fontSize: 14, lineHeight: 20, fontWeight: '600' },
  brand: {
    alignSelf: 'flex-start',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 7,
    paddingVertical: 5,
    paddingLeft: 6,
    paddingRight: 11,
    borderRadius: 16,
    backgroundColor: 'rgba(0,0,0,0.5)',
  },
  brandName: { fontSize: 11, lineHeight: 14, fontWeight: '900', letterSpacing: 0.8 },
  nameLine: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingHorizontal: 18, paddingBottom: 12 },
  name: { flexShrink: 1, fontSize: 28, lineHeight: 34, fontWeight: '900', letterSpacing: -0.5 },
  figures: {
    flexDirection: 'row',
    marginHorizontal: 10,
    paddingTop: 12,
    paddingBottom: 16,
    borderTopWidth: 1,
    borderTopColor: 'rgba(255,255,255,0.25)',
  },
  figure: { flex: 1, alignItems: 'center', gap: 2 },
  value: { fontSize: 26, lineHeight: 30, fontWeight: '900', letterSpacing: -0.5 },
  label: { fontSize: 11, lineHeight: 14, fontWeight: '800', letterSpacing: 0.6 },
});
