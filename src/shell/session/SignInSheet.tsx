import { StyleSheet, View } from 'react-native';
import { ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { GlitterBurst } from '../../ui/effects/GlitterBurst';
import { MotionView } from '../../ui/motion/MotionView';
import { useFadeStyle } from '../../ui/motion/useFadeStyle';
import { useBackClose } from '../../ui/overlay/backStack';
import { Sheet } from '../../ui/overlay/Sheet';
import { SegmentedControl } from '../../ui/SegmentedControl';
import { Text } from '../../ui/Text';
import type { ScreenProps } from '../screens';
import { AboutFields } from './AboutFields';
import { AccountFields } from './AccountFields';
import { MessageBox } from './MessageBox';
import { NewUsernameFields } from './NewUsernameFields';
import { TermsNote } from './TermsNote';
import { type SignInForm, type SignInMode, useSignIn } from './useSignIn';

const TABS: { key: SignInMode; label: string }[] = [
  { key: 'signin', label: 'Sign in' },
  { key: 'signup', label: 'Sign up' },
];

/** Sign-in, sign-up in two steps, and password recovery. */
export default function SignInSheet({ reason, isNew, minAge, onClose }: ScreenProps<'signIn'>) {
  const form = useSignIn(onClose, { isNew, minAge });
  const { mode, step, tab } = form;
  const title = mode === 'signin' ? '👑 Welcome back' : '⚡ Create your account';
  const isLong = mode === 'signup' && step === 2;
  const fading = useFadeStyle(tab === mode);
  useBackClose(isLong, form.back);

  return (
    <Sheet
      kind="dialog"
      width={358}
      title={title}
      closeOnBackdrop={false}
      step={step}
      onClose={onClose}
      footer={
        isLong && (
          <>
            <MessageBox {...form.message} />
            {form.isKnown && (
              <Button
                kind="secondary"
                label="Sign in with this email"
                onPress={() => form.switchMode('signin')}
                wide
              />
            )}
            <TermsNote />
            <Action form={form} />
          </>
        )
      }
    >
      {!!reason && step === 1 && (
        <Text variant="caption" style={styles.reason}>
          {mode === 'signup' ? reason.replace(/^Sign in\b/, 'Sign up') : reason}
        </Text>
      )}
      {step === 1 && (
        <SegmentedControl items={TABS} value={tab} onChange={form.switchMode} style={styles.tabs} />
      )}
      <MotionView style={[styles.form, fading]}>
        {mode === 'signup' && step !== 'handle' && <Steps step={step} isOptional={!form.needsBirthday} />}
        {step === 1 && <AccountFields form={form} />}
        {step === 2 && <AboutFields form={form} />}
        {step === 'handle' && <NewUsernameFields form={form} />}
        {isLong ? (
          // Not in the footer: above the keyboard of a small phone, the fields need that room.
          <Text variant="caption" center>
            {form.needsBirthday
              ? 'Everything on this step but your birthday is optional.'
              : "Everything on this step is optional — tap “Create account” whenever you're ready."}
          </Text>
        ) : (
          <>
            <MessageBox {...form.message} />
            <Action form={form} />
          </>
        )}
        {step === 'handle' ? (
          <Button
            kind="ghost"
            label={`Keep @${form.madeHandle}`}
            disabled={form.busy}
            onPress={form.keepHandle}
          />
        ) : (
          <ModeSwitch form={form} />
        )}
      </MotionView>
    </Sheet>
  );
}

function Steps({ step, isOptional }: { step: 1 | 2; isOptional: boolean }) {
  const colors = useColors();
  return (
    <View style={styles.steps}>
      {[1, 2].map((stepNumber) => (
        <View
          key={stepNumber}
          style={[
            styles.dot,
            stepNumber === step && styles.dotNow,
            { backgroundColor: stepNumber <= step ? colors.primary : colors.fillStrong },
          ]}
        />
      ))}
      <Text variant="caption" style={styles.stepText}>
        {step === 1
          ? 'Step 1 of 2 — the essentials'
          : `Step 2 of 2 — make it yours${isOptional ? ' (all optional)' : ''}`}
      </Text>
    </View>
  );
}

function Action({ form }: { form: SignInForm }) {
  const [label, act] =
    form.mode === 'signin'
      ? ['Sign in', form.enter]
      : form.step === 1
        ? ['Continue', form.continueSignUp]
        : form.step === 2
          ? ['Create account', form.create]
          : ['Save username', form.saveHandle];
  return (
    <View>
      <Button
        label={label}
        icon={form.mode === 'signup' && form.step === 1 ? 'arrow-right' : undefined}
        iconAt="end"
        busy={form.busy}
        onPress={act}
        wide
      />
      <GlitterBurst trigger={form.burst} size={320} count={26} />
    </View>
  );
}

function ModeSwitch({ form }: { form: SignInForm }) {
  const signingIn = form.mode === 'signin';
  return (
    <View style={styles.other}>
      <Text color="muted">{signingIn ? 'New here?' : 'Already have an account?'}</Text>
      <Button
        kind="ghost"
        label={signingIn ? 'Create an account' : 'Sign in'}
        onPress={() => form.switchMode(signingIn ? 'signup' : 'signin')}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  reason: { marginBottom: ROW_GAP },
  tabs: { marginBottom: SPACING.md },
  form: { gap: SPACING.md },
  steps: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  dot: { width: 8, height: 8, borderRadius: 4 },
  dotNow: { width: 24 },
  stepText: { marginLeft: SPACING.xs, flexShrink: 1 },
  other: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'center' },
});
