import { StyleSheet, View } from 'react-native';
import { Button } from '../../ui/Button';
import { InlineError } from '../../ui/InlineError';
import { type OwnPicture, ownPictures } from '../edit/ownPictures';

const NAMES = { avatar: 'Your new picture', cover: 'Your new cover', gallery: 'A new photo' };

/** A picture that others don't see yet, and the two ways on. */
export function PictureProblem({ picture }: { picture: OwnPicture }) {
  return (
    <View style={styles.problem}>
      <InlineError
        title={`${NAMES[picture.kind]} is not stored yet`}
        detail={picture.reason}
        onRetry={() => ownPictures.retry(picture)}
        style={styles.row}
      />
      <Button
        kind="ghost"
        label="Discard"
        accessibilityLabel={`Discard ${NAMES[picture.kind].toLowerCase()}`}
        onPress={() => ownPictures.giveUp(picture)}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  problem: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  row: { flex: 1 },
});
