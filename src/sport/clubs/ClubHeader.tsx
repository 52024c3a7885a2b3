import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { thumb } from '../../core/text/thumb';
import { capitalize } from '../../data/sport/talentConfig';
import { ReportButton } from '../../eventkit/ReportButton';
import { GUTTER, RADIUS, SPACING, useColors } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { SmartImage } from '../../ui/media/SmartImage';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { clubAvatarProps } from './clubAvatarProps';
import type { Club } from './useClubPage';

interface ClubHeaderProps {
  club: Club;
  /** Role of the viewer in the club. */
  role?: string;
  onLeave?: () => void;
  onClose: () => void;
}

/** Banner, crest and name of a club. */
export function ClubHeader({ club, role, onLeave, onClose }: ClubHeaderProps) {
  const colors = useColors();
  const { top } = useSafeAreaInsets();
  const details = [
    club.sport_type && capitalize(club.sport_type),
    club.city,
    club.founded_year && `Est. ${club.founded_year}`,
  ];
  const roleLabel = role && (
    <>
      <Icon name="check" size={16} color="primaryInk" />
      <Text variant="row" color="primaryInk">
        {capitalize(role)}
      </Text>
      {onLeave && <Icon name="chevron-down" size={16} color="primaryInk" />}
    </>
  );
  const pill = [styles.pill, { backgroundColor: colors.tint, borderColor: colors.tintLine }];
  return (
    <View>
      <View style={[styles.banner, { backgroundColor: colors.tint }]}>
        {!!club.banner_url && (
          <>
            <SmartImage source={thumb.cover(club.banner_url)} style={StyleSheet.absoluteFill} />
            <View style={[StyleSheet.absoluteFill, styles.overlay]} />
          </>
        )}
        <IconButton
          kind="scrim"
          icon="arrow-left"
          label="Back"
          onPress={onClose}
          style={[styles.back, { top: Math.max(top, SPACING.md) }]}
        />
      </View>
      <View style={styles.line}>
        <View style={[styles.crest, { backgroundColor: colors.background }]}>
          <Avatar {...clubAvatarProps(club, colors.primary, 84)} />
        </View>
        {roleLabel &&
          (onLeave ? (
            <PressableScale
              accessibilityLabel={`${capitalize(role)}, leave the club`}
              onPress={onLeave}
              style={pill}
            >
              {roleLabel}
            </PressableScale>
          ) : (
            <View style={pill}>{roleLabel}</View>
          ))}
      </View>
      <View style={styles.name}>
        <Text variant="title" style={styles.words}>
          {club.name}
        </Text>
        {club.is_verified && <Icon name="check-circle" size={18} color="primaryInk" />}
        {!!club.short_name && (
          <View style={[styles.short, { backgroundColor: colors.fillStrong }]}>
            <Text variant="label">{club.short_name}</Text>
          </View>
        )}
        {role !== 'owner' && <ReportButton kind="club" id={club.id} subject={`club ${club.name}`} />}
      </View>
      <Text variant="caption">{details.filter(Boolean).join(' · ')}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  banner: { height: 182, marginHorizontal: -GUTTER, overflow: 'hidden' },
  overlay: { backgroundColor: 'rgba(0,0,0,0.25)' },
  back: { position: 'absolute', left: SPACING.md },
  line: { flexDirection: 'row', alignItems: 'flex-end', justifyContent: 'space-between' },
  crest: { marginTop: -46, padding: 4, borderRadius: 46 },
  pill: {
    minHeight: 36,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: SPACING.md,
    borderRadius: RADIUS.pill,
    borderWidth: 1,
  },
  name: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, paddingTop: SPACING.sm },
  words: { flexShrink: 1 },
  short: { paddingHorizontal: SPACING.sm, paddingVertical: 3, borderRadius: RADIUS.badge },
});
