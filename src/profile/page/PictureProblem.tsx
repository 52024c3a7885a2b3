/*
 * Tells the user that a picture or video of theirs is not stored yet, gives the reason, and offers
 * to discard it or try again. It keeps no state; both buttons pass the picture on to ownPictures.
 */
import { StyleSheet, View } from 'react-native';
import { SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { InlineError } from '../../ui/InlineError';
import { type OwnPicture, ownPictures } from '../edit/ownPictures';

/**
 * Looked up by the picture's kind, so a new kind needs an entry here.
 */
const NAMES = { avatar: 'Your new picture', cover: 'Your new cover', gallery: 'A new photo' };

/** A picture that others don't see yet, and the two ways on. */
export function PictureProblem({ picture }: { picture: OwnPicture }) {
  // Videos are checked first, or a gallery video would be called "A new photo".
  const name = picture.isVideo ? 'A new video' : NAMES[picture.kind];
  return (
    <View style={styles.problem}>
      <InlineError title={`${name} is not stored yet`} detail={picture.reason} />
      <View style={styles.ways}>
        <Button
          kind="smallDone"
          label="Discard"
          accessibilityLabel={`Discard ${name.toLowerCase()}`}
          onPress={() => ownPictures.giveUp(picture)}
        />
        <Button kind="smallOutline" label="Retry" onPress={() => ownPictures.retry(picture)} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  problem: { gap: SPACING.sm },
  ways: { flexDirection: 'row', justifyContent: 'flex-end', gap: SPACING.sm },
});
