/*
 * Drives a sheet that signs a user in or creates an account, and holds the typed fields, the
 * selected form, the step and the message to show. A sign-up goes from the account data in step 1
 * to the profile in step 2, and to a third step only if the username was lost while the account
 * was being created. The handlers check the input first, and those that run under the busy guard
 * ignore taps until their work ends. Errors and successes share one message, so a new one replaces
 * the other.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { useBusy } from '../../core/hooks/useBusy';
import { useUnmountSignal } from '../../core/hooks/useUnmountSignal';
import { IS_BIRTHDAY_REQUIRED } from '../../core/settings/minAge';
import { onSignOut } from '../../core/store/userSession';
import { showToast } from '../../core/toast';
import {
  type CreatedAccount,
  changeUsername,
  isUsernameTaken,
  mayHaveAccount,
  requestPasswordReset,
  signIn,
  signUp,
} from './account';
import {
  accountProblem,
  isValidEmail,
  isValidUsername,
  normalizeUsername,
  profileProblem,
  signInProblem,
  USERNAME_RULE,
} from './accountRules';
import { knownDevice } from './knownDevice';
import { submitBirthday } from './submitBirthday';
import { useAuth } from './useAuth';

export type SignInMode = 'signin' | 'signup';
/** `handle`: another user has just taken the username, so the new account needs another one. */
export type SignInStep = 1 | 2 | 'handle';

const SWITCH_MS = 250;
const BURST_MS = 1200;

/**
 * Kept outside the hook, so a sheet that is opened again starts with the last choice. The reset on
 * sign-out keeps it from the next user.
 */
let wantsEmailLast = false;
onSignOut(() => {
  wantsEmailLast = false;
});

const EMPTY_FIELDS = {
  email: '',
  password: '',
  username: '',
  name: '',
  city: '',
  gender: '',
  day: '',
  month: '',
  year: '',
  interests: [] as string[],
  confirmLater: true,
};

/** Returns the reason why the sign-up for events with an age limit asks for the birthday. */
export const ageLimitText = (minAge: number) => `Events for ages ${minAge} and up ask for it.`;

export type SignInFields = typeof EMPTY_FIELDS & { wantsEmail: boolean };

interface SignInOptions {
  /** Starts with the sign-up, even if this device has an account. */
  isNew?: boolean;
  /**
   * The age limit of the event that the user wants to join. Without a birthday, the RSVP would be refused.
   */
  minAge?: number;
}

