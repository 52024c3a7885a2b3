import { useEffect, useState } from 'react';
import { useDraft } from '../../core/hooks/useDraft';
import { tell } from '../../core/tell';
import { getNextSurvey, type Survey, submitSurveyResponse } from '../../data/business/surveys';
import { useRead } from '../../data/kit/useRead';
import { haptics } from '../../device/haptics';
import { useAuth } from '../../shell/session/useAuth';
import { useReturns } from '../../ui/useReturns';

const THANKS_MS = 1600;

/** The next open question for the user, refetched when the app resumes; null when there is none. */
export function useNextSurvey(userId: string): Survey | null {
  const { profile } = useAuth();
  const { value } = useRead(userId, () => getNextSurvey(profile ?? {}), String(useReturns()));
  return value ?? null;
}

/** The user's response to one question. Use it in a component keyed by the question's id. */
export function useSurveyResponse(survey: Survey, userId: string) {
  const [stage, setStage] = useState<'asked' | 'sending' | 'thanked' | 'gone'>('asked');
  const [picks, setPicks] = useState<string[]>([]);
  const [text, setText] = useState('');
  const { clearDraft } = useDraft(
    survey.answer_type === 'text' ? `draft:answer:${survey.id}:${userId}` : null,
    () => ({ text }),
    (kept: { text?: string }) => setText(kept.text ?? ''),
  );

  useEffect(() => {
    if (stage !== 'thanked') return;
    const timer = setTimeout(() => setStage('gone'), THANKS_MS);
    return () => clearTimeout(timer);
  }, [stage]);

  async function send(answer: string[]) {
    if (stage !== 'asked') return;
    setStage('sending');
    const result = await submitSurveyResponse(survey.id, userId, answer);
    setStage(result === 'stored' ? 'thanked' : result === 'closed' ? 'gone' : 'asked');
    if (result === 'closed') return tell('This question has just closed.');
    if (result === 'failed') return tell('Your answer was not sent. Please try again.', 'error');
    haptics.success();
    clearDraft();
  }

  return {
    stage,
    picks,
    text,
    setText,
    send: (answer: string[]) => void send(answer),
    /** Where one answer is enough, it goes out at once. */
    pick(option: string) {
      if (survey.answer_type !== 'single')
        return setPicks(picks.includes(option) ? picks.filter((one) => one !== option) : [...picks, option]);
      setPicks([option]);
      void send([option]);
    },
    skip() {
      void submitSurveyResponse(survey.id, userId, [], { skipped: true });
      clearDraft();
      setStage('gone');
    },
  };
}
