import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useIsHidden } from '../shell/identity/useIsHidden';
import { MessageBox } from '../shell/session/MessageBox';
import { SPACING, useColors } from '../theme';
import { Button } from '../ui/Button';
import { ProgressBar } from '../ui/ProgressBar';
import { Text } from '../ui/Text';
import { areDetailsComplete } from './postProblems';
import type { PostEventForm } from './usePostEvent';

/** Footer with the step's error message and buttons, always visible. */
export function StepFooter({ post }: { post: PostEventForm }) {
  const colors = useColors();
  const { step, form, errorText, isPosting, uploading, tourProgress, canSkipFailedUploads } = post;
  const count = form.mediaItems.length;
  const isHidden = useIsHidden();
  return (
    <>
      {uploading && (
        <View style={styles.upload}>
          <ActivityIndicator size={20} color={colors.primaryInk} />
          <View style={styles.progress}>
            <Text role="status" variant="row">
              Uploading media... {uploading.place} of {count}
            </Text>
            <ProgressBar value={uploading.progress} label="Uploading media" height={4} />
          </View>
        </View>
      )}
      {!!tourProgress && (
        <Text role="status" variant="row" style={styles.saving}>
          {tourProgress}
        </Text>
      )}
      <MessageBox error={errorText} />
      {step === 3 && canSkipFailedUploads && !isPosting && (
        <Button kind="ghost" label="Post without them" onPress={post.postWithoutFailedUploads} />
      )}
      {/* Warns hosts who planned a private party at home. */}
      {step === 3 && <Text variant="caption">Everybody can find it, with its address and contacts.</Text>}
      {step === 3 && isHidden && (
        <Text variant="caption">You are hidden, but everybody reads your name as the host.</Text>
      )}
      <View style={styles.buttons}>
        {step > 1 && (
          <Button kind="secondary" icon="arrow-left" label="Back" onPress={post.back} style={styles.back} />
        )}
        {step < 3 ? (
          <Button
            kind={step > 1 || areDetailsComplete(form) ? 'primary' : 'secondary'}
            label="Next"
            icon="arrow-right"
            iconAt="end"
            onPress={post.next}
            style={styles.on}
          />
        ) : (
          <Button
            label={form.isTour ? 'Announce tour 👑' : 'Announce event 👑'}
            accessibilityLabel={form.isTour ? 'Announce tour' : 'Announce event'}
            haptic="medium"
            busy={isPosting}
            onPress={post.handlePost}
            style={styles.on}
          />
        )}
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  upload: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: SPACING.sm },
  progress: { flex: 1, gap: 6 },
  saving: { textAlign: 'center' },
  buttons: { flexDirection: 'row', gap: SPACING.sm },
  back: { flexShrink: 0 },
  on: { flex: 1 },
});
