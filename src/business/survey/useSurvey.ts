import { useEffect, useState } from 'react';
import { useDraft } from '../../core/hooks/useDraft';
import { tell } from '../../core/tell';
import { getNextSurvey, type Survey, submitSurveyResponse } from '../../data/business/surveys';
import { useRead } from '../../data/kit/useRead';
import { haptics } from '../../device/haptics';
import { useAuth } from '../../shell/session/useAuth';

const THANKS_MS = 1600;

/** The question that waits for somebody, until it is answered or put off. */
export function useSurvey(userId: string) {
  const { profile } = useAuth();
  const { value } = useRead(userId, () => getNextSurvey(profile ?? {}));
  const survey: Survey | null = value ?? null;
  const [stage, setStage] = useState<'asked' | 'sending' | 'thanked' | 'gone'>('asked');
  const [picks, setPicks] = useState<string[]>([]);
  const [text, setText] = useState('');
  const { clearDraft } = useDraft(
    survey?.answer_type === 'text' ? `draft:answer:${survey.id}:${userId}` : null,
    () => ({ text }),
    (kept: { text?: string }) => setText(kept.text ?? ''),
  );

  useEffect(() => {
    if (stage !== 'thanked') return;
    const timer = setTimeout(() => setStage('gone'), THANKS_MS);
    return () => clearTimeout(timer);
  }, [stage]);

  async function send(answer: string[]) {
    if (!survey || stage !== 'asked') return;
    setStage('sending');
    const result = await submitSurveyResponse(survey.id, userId, answer);
    setStage(result === 'stored' ? 'thanked' : result === 'closed' ? 'gone' : 'asked');
    if (result === 'closed') return tell('This question has just closed.');
    if (result === 'failed') return tell('Your answer was not sent. Please try again.', 'error');
    haptics.success();
    clearDraft();
  }

  return {
    survey: stage === 'gone' ? null : survey,
    stage,
    picks,
    text,
    setText,
    send: (answer: string[]) => void send(answer),
    /** Where one answer is enough, it goes out at once. */
    pick(option: string) {
      if (survey?.answer_type !== 'single')
        return setPicks(picks.includes(option) ? picks.filter((one) => one !== option) : [...picks, option]);
      setPicks([option]);
      void send([option]);
    },
    skip() {
      if (survey) void submitSurveyResponse(survey.id, userId, [], { skipped: true });
      clearDraft();
      setStage('gone');
    },
  };
}
