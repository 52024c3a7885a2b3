/*
 * Picks the dialog or the menu by the question's `as` tag, which also narrows `answer` to a
 * boolean or a key.
 */
import type { Question as Asked } from './ask';
import { ConfirmDialog } from './ConfirmDialog';
import { MenuSheet } from './MenuSheet';

/** Closing it without an answer says no. */
export default function Question({ question }: { question: Asked; onClose: () => void }) {
  if (question.as === 'confirm') return <ConfirmDialog {...question.given} onAnswer={question.answer} />;
  return <MenuSheet {...question.given} onAnswer={question.answer} />;
}
