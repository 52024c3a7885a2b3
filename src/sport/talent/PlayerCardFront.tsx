/*
 * Draws a player as one picture: photo or initial at the back, shades over it, then the overall
 * figure, name and stats in white. The player's category chooses which stats appear, and one list
 * of them feeds both the visible figures and the spoken label. Nothing is loaded or stored here;
 * all player data arrives in the prop.
 */
import { StyleSheet, View } from 'react-native';
import { thumb } from '../../core/text/thumb';
import {
  formatRating,
  playerName,
  playerOVR,
  resolveStat,
  statLabel,
  talentConfig,
} from '../../data/sport/talentConfig';
import { alpha, blendOver, useColors } from '../../theme';
import { BrandLogo } from '../../ui/BrandLogo';
import { gradient } from '../../ui/gradient';
import { Icon } from '../../ui/Icon';
import { avatarColorOf, initialOf } from '../../ui/letterAvatar';
import { SmartImage } from '../../ui/media/SmartImage';
import { AnimatedCounter } from '../../ui/motion/AnimatedCounter';
import { Text, type TextProps } from '../../ui/Text';
import type { CardPlayer } from './usePlayerCard';

const BRAND_NAME = 'DAV OROZO';
/**
 * Both shades fade from this colour and the card's ground is blended over it, so a change here
 * shifts all three together.
 */
const CARD_BACKGROUND = '#060a0b';
/**
 * Opacity falls from 0.35 at the top to 0 at 40% of the height, then rises to 0.92 at 82% and
 * stays there to the lower edge, so the middle of a photo is clear and the figures stand on near
 * black.
 */
const BOTTOM_SHADE = gradient(
  `linear-gradient(180deg, ${alpha(CARD_BACKGROUND, 0.35)}, ${alpha(CARD_BACKGROUND, 0)} 40%, ${alpha(CARD_BACKGROUND, 0.92)} 82%)`,
);
/** Shade for the text on the left of the photo. */
const LEFT_SHADE = gradient(
  `linear-gradient(90deg, ${alpha(CARD_BACKGROUND, 0.72)}, ${alpha(CARD_BACKGROUND, 0)} 62%)`,
);

/** Returns e.g. "STR". */
const positionCode = ({ primary_position, sport_type, category }: CardPlayer) =>
  (primary_position || sport_type || talentConfig(category).noun).slice(0, 3).toUpperCase();

/**
 * The props come after the defaults, so a caller can replace the white, as the initial and the
 * stat labels do. Font scaling is off because the sizes are fixed to fit the card's frame;
 * enlarged system text would overflow it.
 */
const CardText = (props: TextProps) => <Text allowFontScaling={false} color="#ffffff" {...props} />;

/** Front of the card, made for sharing: dark in every theme, self-contained and without buttons. */
export function PlayerCardFront({ player }: { player: CardPlayer }) {
  // The theme gives only the accent used for the border and the verified mark.
  const { primary, scrimInk } = useColors();
  const ink = scrimInk(primary);
  const { category, nationality, current_club: club, photo_url, is_verified } = player;
  // Labels are cut to six characters so that they fit side by side: "Appearances" would become
  // "APPEAR". The key stays with each entry because the rating is formatted differently from the
  // counts.
  const stats = talentConfig(category).cardStats.map((key) => ({
    key,
    label: statLabel(category, key).toUpperCase().slice(0, 6),
    value: resolveStat(player, key),
  }));
  // Texts for the spoken label, figure first, as in "12 GOALS". The rating is formatted as on the
  // card, so that both say the same.
  const visibleStats = stats.map(({ key, label, value }) =>
    [key === 'career_rating' ? formatRating(value) : value, label].join(' '),
  );
  // Half of the club's colour over the dark base; without a club name, the player's name gives the
  // colour. It shows behind the initial, while a photo covers it.
  const background = blendOver(alpha(avatarColorOf(club?.name ?? player.full_name), 0.5), CARD_BACKGROUND);
  // Worked out once, so the large number and the spoken label agree.
  const ovr = playerOVR(player);
  // The whole card is one image to a screen reader, which reads the label instead of the texts
  // inside. Whatever is added to the card and should be heard must be added there too. Empty parts
  // are filtered out, so a player without position or club leaves no stray commas. Children are
  // painted in order: the shades must follow the photo and come before the texts.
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
        ...visibleStats,
      ]
        .filter(Boolean)
        .join(', ')}
      style={[styles.card, { backgroundColor: background, borderColor: alpha(ink, 0.4) }]}
    >
      {photo_url ? (
        <SmartImage source={thumb.feed(photo_url)} style={StyleSheet.absoluteFill} />
      ) : (
        <View style={styles.letter}>
          <CardText color={alpha('#ffffff', 0.85)} style={styles.initial}>
            {initialOf(player.full_name)}
          </CardText>
        </View>
      )}
      <View style={[StyleSheet.absoluteFill, BOTTOM_SHADE]} />
      {!!photo_url && <View style={[StyleSheet.absoluteFill, LEFT_SHADE]} />}
      <View style={styles.top}>
        <View style={styles.left}>
          <CardText style={styles.ovr}>{ovr}</CardText>
          <CardText style={styles.code}>{positionCode(player)}</CardText>
          {!!(nationality || club) && <View style={styles.rule} />}
          {!!nationality && (
            <CardText numberOfLines={1} style={styles.nation}>
              {nationality.toUpperCase()}
            </CardText>
          )}
          {!!club && (
            <CardText numberOfLines={1} style={styles.club}>
              {club.name || club.short_name}
            </CardText>
          )}
        </View>
        <View style={styles.brand}>
          <BrandLogo size={20} />
          <CardText style={styles.brandName}>{BRAND_NAME}</CardText>
        </View>
      </View>
      <View style={styles.nameLine}>
        <CardText numberOfLines={2} adjustsFontSizeToFit style={styles.name}>
          {playerName(player)}
        </CardText>
        {is_verified && <Icon name="check-circle" size={20} color={ink} />}
      </View>
      <View style={styles.figures}>
        {stats.map(({ key, label, value }) => (
          <View key={key} style={styles.figure}>
            {key === 'career_rating' ? (
              <CardText style={styles.value}>{formatRating(value)}</CardText>
            ) : (
              <AnimatedCounter allowFontScaling={false} color="#ffffff" value={value} style={styles.value} />
            )}
            <CardText color={alpha('#ffffff', 0.75)} style={styles.label}>
              {label}
            </CardText>
          </View>
        ))}
      </View>
    </View>
  );
}

/**
 * The height follows from the width: at the maximum of 400 it is 400 × 470 / 358, about 525. "top"
 * takes all free height and so pushes name and figures to the bottom. The left column ends at 62%,
 * about where the left shade has faded out. Hidden overflow clips the photo to the round corners.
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
