import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useColors } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { Icon } from '../../ui/Icon';
import { LabeledCircle } from '../../ui/story/LabeledCircle';
import { Text } from '../../ui/Text';
import type { useStoryUpload } from './postStory';

interface AddStoryBubbleProps {
  username?: string | null;
  avatarUrl?: string | null;
  /** The current upload, if there is one. */
  upload: ReturnType<typeof useStoryUpload>;
  onPress: () => void;
}

/** Lets the user post a story. During an upload, shows its progress and cancels it on tap. */
export function AddStoryBubble({ username, avatarUrl, upload, onPress }: AddStoryBubbleProps) {
  const colors = useColors();
  const percent = `${Math.round((upload?.progress ?? 0) * 100)}%`;
  const isSending = !!upload?.stop && upload.progress > 0;
  return (
    <LabeledCircle
      label={upload ? `Posting your story, ${percent}${upload.stop ? '. Stop' : ''}` : 'Your Story'}
      name={upload?.stop ? 'Stop' : 'Your Story'}
      color="primaryInk"
      showsFullName
      onPress={upload ? upload.stop : onPress}
    >
      <View style={styles.face}>
        {username ? (
          <Avatar name={username} url={avatarUrl} size={62} />
        ) : (
          <View style={[styles.round, { backgroundColor: colors.fill }]}>
            <Icon name="user" size={24} color="muted" />
          </View>
        )}
        {upload ? (
          <View style={[styles.round, styles.over, { backgroundColor: colors.scrim }]}>
            {isSending ? (
              <Text variant="label" color="#ffffff">
                {percent}
              </Text>
            ) : (
              <ActivityIndicator color="#ffffff" />
            )}
          </View>
        ) : (
          <View style={[styles.plus, { backgroundColor: colors.primary, borderColor: colors.background }]}>
            <Icon name="plus" size={14} color={colors.onPrimary} />
          </View>
        )}
      </View>
    </LabeledCircle>
  );
}

const styles = StyleSheet.create({
  face: { width: 62, height: 62 },
  round: { width: 62, height: 62, borderRadius: 31, alignItems: 'center', justifyContent: 'center' },
  over: { position: 'absolute', top: 0, left: 0 },
  plus: {
    position: 'absolute',
    right: -1,
    bottom: -1,
    width: 22,
    height: 22,
    borderRadius: 11,
    borderWidth: 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
