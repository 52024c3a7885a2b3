import { ConfirmDialog } from './ConfirmDialog';
import { MenuSheet } from './MenuSheet';
import type { OpenPrompt as Asked } from './prompts';

/** Closing it without an answer says no. */
export default function PromptSheet({ question }: { question: Asked; onClose: () => void }) {
  if (question.type === 'confirm') return <ConfirmDialog {...question.options} onAnswer={question.respond} />;
  return <MenuSheet {...question.options} onAnswer={question.respond} />;
}
