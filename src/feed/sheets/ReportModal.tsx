import { useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { excessLengthText, MAX_LENGTHS } from '../../core/text/limits';
import { REPORT_REASONS, REPORT_TARGETS } from '../../data/people/reportManager';
import { sendReport } from '../../data/people/reportOutbox';
import { openSignIn, type ScreenProps } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { EmptyState } from '../../ui/EmptyState';
import { InlineError } from '../../ui/InlineError';
import { Sheet } from '../../ui/overlay/Sheet';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';

/** Lets the user report an event, a person or other content to the moderators. */
export default function ReportModal({ targetId, targetType = 'event', onClose }: ScreenProps<'report'>) {
  const userId = useAuth().user?.id;
  const [reason, setReason] = useState<string | null>(null);
  const [details, setDetails] = useState('');
  const [failureReason, setFailureReason] = useState('');
  const [state, setState] = useState<'form' | 'sending' | 'waiting' | 'failed' | 'done'>('form');
  const unsubscribe = useRef(() => {});
  useEffect(() => () => unsubscribe.current(), []);
  const title = `Report ${REPORT_TARGETS[targetType]}`;

  const submit = () => {
    if (!reason) return;
    if (!userId) return void openSignIn();
    setState('sending');
    const report = { targetId, targetType, reason, details };
    unsubscribe.current();
    unsubscribe.current = sendReport(userId, report, (reportStatus) => {
      if (reportStatus === 'waiting') return setState('waiting');
      setState(reportStatus === 'stored' ? 'done' : 'failed');
      if (reportStatus !== 'stored') setFailureReason(reportStatus.refusal);
    });
  };

  if (state === 'done' || state === 'waiting') {
    const statusText =
      state === 'done'
        ? {
            icon: 'check',
            title: 'Report Submitted',
            message: 'Thank you. Our team will review this and take action if needed.',
          }
        : {
            icon: 'clock',
            title: 'Not sent yet',
            message: 'Your report will be sent once you are connected, even if you close this.',
          };
    return (
      <Sheet label={title} onClose={onClose} footer={<Button label="Done" onPress={onClose} />}>
        <EmptyState {...statusText} />
      </Sheet>
    );
  }
  return (
    <Sheet
      title={title}
      onClose={onClose}
      closeOnBackdrop={!details}
      isUnsaved={!!details && state !== 'sending'}
      footer={
        <>
          {state === 'failed' && <InlineError title={`Your report was not sent. ${failureReason}`} />}
          <Button
            kind="danger"
            icon="flag"
            label="Submit Report"
            disabled={!reason || !!excessLengthText(details, MAX_LENGTHS['reports.details'])}
            busy={state === 'sending'}
            onPress={submit}
          />
        </>
      }
    >
      <Text variant="over">Select a reason</Text>
      <View role="radiogroup" aria-label="Select a reason" style={styles.reasons}>
        {REPORT_REASONS.map((text) => (
          <ReasonRow key={text} text={text} isSelected={text === reason} onPress={() => setReason(text)} />
        ))}
      </View>
      <TextField
        multiline
        counter
        hideLabel
        label="Additional details (optional)"
        placeholder="Additional details (optional)"
        characterLimit={MAX_LENGTHS['reports.details']}
        value={details}
        onChangeText={setDetails}
      />
    </Sheet>
  );
}

function ReasonRow({
  text,
  isSelected,
  onPress,
}: {
  text: string;
  isSelected: boolean;
  onPress: () => void;
}) {
  const colors = useColors();
  return (
    <PressableScale
      accessibilityRole="radio"
      accessibilityLabel={text}
      accessibilityState={{ checked: isSelected }}
      haptic="select"
      scaleTo={0.98}
      onPress={onPress}
      style={[
        styles.reason,
        {
          backgroundColor: isSelected ? colors.tint : colors.fill,
          borderColor: isSelected ? colors.tintLine : 'transparent',
        },
      ]}
    >
      <View style={[styles.radio, { borderColor: isSelected ? colors.primary : colors.muted }]}>
        {isSelected && <View style={[styles.mark, { backgroundColor: colors.primary }]} />}
      </View>
      <Text variant="row" color={isSelected ? 'primaryInk' : 'text'}>
        {text}
      </Text>
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  reasons: { gap: SPACING.sm, paddingTop: SPACING.sm, paddingBottom: SPACING.md },
  reason: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: SPACING.md,
    borderRadius: 14,
    borderWidth: 1,
  },
  radio: {
    width: 20,
    height: 20,
    borderRadius: 10,
    borderWidth: 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
  mark: { width: 10, height: 10, borderRadius: 5 },
});
