/*
 * Renders one outbox entry as an error line, with the entry's own reason and one or two buttons.
 * The wording is derived from the entry alone, and both buttons hand just its id back to the
 * outbox, so the component keeps no state.
 */
import { StyleSheet, View } from 'react-native';
import { SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { InlineError } from '../../ui/InlineError';
import { pictureOutbox, type UnsentPicture } from '../edit/pictureOutbox';

const NEW_PICTURE_NAMES = { avatar: 'Your new picture', cover: 'Your new cover', gallery: 'A new photo' };
const REMOVED_PICTURE_NAMES = { avatar: 'Your picture', cover: 'Your cover', gallery: 'A photo' };

/** A picture that couldn't be stored or removed, with buttons to retry or discard the change. */
export function UnsentPictureNotice({ picture }: { picture: UnsentPicture }) {
  const { id, kind, localUri, file, isLost } = picture;
  // An entry without a local file counts as a removal unless it is marked as lost. A lost one
  // keeps the wording for a new picture and gets no Retry button, which leaves Discard as the one
  // choice.
  const isRemoval = !localUri && !isLost;
  // A cover to be taken away reads "Your cover is not removed yet". A video reads "A new video is
  // not stored yet", whatever its kind.
  const name = isRemoval
    ? REMOVED_PICTURE_NAMES[kind]
    : file?.type === 'video'
      ? 'A new video'
      : NEW_PICTURE_NAMES[kind];
  return (
    <View style={styles.problem}>
      <InlineError title={`${name} is not ${isRemoval ? 'removed' : 'stored'} yet`} detail={picture.reason} />
      <View style={styles.ways}>
        <Button
          kind="smallQuiet"
          label={isRemoval ? 'Keep' : 'Discard'}
          accessibilityLabel={`${isRemoval ? 'Keep' : 'Discard'} ${name.toLowerCase()}`}
          onPress={() => pictureOutbox.drop(id)}
        />
        {!isLost && <Button kind="smallOutline" label="Retry" onPress={() => pictureOutbox.retry(id)} />}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  problem: { gap: SPACING.sm },
  ways: { flexDirection: 'row', justifyContent: 'flex-end', gap: SPACING.sm },
});
