/*
 * Collects a new survey question, checks it and posts it. The form, its id and the local draft
 * belong together: each edit gives the form a new id, and the draft stores both, so a repeated
 * attempt with unchanged content sends the same id. Submitting goes through the check, a busy lock
 * and the write. Only a successful write clears the draft, tells the parent and closes the sheet;
 * after a failure everything stays in place for another try.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { changedFields } from '../../core/changedFields';
import { useBusy } from '../../core/hooks/useBusy';
import { useDraft } from '../../core/hooks/useDraft';
import { useFormProblem } from '../../core/hooks/useFormProblem';
import { useNow } from '../../core/hooks/useMinute';
import { newId } from '../../core/text/ids';
import { showToast } from '../../core/toast';
import { createSurvey } from '../../data/business/surveys';
import { isMinor } from '../../data/people/age';
import { haptics } from '../../device/haptics';
import { MessageBox } from '../../shell/session/MessageBox';
import { useAuth } from '../../shell/session/useAuth';
import { GUTTER, ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { ChipRow } from '../../ui/ChipRow';
import { FieldGroup } from '../../ui/form/FieldGroup';
import { IconButton } from '../../ui/IconButton';
import { Sheet } from '../../ui/overlay/Sheet';
import { TextField } from '../../ui/TextField';
import {
  EMPTY_SURVEY_FORM,
  findSurveyProblem,
  MAX_OPTION_LENGTH,
  MAX_OPTIONS,
  MAX_QUESTION_LENGTH,
  type SurveyForm,
  toSurveyRow,
} from './surveyForm';

/**
 * The keys are the values stored as the form's answer type. The constant assertion keeps them as
 * literal types, so the chips can't pass on some other string.
 */
const ANSWER_TYPES = [
  { key: 'single', label: 'One choice', icon: 'check-circle' },
  { key: 'multi', label: 'Multi choice', icon: 'check-square' },
  { key: 'text', label: 'Free text', icon: 'edit-3' },
] as const;

/**
 * After a successful post onCreated is called before onClose, so the parent can refresh its list
 * while the sheet is closing.
 */
interface SurveyComposerProps {
  userId: string;
  onClose: () => void;
  onCreated: () => void;
}

