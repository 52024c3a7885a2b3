import { useEffect, useState } from 'react';
import { useDraft } from '../../core/hooks/useDraft';
import { showToast } from '../../core/toast';
import { getNextSurvey, type Survey, submitSurveyResponse } from '../../data/business/surveys';
import { useRead } from '../../data/kit/useRead';
import { haptics } from '../../device/haptics';
import { useAuth } from '../../shell/session/useAuth';
import { useResumeCount } from '../../ui/useResumeCount';

const THANK_YOU_MS = 1600;

/** The next open question for the user, refetched when the app resumes; null when there is none. */
export function useNextSurvey(userId: string): Survey | null {
  const { profile } = useAuth();
  const { value } = useRead(userId, () => getNextSurvey(profile ?? {}), String(useResumeCount()));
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
    (draft: { text?: string }) => setText(draft.text ?? ''),
  );

  useEffect(() => {
    if (stage !== 'thanked') return;
    const timer = setTimeout(() => setStage('gone'), THANK_YOU_MS);
    return () => clearTimeout(timer);
  }, [stage]);

  async function send(response: string[]) {
    if (stage !== 'asked') return;
    setStage('sending');
    const result = await submitSurveyResponse(survey.id, userId, response);
    setStage(result === 'stored' ? 'thanked' : result === 'closed' ? 'gone' : 'asked');
    if (result === 'closed') return showToast('This question has just closed.');
    if (result === 'failed') return showToast('Your answer was not sent. Please try again.', 'error');
    haptics.success();
    clearDraft();
  }

  return {
    stage,
    picks,
    text,
    setText,
    send: (response: string[]) => void send(response),
    /** Selects an option. Single-choice responses are sent at once. */
    pick(option: string) {
      if (survey.answer_type !== 'single')
        return setPicks(
          picks.includes(option) ? picks.filter((otherPick) => otherPick !== option) : [...picks, option],
        );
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
