/*
 * Draws the top of a profile: a cover, the avatar that overlaps its lower edge, and the follow and
 * message buttons beside it. The cover's tints come from one aura colour, computed from the
 * person's interests. Pressing the avatar opens a viewer, whose visibility is the only state kept
 * here.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { thumb } from '../../core/text/thumb';
import { getRank } from '../../data/people/ranks';
import { AuraService } from '../../data/progress/auraService';
import { alpha, SPACING, useColors } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { gradient } from '../../ui/gradient';
import { AvatarViewerModal } from '../../ui/media/AvatarViewerModal';
import { SmartImage } from '../../ui/media/SmartImage';
import { PersonActions } from './PersonActions';
import type { PersonProfile } from './usePersonProfile';

/**
 * Exported because the profile modal computes from it the scroll offset at which the cover counts
 * as gone.
 */
export const COVER_HEIGHT = 128;
const COVER_BLUR = 30;

interface Props {
  userId: string;
  person: PersonProfile;
}

export function PersonHeader({ userId, person: personProfile }: Props) {
  const colors = useColors();
  const [isOpen, setOpen] = useState(false);
  // The assertion checks nothing at run time: render this component only once a person is there,
  // as the modal does.
  const person = personProfile.person!;
  // Missing interests fall back to the theme's primary colour, but an empty list is truthy and
  // still goes to AuraService.
  const aura = person.interests ? AuraService.getAura(person.interests) : colors.primary;
  const name = person.username;
  // The cover has three cases: a cover picture under a gradient, else the blurred avatar, darkened
  // and tinted, else only the gradient on the aura background. The avatar's ring shows the rank as
  // soon as the profile is read or a score is known; a missing score then counts as 0.
  return (
    <View>
      <View style={[styles.cover, { backgroundColor: alpha(aura, 0.24) }]}>
        {person.cover_url ? (
          <SmartImage source={thumb.cover(person.cover_url)} style={StyleSheet.absoluteFill} />
        ) : (
          !!person.avatar_url && (
            <>
              <SmartImage
                source={thumb.avatar(person.avatar_url)}
                blurRadius={COVER_BLUR}
                style={StyleSheet.absoluteFill}
              />
              <View style={[StyleSheet.absoluteFill, styles.dark]} />
              <View style={[StyleSheet.absoluteFill, { backgroundColor: alpha(aura, 0.2) }]} />
            </>
          )
        )}
        {(!!person.cover_url || !person.avatar_url) && (
          <View
            style={[
              StyleSheet.absoluteFill,
              gradient(`linear-gradient(180deg, ${alpha(aura, 0.12)}, ${alpha(aura, 0.3)})`),
            ]}
          />
        )}
      </View>
      <View style={styles.row}>
        <View style={[styles.face, { backgroundColor: colors.surface }]}>
          <Avatar
            name={name}
            url={person.avatar_url}
            size={84}
            ring={
              personProfile.isRead || person.vibe_score != null
                ? getRank(Number(person.vibe_score) || 0).color
                : 'seen'
            }
            online={personProfile.isOnline && !personProfile.isOwn}
            background={colors.surface}
            accessibilityLabel={
              person.avatar_url ? `View ${name || 'this raroz'}'s photo` : 'No profile photo'
            }
            onPress={() => setOpen(true)}
          />
        </View>
        <PersonActions userId={userId} person={personProfile} />
      </View>
      <AvatarViewerModal
        visible={isOpen}
        uri={person.avatar_url}
        username={name}
        onClose={() => setOpen(false)}
      />
    </View>
  );
}

/**
 * The row's negative margin lifts it 42 over the cover, half of the avatar's size of 84. The
 * action buttons have a top margin of 54, so they start 54 - 42 = 12 below the cover.
 */
const styles = StyleSheet.create({
  cover: { height: COVER_HEIGHT, overflow: 'hidden' },
  // Darkens the cover to 55 % brightness.
  dark: { backgroundColor: 'rgba(0,0,0,0.45)' },
  row: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    justifyContent: 'space-between',
    gap: SPACING.sm,
    marginTop: -42,
    paddingHorizontal: SPACING.lg,
    marginBottom: 12,
  },
  face: { borderRadius: 50 },
});
