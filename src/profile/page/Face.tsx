/*
 * Draws the row that overlaps the cover: the own picture with its presence mark, and the buttons
 * for editing and sharing the profile. A chosen but unsent picture and the stored address go
 * through shownAs, and that single result decides what the avatar shows, what a tap does and what
 * a screen reader says. Presence comes from the profile's setting together with the identity mode.
 * Changing the picture is left to the parent through onChange; only the viewer's open state is
 * kept here.
 */
import { useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { APP_WEB_URL } from '../../core/settings/settings';
import { tell } from '../../core/tell';
import { openDoor } from '../../shell/doors';
import { useHides } from '../../shell/identity/useHides';
import { useIdentity } from '../../shell/identity/useIdentity';
import { BREAKPOINT, GUTTER, ROW_GAP, SPACING, useRoles } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { Button } from '../../ui/Button';
import { useColumn } from '../../ui/Column';
import { IconButton } from '../../ui/IconButton';
import { AvatarViewerModal } from '../../ui/media/AvatarViewerModal';
import { PressableScale } from '../../ui/PressableScale';
import { shareOrCopy } from '../../ui/shareOrCopy';
import { type OwnPicture, shownAs } from '../edit/ownPictures';

/** Half of the picture's height with its ring. */
const HALF = 48;

interface Props {
  name: string;
  url: string | null;
  /** Chosen, and not stored yet. */
  chosen: OwnPicture | undefined;
  showsOnline: boolean;
  onChange: () => void;
}

/** The own picture as others see it, and what one does with the page. */
export function Face({ name, url, chosen, showsOnline, onChange }: Props) {
  const roles = useRoles();
  // On a column narrower than the small breakpoint the two buttons drop their icons and keep their
  // labels.
  const hasIcons = useColumn() >= BREAKPOINT.small;
  const [isOpen, setOpen] = useState(false);
  const { identityMode, modeConfig, beaconActive } = useIdentity();
  // The setting alone is not enough: with showsOnline true, the public mode counts as seen, the
  // celebrity mode only while its beacon is active, and other modes never. With showsOnline false
  // the mode no longer matters.
  const isSeen = showsOnline && (identityMode === 'public' || (identityMode === 'celebrity' && beaconActive));
  const hides = useHides();
  // Without a picture to show, a tap calls onChange instead of opening the viewer. A long press
  // and the camera button call it either way.
  const shown = shownAs(chosen, url);
  // Spoken as part of the picture's label, because the online dot or the mode's sign is otherwise
  // only visible.
  const presence = isSeen ? 'others see you online' : `${modeConfig.label}, others don't see you online`;
  // The warning doesn't stop anything: the share sheet or copy still follows for somebody who is
  // hidden.
  const share = () => {
    // Their friends would read that there is nobody of that name.
    if (hides) tell("While you are hidden, most people can't open your link.", 'warning');
    void shareOrCopy({
      message: `Check out my vibe on Dav Orozo! @${name} 👑\n${APP_WEB_URL}/profile/${name}`,
    });
  };
  return (
    <View style={styles.row}>
      <View style={[styles.face, { backgroundColor: roles.background }]}>
        <PressableScale
          accessibilityLabel={`${shown ? 'View your profile picture' : 'Add a profile picture'}, ${presence}`}
          accessibilityHint={shown ? 'Hold to change it' : undefined}
          onPress={shown ? () => setOpen(true) : onChange}
          onLongPress={onChange}
        >
          <Avatar
            name={name.replace(/_/g, ' ')}
            url={shown}
            size={84}
            ring
            online={isSeen}
            sign={isSeen ? undefined : { icon: modeConfig.icon, color: modeConfig.color }}
          />
          {chosen?.sending === 'waiting' && (
            <View style={[styles.busy, { backgroundColor: roles.scrimSoft }]}>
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
          style={[styles.camera, { backgroundColor: roles.surface, borderColor: roles.background }]}
        />
      </View>
      <View style={styles.actions}>
        <Button
          kind="smallOutline"
          icon={hasIcons ? 'edit-2' : undefined}
          label="Edit Profile"
          onPress={() => openDoor('editProfile', {})}
        />
        <Button kind="smallQuiet" icon={hasIcons ? 'share-2' : undefined} label="Share" onPress={share} />
      </View>
      <AvatarViewerModal visible={isOpen} uri={shown} username={name} onClose={() => setOpen(false)} />
    </View>
  );
}

/**
 * The sizes hang together: the avatar's 84 plus 6 on either side makes 96, twice HALF. That is why
 * the busy veil starts 6 from the top and left and has a radius of 42, covering the picture but
 * not its ring. The row is pulled up by HALF, and the actions add HALF back plus GUTTER, which
 * puts them one gutter below the cover's edge. Change the avatar's size and these have to follow.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: ROW_GAP,
    // Half of the picture lies on the cover.
    marginTop: -HALF,
    paddingHorizontal: GUTTER,
    // The cover's own button lies under its empty end.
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
    // Below the cover, also where they take two lines.
    marginTop: HALF + GUTTER,
  },
});
