/*
 * Runs the posting form as a sheet with three steps, of which one is mounted at a time.
 * usePostEvent owns the form, the step and the posting state, and the steps and footer all work on
 * that one object, so values survive a change of step. A problem found in the form is passed to
 * the problem scroller, whose refs must sit on the scroll view and page below. The category picker
 * lies beside the steps and writes its choice into the same form.
 */
import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useKeepFieldVisible } from '../device/keyboard';
import type { ScreenProps } from '../shell/screens';
import { SPACING } from '../theme';
import { Button } from '../ui/Button';
import { useScrollToProblem } from '../ui/form/useScrollToProblem';
import { useBackClose } from '../ui/overlay/backStack';
import { Sheet } from '../ui/overlay/Sheet';
import { ProgressBar } from '../ui/ProgressBar';
import { Text } from '../ui/Text';
import { CategoryPickerModal } from './CategoryPickerModal';
import { DetailsStep } from './DetailsStep';
import { MediaStep } from './MediaStep';
import { FORM_FIELDS, PICKER_FIELDS } from './postProblems';
import { StepFooter } from './StepFooter';
import { TicketsStep } from './TicketsStep';
import { usePostEvent } from './usePostEvent';

/** Form that posts an event in three steps. */
export default function PostEventModal(props: ScreenProps<'postEvent'>) {
  const post = usePostEvent(props);
  const problemScroller = useScrollToProblem(FORM_FIELDS, post.problem, PICKER_FIELDS);
  // Shares the scroller's ref, so that keeping a field above the keyboard and scrolling to a
  // problem act on the same scroll view.
  const keepVisibleProps = useKeepFieldVisible(problemScroller.scroll);
  // Kept apart from the form, as it only concerns what is on screen.
  const [isPickerOpen, setPickerOpen] = useState(false);
  const { form, step, set } = post;

  // The step as key remounts the scroll view, so a new step starts at the top instead of at the
  // last one's offset. The sheet's own scrolling and padding are off because the inner scroll view
  // and page supply them. While posting, the page ignores touches so the form can't be edited by
  // touch midway. Setting collapsable to false keeps the page as a real native view on Android,
  // which its ref needs for measuring.
  return (
    <Sheet
      title="New Royal Vibe"
      caption={`Step ${step} of 3`}
      closeOnBackdrop={false}
      scroll={false}
      padded={false}
      onClose={props.onClose}
      footer={<StepFooter post={post} />}
    >
      <StepBackHandler step={step} onBack={post.back} />
      <ProgressBar label="Steps" value={step / 3} style={styles.progress} />
      <ScrollView
        key={step}
        ref={problemScroller.scroll}
        {...keepVisibleProps}
        style={styles.scroll}
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode="interactive"
      >
        <View
          ref={problemScroller.page}
          collapsable={false}
          pointerEvents={post.isPosting ? 'none' : 'auto'}
          style={styles.page}
        >
          {step === 1 && post.isRestored && (
            <View style={styles.restored}>
              <Text variant="caption" style={styles.restoredText}>
                Your draft is back, as you left it.
              </Text>
              <Button kind="ghost" label="Start over" onPress={post.startOver} />
            </View>
          )}
          {step === 1 && <DetailsStep post={post} problemScroller={problemScroller} />}
          {step === 2 && <MediaStep post={post} onPickCategories={() => setPickerOpen(true)} />}
          {step === 3 && <TicketsStep post={post} problemScroller={problemScroller} />}
        </View>
      </ScrollView>
      <CategoryPickerModal
        visible={isPickerOpen}
        title="Event Categories"
        selected={form.selectedCategories}
        onConfirm={(selectedCategories) => set({ selectedCategories })}
        onClose={() => setPickerOpen(false)}
      />
    </Sheet>
  );
}

/**
 * Makes the back button return to the previous step before it closes the sheet. Each step needs its own
 * handler.
 */
function StepBackHandler({ step, onBack }: { step: number; onBack: () => void }) {
  // Step 1 activates neither handler, step 2 this one and step 3 both. From step 3, two presses of
  // back thus have a handler each before closing is the only thing left.
  useBackClose(step > 1, onBack);
  useBackClose(step > 2, onBack);
  // Draws nothing, as the component exists only to run the two hooks.
  return null;
}

/**
 * The restored row's negative bottom margin takes back part of the page's gap, which brings the
 * first step closer to it.
 */
const styles = StyleSheet.create({
  progress: { marginHorizontal: SPACING.lg, alignSelf: 'auto' },
  scroll: { flex: 1, marginTop: SPACING.sm },
  page: { padding: SPACING.lg, paddingTop: SPACING.sm, paddingBottom: 40, gap: SPACING.lg },
  restored: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, marginBottom: -SPACING.sm },
  restoredText: { flex: 1 },
});