/** Form for a new question; it keeps a local draft. */
export function SurveyComposer({ userId, onClose, onCreated }: SurveyComposerProps) {
  const colors = useColors();
  // Minors can't ask free-text questions: strangers could write to them in the answers.
  const { profile } = useAuth();
  // Goes through the clock hook, so the age is judged against the current time and not fixed when
  // the form opens.
  const isYoung = useNow((now) => isMinor(profile, now));
  const [form, setForm] = useState(EMPTY_SURVEY_FORM);
  // Reuse the id for every retry, also after an app restart. A changed text gets a new id, or it would be
  // treated as a duplicate.
  const [id, setId] = useState(newId);
  // An empty string stands for no problem, here and in the result of the form check.
  const [problem, setProblem] = useFormProblem<string>('');
  const [isSaving, startSaving, endSaving] = useBusy();
  // Every edit passes through here, so none can keep the id of the earlier text. It merges into
  // the latest form, which lets callers name just the fields they change.
  const updateForm = (change: Partial<SurveyForm>) => {
    setForm((now) => ({ ...now, ...change }));
    setId(newId());
  };
  // Only fields that differ from the empty form are kept. An untouched form yields an empty draft,
  // without even the id, so opening the sheet and closing it leaves nothing behind to restore.
  const changes = changedFields(form, EMPTY_SURVEY_FORM);
  const { clearDraft } = useDraft(
    `draft:survey:${userId}`,
    () => (Object.keys(changes).length ? { ...changes, id } : {}),
    ({ id: draftId, ...draft }: Partial<SurveyForm> & { id?: string }) => {
      // The order matters: updateForm assigns a new id, and the draft's id must be set after it to
      // win. The other way round, a retry after a restart would go out under a different id.
      updateForm(draft);
      if (draftId) setId(draftId);
    },
  );
  const { question, answer_type, options, xp, days } = form;

  async function submit() {
    const newProblem = findSurveyProblem(form);
    // Set even when the check passes, since the empty string clears the message of an earlier
    // attempt.
    setProblem(newProblem);
    if (newProblem) return;
    // Refuses while a save is still running, so a second tap doesn't post again. The lock is taken
    // after the check, so an invalid form never holds it.
    if (!startSaving()) return;
    // The id is added to the row here and is the one kept in the draft. The current time is passed
    // in as the start from which the number of days counts.
    const isStored = await createSurvey(userId, { ...toSurveyRow(form, Date.now()), id });
    // Released before the result is looked at, so the button works again after a failure.
    endSaving();
    if (!isStored) return setProblem('Could not post the question. Please try again.');
    haptics.success();
    showToast('Question is live — answers drip in anonymously 🎉', 'success');
    // Without this the next opening would restore the question that was just posted.
    clearDraft();
    onCreated();
    onClose();
  }

  // A tap on the backdrop doesn't close this sheet, so typing isn't interrupted by accident.
  // Option fields use their index as key, because their text changes with each keystroke and can
  // be the same in two of them. They can be removed down to two and added up to the maximum.
  // Switching to free text hides the options but keeps them in the form, so they return when
  // switching back. XP and days stay text here and are converted on submitting.
  return (
    <Sheet
      title="New Question"
      caption="Keep it short — Ravazu answer in one tap."
      closeOnBackdrop={false}
      onClose={onClose}
      footer={
        <>
          <MessageBox error={problem} />
          <Button icon="send" label="GO LIVE" busy={isSaving} onPress={() => void submit()} />
        </>
      }
    >
      <View style={styles.form}>
        <TextField
          multiline
          counter
          label="Question"
          placeholder="e.g. Which genre should headline our next Yolv?"
          characterLimit={MAX_QUESTION_LENGTH}
          value={question}
          onChangeText={(text) => updateForm({ question: text })}
        />
        <FieldGroup label="Answer type">
          <ChipRow
            wrap
            label="Answer type"
            options={isYoung ? ANSWER_TYPES.filter(({ key }) => key !== 'text') : ANSWER_TYPES}
            value={answer_type}
            onChange={(answerType) => updateForm({ answer_type: answerType })}
          />
        </FieldGroup>
        {answer_type !== 'text' && (
          <FieldGroup label={`Options (2–${MAX_OPTIONS})`}>
            {options.map((option, index) => (
              <TextField
                key={index}
                hideLabel
                label={`Option ${index + 1}`}
                placeholder={`Option ${index + 1}`}
                characterLimit={MAX_OPTION_LENGTH}
                value={option}
                onChangeText={(text) =>
                  updateForm({
                    options: options.map((option, optionIndex) => (optionIndex === index ? text : option)),
                  })
                }
                end={
                  options.length > 2 && (
                    <IconButton
                      kind="plain"
                      icon="trash-2"
                      iconSize={18}
                      color={colors.muted}
                      label={`Remove option ${index + 1}`}
                      onPress={() =>
                        updateForm({ options: options.filter((_, optionIndex) => optionIndex !== index) })
                      }
                    />
                  )
                }
              />
            ))}
            {options.length < MAX_OPTIONS && (
              <Button
                kind="ghost"
                icon="plus-circle"
                label="Add option"
                onPress={() => updateForm({ options: [...options, ''] })}
                style={styles.more}
              />
            )}
          </FieldGroup>
        )}
        <View style={styles.row}>
          <TextField
            label="Thank-you XP (0–50)"
            placeholder="5"
            inputMode="numeric"
            maxLength={2}
            value={xp}
            onChangeText={(text) => updateForm({ xp: text })}
            style={styles.half}
          />
          <TextField
            label="Runs for (days)"
            placeholder="14"
            inputMode="numeric"
            maxLength={3}
            value={days}
            onChangeText={(text) => updateForm({ days: text })}
            style={styles.half}
          />
        </View>
      </View>
    </Sheet>
  );
}

/**
 * The two number fields share the row equally; the zero minimum width lets them shrink on narrow
 * screens.
 */
const styles = StyleSheet.create({
  form: { gap: GUTTER, paddingBottom: SPACING.sm },
  more: { alignSelf: 'flex-start' },
  row: { flexDirection: 'row', gap: ROW_GAP },
  half: { flex: 1, minWidth: 0 },
});
