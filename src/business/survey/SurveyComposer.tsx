import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { changesOf } from '../../core/changesOf';
import { useBusy } from '../../core/hooks/useBusy';
import { useDraft } from '../../core/hooks/useDraft';
import { useFault } from '../../core/hooks/useFault';
import { useNow } from '../../core/hooks/useMinute';
import { tell } from '../../core/tell';
import { newId } from '../../core/text/ids';
import { createSurvey } from '../../data/business/surveys';
import { isMinor } from '../../data/people/age';
import { haptics } from '../../device/haptics';
import { MessageBox } from '../../shell/session/MessageBox';
import { useAuth } from '../../shell/session/useAuth';
import { GUTTER, ROW_GAP, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { ChipRow } from '../../ui/ChipRow';
import { Group } from '../../ui/form/Group';
import { IconButton } from '../../ui/IconButton';
import { Sheet } from '../../ui/overlay/Sheet';
import { TextField } from '../../ui/TextField';
import {
  EMPTY_SURVEY,
  faultOf,
  MOST_OPTION,
  MOST_OPTIONS,
  MOST_QUESTION,
  rowOf,
  type SurveyForm,
} from './surveyForm';

const ANSWER_TYPES = [
  { key: 'single', label: 'One choice', icon: 'check-circle' },
  { key: 'multi', label: 'Multi choice', icon: 'check-square' },
  { key: 'text', label: 'Free text', icon: 'edit-3' },
] as const;

interface SurveyComposerProps {
  userId: string;
  onClose: () => void;
  onAsked: () => void;
}

/** Where a question is written. Half of one is still there the next time. */
export function SurveyComposer({ userId, onClose, onAsked }: SurveyComposerProps) {
  const roles = useRoles();
  // No stranger's words reach a child.
  const { profile } = useAuth();
  const isYoung = useNow((now) => isMinor(profile, now));
  const [form, setForm] = useState(EMPTY_SURVEY);
  // The same one with each attempt, also after the app was closed: it may have arrived after all. Other words are another
  // question, which the one that arrived must not swallow.
  const [id, setId] = useState(newId);
  const [fault, setFault] = useFault<string>('');
  const [isSaving, startSaving, endSaving] = useBusy();
  const put = (change: Partial<SurveyForm>) => {
    setForm((now) => ({ ...now, ...change }));
    setId(newId());
  };
  const changes = changesOf(form, EMPTY_SURVEY);
  const { clearDraft } = useDraft(
    `draft:survey:${userId}`,
    () => (Object.keys(changes).length ? { ...changes, id } : {}),
    ({ id: kept, ...typed }: Partial<SurveyForm> & { id?: string }) => {
      put(typed);
      if (kept) setId(kept);
    },
  );
  const { question, answer_type, options, xp, days } = form;

  async function ask() {
    const wrong = faultOf(form);
    setFault(wrong);
    if (wrong) return;
    if (!startSaving()) return;
    const isStored = await createSurvey(userId, { ...rowOf(form, Date.now()), id });
    endSaving();
    if (!isStored) return setFault('Could not ask the question. Please try again.');
    haptics.success();
    tell('Question is live — answers drip in anonymously 🎉', 'success');
    clearDraft();
    onAsked();
    onClose();
  }

  return (
    <Sheet
      title="New Question"
      caption="Keep it short — Ravazu answer in one tap."
      closeOnVeil={false}
      onClose={onClose}
      footer={
        <>
          <MessageBox error={fault} />
          <Button icon="send" label="GO LIVE" busy={isSaving} onPress={() => void ask()} />
        </>
      }
    >
      <View style={styles.form}>
        <TextField
          multiline
          counter
          label="Question"
          placeholder="e.g. Which genre should headline our next Yolv?"
          most={MOST_QUESTION}
          value={question}
          onChangeText={(text) => put({ question: text })}
        />
        <Group label="Answer type">
          <ChipRow
            wrap
            label="Answer type"
            options={isYoung ? ANSWER_TYPES.filter(({ key }) => key !== 'text') : ANSWER_TYPES}
            value={answer_type}
            onChange={(chosen) => put({ answer_type: chosen })}
          />
        </Group>
        {answer_type !== 'text' && (
          <Group label={`Options (2–${MOST_OPTIONS})`}>
            {options.map((option, at) => (
              <TextField
                key={at}
                hideLabel
                label={`Option ${at + 1}`}
                placeholder={`Option ${at + 1}`}
                most={MOST_OPTION}
                value={option}
                onChangeText={(text) =>
                  put({ options: options.map((one, nth) => (nth === at ? text : one)) })
                }
                end={
                  options.length > 2 && (
                    <IconButton
                      kind="plain"
                      icon="trash-2"
                      iconSize={18}
                      color={roles.muted}
                      label={`Remove option ${at + 1}`}
                      onPress={() => put({ options: options.filter((_, nth) => nth !== at) })}
                    />
                  )
                }
              />
            ))}
            {options.length < MOST_OPTIONS && (
              <Button
                kind="ghost"
                icon="plus-circle"
                label="Add option"
                onPress={() => put({ options: [...options, ''] })}
                style={styles.more}
              />
            )}
          </Group>
        )}
        <View style={styles.row}>
          <TextField
            label="Thank-you XP (0–50)"
            placeholder="5"
            inputMode="numeric"
            maxLength={2}
            value={xp}
            onChangeText={(text) => put({ xp: text })}
            style={styles.half}
          />
          <TextField
            label="Runs for (days)"
            placeholder="14"
            inputMode="numeric"
            maxLength={3}
            value={days}
            onChangeText={(text) => put({ days: text })}
            style={styles.half}
          />
        </View>
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  form: { gap: GUTTER, paddingBottom: SPACING.sm },
  more: { alignSelf: 'flex-start' },
  row: { flexDirection: 'row', gap: ROW_GAP },
  half: { flex: 1, minWidth: 0 },
});
