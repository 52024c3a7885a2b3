/*
 * Shows one community question at a time and collects the user's answer. The outer component picks
 * the survey; the inner one renders it according to the stage that the response hook reports:
 * nothing, a thank-you line, or the question with its controls. Free text, single choice and
 * multiple choice differ in how an answer is sent, but share the frame, the report action and the
 * way to skip.
 */
import { StyleSheet, View } from 'react-native';
import type { Survey } from '../../data/business/surveys';
import { openReport } from '../../shell/screens';
import { DURATION, GUTTER, RADIUS, SIGNAL_COLORS, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { FadeInView } from '../../ui/motion/FadeInView';
import { Pill } from '../../ui/Pill';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { useNextSurvey, useSurveyResponse } from './useSurvey';

/**
 * Applied twice below: as the limit of the text field and as a condition of the send button.
 */
const MAX_ANSWER_LENGTH = 280;

/** Shows the next survey question for the user. */
export default function SurveyCard({ userId }: { userId: string }) {
  // Without a next survey the component renders nothing. The key ties the inner state to one
  // survey: when the id changes, React mounts a new question, so the picks and text of the
  // previous one can't carry over.
  const survey = useNextSurvey(userId);
  return survey && <SurveyQuestion key={survey.id} survey={survey} userId={userId} />;
}

function SurveyQuestion({ survey, userId }: { survey: Survey; userId: string }) {
  const colors = useColors();
  // The hook owns the whole response, from picks and text to the stage. This component holds no
  // state of its own and just passes on what the user does.
  const { stage, picks, text, setText, send, pick, skip } = useSurveyResponse(survey, userId);
  if (stage === 'gone') return null;
  const { id, question, answer_type, options, reward_xp } = survey;
  // While sending, the choices are disabled and the send buttons show as busy, so the answer on
  // screen stays the one being sent.
  const isSending = stage === 'sending';
  // An array, so the thank-you view can append its row layout to the same card. Later styles win
  // over earlier ones.
  const box = [styles.card, { backgroundColor: colors.surface, borderColor: colors.edgeTop }];

  // Replaces the question after an answer. The status role lets screen readers announce the
  // change. A reward of 5 reads "Answered — +5 XP 🎉", while a reward of 0 leaves the XP part out.
  if (stage === 'thanked')
    return (
      <View role="status" style={[...box, styles.thanks]}>
        <Icon name="check-circle" size={20} color={colors.ink(SIGNAL_COLORS.success)} />
        <Text variant="row">{`Answered${reward_xp > 0 ? ` — +${reward_xp} XP` : ''} 🎉`}</Text>
      </View>
    );

  // Free text is sent as a list with one trimmed entry, so send takes the same shape as for
  // choices. Blank text can't be sent, and the length is checked after trimming, so outer spaces
  // don't count there. A single choice has no send button: its pills call pick and nothing else.
  // With multiple choice the button appears from the first pick and shows a count from the second,
  // so three picks read "Send (3)".
  return (
    <FadeInView duration={DURATION.base} direction="none" style={box}>
      <View style={styles.top}>
        <PressableScale
          accessibilityLabel="Community question. Report it"
          hitSlop={12}
          onPress={() => openReport('question', id)}
          style={styles.tag}
        >
          <Icon name="message-square" size={14} color="muted" />
          <Text variant="over">Community Question</Text>
          <Icon name="more-horizontal" size={14} color="muted" />
        </PressableScale>
        {reward_xp > 0 && (
          <Text variant="label" color={colors.ink(SIGNAL_COLORS.warning)}>{`+${reward_xp} XP`}</Text>
        )}
      </View>
      <Text variant="cardTitle">{question}</Text>
      {answer_type === 'text' ? (
        <View style={styles.writing}>
          <TextField
            multiline
            hideLabel
            label="Your answer"
            placeholder="Type your answer…"
            characterLimit={MAX_ANSWER_LENGTH}
            value={text}
            onChangeText={setText}
            style={styles.field}
          />
          <IconButton
            kind="solid"
            icon="send"
            label="Send answer"
            busy={isSending}
            disabled={!text.trim() || text.trim().length > MAX_ANSWER_LENGTH}
            color={text.trim() ? undefined : colors.fillStrong}
            onPress={() => send([text.trim()])}
          />
        </View>
      ) : (
        <View role="group" aria-label={question} style={styles.options}>
          {options.map((option) => (
            <Pill
              key={option}
              soft
              role={answer_type === 'multi' ? 'checkbox' : 'button'}
              label={option}
              selected={picks.includes(option)}
              disabled={isSending}
              onPress={() => pick(option)}
              style={styles.option}
            />
          ))}
        </View>
      )}
      <View style={styles.foot}>
        <Button kind="ghost" color={colors.muted} label="Not now" onPress={skip} />
        {answer_type === 'multi' && picks.length > 0 && (
          <Button
            kind="small"
            label={picks.length > 1 ? `Send (${picks.length})` : 'Send'}
            busy={isSending}
            onPress={() => send(picks)}
          />
        )}
      </View>
    </FadeInView>
  );
}

/**
 * The footer has a minimum height, so the card doesn't jump when the send button appears after the
 * first pick. The option's radius of 22 is half its minimum height of 44, which gives it round
 * ends.
 */
const styles = StyleSheet.create({
  card: { marginTop: GUTTER, gap: SPACING.md, borderWidth: 1, borderRadius: RADIUS.card, padding: GUTTER },
  thanks: { flexDirection: 'row', alignItems: 'center' },
  top: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  tag: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  options: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
  option: { minHeight: 44, borderRadius: 22, paddingHorizontal: 18 },
  writing: { flexDirection: 'row', alignItems: 'flex-end', gap: SPACING.sm },
  field: { flex: 1, minWidth: 0 },
  foot: { minHeight: 44, flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
});
