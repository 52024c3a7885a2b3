/*
 * Shows the user's picture overlapping the cover, next to the buttons for editing and sharing the
 * profile. One displayed URL, worked out from the unsent picture and the stored one, decides the
 * spoken label, what a tap does and what the viewer opens. Likewise, one presence value decides
 * the online mark, the badge and the words for screen readers. The component doesn't change the
 * picture itself but leaves that to onChange.
 */
import { useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { APP_WEB_URL } from '../../core/settings/settings';
import { showToast } from '../../core/toast';
import { useIdentity } from '../../shell/identity/useIdentity';
import { useIsHidden } from '../../shell/identity/useIsHidden';
import { openScreen } from '../../shell/screens';
import { BREAKPOINT, GUTTER, ROW_GAP, SPACING, useColors } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { Button } from '../../ui/Button';
import { useColumnWidth } from '../../ui/Column';
import { IconButton } from '../../ui/IconButton';
import { AvatarViewerModal } from '../../ui/media/AvatarViewerModal';
import { PressableScale } from '../../ui/PressableScale';
import { shareOrCopy } from '../../ui/shareOrCopy';
import { pictureUrlOf, type UnsentPicture } from '../edit/pictureOutbox';

/**
 * Used twice: as a negative margin it lifts the row onto the cover, and the buttons add it back.
 * They start at -48 + 48 + GUTTER, which is one GUTTER below the cover's edge.
 */
const COVER_OVERLAP = 48;

interface Props {
  name: string;
  url: string | null;
  /** New picture that isn't uploaded yet. */
  unsentPicture: UnsentPicture | undefined;
  showsOnline: boolean;
  /**
   * Runs on the camera button, on a long press and, when there is no picture to view, on a plain
   * tap.
   */
  onChange: () => void;
}

/** The user's profile picture with the buttons of the page. */
export function OwnProfilePicture({ name, url, unsentPicture, showsOnline, onChange }: Props) {
  const colors = useColors();
  // In a narrow column the two buttons drop their icons to leave room for the labels.
  const hasIcons = useColumnWidth() >= BREAKPOINT.small;
  const [isOpen, setOpen] = useState(false);
  const { identityMode, modeConfig, beaconActive } = useIdentity();
  // showsOnline can only take visibility away: if it is false, no mode shows the user as online.
  // If it is true, public mode is enough, but celebrity mode also needs an active beacon; without
  // one the avatar gets the badge of the mode.
  const isSeen = showsOnline && (identityMode === 'public' || (identityMode === 'celebrity' && beaconActive));
  const isHidden = useIsHidden();
  const displayedUrl = pictureUrlOf(unsentPicture, url);
  // Read out with the picture's label, because the online mark and the badge are only visual.
  const presence = isSeen ? 'others see you online' : `${modeConfig.label}, others don't see you online`;
  const share = () => {
    // In ghost and incognito mode, most people who open the link see "no such user".
    if (isHidden) showToast("While you are hidden, most people can't open your link.", 'warning');
    // The warning doesn't stop the sharing. Message and link use the name unchanged, whereas the
    // avatar gets it with spaces for underscores, so night_owl is passed there as "night owl".
    void shareOrCopy({
      message: `Check out my vibe on Dav Orozo! @${name} 👑\n${APP_WEB_URL}/profile/${name}`,
    });
  };
  // The spinner covers the picture only while sending is 'waiting'; in any other state an unsent
  // picture appears without it. The picture and the camera button are separate targets, so the
  // picture can be changed without knowing about the long press.
  return (
    <View style={styles.row}>
      <View style={[styles.face, { backgroundColor: colors.background }]}>
        <PressableScale
          accessibilityLabel={`${displayedUrl ? 'View your profile picture' : 'Add a profile picture'}, ${presence}`}
          accessibilityHint={displayedUrl ? 'Hold to change it' : undefined}
          onPress={displayedUrl ? () => setOpen(true) : onChange}
          onLongPress={onChange}
        >
          <Avatar
            name={name.replace(/_/g, ' ')}
            url={displayedUrl}
            size={84}
            ring
            online={isSeen}
            badge={isSeen ? undefined : { icon: modeConfig.icon, color: modeConfig.color }}
          />
          {unsentPicture?.sending === 'waiting' && (
            <View style={[styles.busy, { backgroundColor: colors.scrimSoft }]}>
              <ActivityIndicator color="#ffffff" />
            </View>
          )}
        </PressableScale>
        <IconButton
          icon="camera"
          label="Change your profile picture"
          size={26}
          iconSize={13}
          onPress={onChange}
          style={[styles.camera, { backgroundColor: colors.surface, borderColor: colors.background }]}
        />
      </View>
      <View style={styles.actions}>
        <Button
          kind="smallOutline"
          icon={hasIcons ? 'edit-2' : undefined}
          label="Edit Profile"
          onPress={() => openScreen('editProfile', {})}
        />
        <Button kind="smallQuiet" icon={hasIcons ? 'share-2' : undefined} label="Share" onPress={share} />
      </View>
      <AvatarViewerModal visible={isOpen} uri={displayedUrl} username={name} onClose={() => setOpen(false)} />
    </View>
  );
}

/**
 * The busy overlay repeats the avatar's size of 84, with a radius of 42 to make it a circle.
 * Change these values together with the size given to Avatar.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: ROW_GAP,
    // Overlaps the lower half of the cover.
    marginTop: -COVER_OVERLAP,
    paddingHorizontal: GUTTER,
    // Let touches through to the cover's button.
    pointerEvents: 'box-none',
  },
  face: { borderRadius: 50 },
  busy: {
    position: 'absolute',
    top: 6,
    left: 6,
    width: 84,
    height: 84,
    borderRadius: 42,
    alignItems: 'center',
    justifyContent: 'center',
  },
  camera: { position: 'absolute', left: -2, bottom: 0, borderWidth: 2 },
  actions: {
    flex: 1,
    minWidth: 0,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap: SPACING.sm,
    // Keeps the buttons below the cover, even if they wrap.
    marginTop: COVER_OVERLAP + GUTTER,
  },
});