/** Provides the state and actions of the sign-in sheet. */
export function useSignIn(onClose: () => void, { isNew = false, minAge = 0 }: SignInOptions = {}) {
  const { user, refreshProfile, updateProfile } = useAuth();
  const userId = user?.id;
  const [fields, setFields] = useState<SignInFields>(() => ({ ...EMPTY_FIELDS, wantsEmail: wantsEmailLast }));
  const [mode, setMode] = useState<SignInMode>(() =>
    isNew || !knownDevice.hasAccount() ? 'signup' : 'signin',
  );
  const [nextMode, setNextMode] = useState<SignInMode | null>(null);
  const [step, setStep] = useState<SignInStep>(1);
  const [busy, startWork, endWork] = useBusy();
  const [message, setMessage] = useState({ error: '', success: '' });
  const [isKnown, setKnown] = useState(false);
  const [burst, setBurst] = useState(0);
  const [createdAccount, setCreatedAccount] = useState<CreatedAccount | null>(null);
  const whileOpen = useUnmountSignal();

  // Also withdraws the sign-in offer for a known email, so a caller that wants the offer must set
  // it after this call.
  const fail = (error: string) => {
    setMessage({ error, success: '' });
    setKnown(false);
  };
  const clear = () => fail('');

  const set = (changes: Partial<SignInFields>) => {
    if (changes.wantsEmail !== undefined) wantsEmailLast = changes.wantsEmail;
    setFields((now) => ({ ...now, ...changes }));
  };

  useEffect(() => {
    if (!nextMode) return;
    const timer = setTimeout(() => {
      setMode(nextMode);
      setNextMode(null);
    }, SWITCH_MS);
    // A further tap within the 250 ms cancels the pending switch, so only the last selected form
    // appears.
    return () => clearTimeout(timer);
  }, [nextMode]);

  // The user may sign in elsewhere, for example through an email link in another tab.
  const onSignedIn = useEffectEvent(() => busy || createdAccount || onClose());
  // Runs when the user id changes, but reads the latest busy state and account. While a handler is
  // busy, or a new account still needs its username, the sheet stays open and that flow closes it.
  useEffect(() => void (userId && onSignedIn()), [userId]);

  const switchMode = (next: SignInMode) => {
    clear();
    setStep(1);
    // Tapping the current form's tab cancels a pending switch: from "signin", a tap on "signup"
    // and a quick tap back leave the sign-in form in place.
    setNextMode(next === mode ? null : next);
  };

  /** Runs `work` with a busy state, and ignores further taps meanwhile. */
  const run = async (work: () => Promise<void>) => {
    clear();
    if (!startWork()) return;
    await work();
    endWork();
  };

  const enter = () => {
    const problem = signInProblem(fields);
    if (problem) return fail(problem);
    return run(async () => {
      const refusal = await signIn(fields.email, fields.password);
      if (refusal) return fail(refusal);
      // The user may have closed the sheet during the request. The toast appears either way,
      // because the sign-in has succeeded.
      if (!whileOpen().aborted) onClose();
      setTimeout(() => showToast('Welcome back! 👑', 'success'), 300);
    });
  };

  const forgotPassword = async () => {
    const email = fields.email.trim();
    if (!isValidEmail(email)) return fail('Type your email above first, then tap "Forgot password" again.');
    clear();
    const refusal = await requestPasswordReset(email);
    if (refusal) return fail(refusal);
    setMessage({ error: '', success: `If an account exists for ${email}, a reset link is on its way.` });
  };

  const continueSignUp = () => {
    const problem = accountProblem(fields);
    if (problem) return fail(problem);
    return run(async () => {
      const username = normalizeUsername(fields.username);
      // If the email may have an account, the username isn't looked up: it could be that account's
      // own, and "taken" would mislead its owner.
      if (!(await mayHaveAccount(fields.email)) && (await isUsernameTaken(username)))
        return fail(`@${username} is taken — try another username.`);
      set({ username });
      setStep(2);
    });
  };

  const finish = (toast: string, type: 'success' | 'info', duration?: number) => {
    setBurst(Date.now());
    // This timer is set before the one of the returned promise and has the same length, so the
    // sheet closes before the busy state ends.
    setTimeout(() => {
      if (!whileOpen().aborted) onClose();
      showToast(toast, type, duration);
    }, BURST_MS);
    // Keeps the button disabled until the sheet is closed.
    return new Promise<void>((resolve) => setTimeout(resolve, BURST_MS));
  };

  const welcome = ({ isMailed }: CreatedAccount) => {
    if (!isMailed) return finish('Welcome to Dav Orozo! 🎉', 'success');
    const next = fields.confirmLater
      ? "Confirmation email sent — confirm whenever you're ready."
      : 'Check your inbox to confirm your email.';
    return finish(`Welcome to Dav Orozo! 🎉 ${next}`, 'success', 6000);
  };

  const create = () => {
    const problem = accountProblem(fields) ?? profileProblem(fields);
    if (problem) return fail(problem);
    // Comes after the other checks because it can store a refusal that lasts a day. A form with
    // another problem never gets that far.
    const birthday = submitBirthday([fields.day, fields.month, fields.year], new Date());
    if ('problem' in birthday) return fail(birthday.problem);
    if (minAge && !birthday.birth_date) return fail(`Please enter your birthday. ${ageLimitText(minAge)}`);
    return run(async () => {
      const result = await signUp({ ...fields, ...birthday });
      if ('problem' in result) {
        fail(result.problem);
        return setKnown(result.isKnown);
      }
      knownDevice.remember();
      const { signedIn, handle } = result;
      const requestedUsername = normalizeUsername(fields.username);
      // Ignores case: "Lebo" requested and "lebo" received is no loss, but any other handle is.
      const isUsernameLost = handle.toLowerCase() !== requestedUsername.toLowerCase();
      // Another username can be chosen only with a session and an open sheet. Otherwise the
      // account keeps the handle it got, and the toast below names it.
      if (isUsernameLost && signedIn && !whileOpen().aborted) {
        // Besides storing the account for the last step, this keeps the sheet open once the busy
        // state ends.
        setCreatedAccount(result);
        set({ username: '' });
        setStep('handle');
        return fail(`@${requestedUsername} was taken a moment ago.`);
      }
      if (isUsernameLost)
        showToast(`@${requestedUsername} was taken a moment ago. You start as @${handle}.`, 'warning', 8000);
      if (signedIn) return welcome(result);
      return finish('Account created! 📧 Check your inbox and confirm your email to sign in.', 'info', 6000);
    });
  };

  /**
   * Finishes the sign-up with this username. The profile shows it as the name if the user has entered none.
   */
  const finishWithUsername = async (account: CreatedAccount, handle: string) => {
    // A name of spaces counts as none, so the handle is then stored as the display name. With a
    // real name, reading the profile again is enough.
    if (fields.name.trim()) await refreshProfile();
    else await updateProfile({ display_name: handle });
    return welcome(account);
  };

  const saveHandle = () => {
    if (!createdAccount) return;
    if (!isValidUsername(fields.username)) return fail(USERNAME_RULE);
    return run(async () => {
      const refusal = await changeUsername(createdAccount.userId, fields.username);
      // After a refusal the step stays open with the reason, so the user can try another username
      // or keep the given one.
      return refusal ? fail(refusal) : finishWithUsername(createdAccount, normalizeUsername(fields.username));
    });
  };

  return {
    fields,
    set,
    minAge,
    needsBirthday: IS_BIRTHDAY_REQUIRED || minAge > 0,
    mode,
    /** The selected tab. Its form appears a moment later. */
    tab: nextMode ?? mode,
    step,
    busy,
    message,
    /** The email already has an account, so offer the sign-in. */
    isKnown,
    burst,
    madeHandle: createdAccount?.handle,
    switchMode,
    // Leaves the fields as they are, so nothing has to be typed again.
    back() {
      clear();
      setStep(1);
    },
    enter,
    forgotPassword,
    continueSignUp,
    create,
    saveHandle,
    // Needs no username change, because the account already has this handle. Before an account is
    // created, it does nothing.
    keepHandle: () => createdAccount && run(() => finishWithUsername(createdAccount, createdAccount.handle)),
  };
}

export type SignInForm = ReturnType<typeof useSignIn>;
