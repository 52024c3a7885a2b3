import { ConfirmDialog } from './ConfirmDialog';
import { MenuSheet } from './MenuSheet';
import type { OpenPrompt as Asked } from './prompts';

/** Renders the current prompt as a dialog or menu. Closing it counts as cancelling. */
export default function PromptSheet({ question }: { question: Asked; onClose: () => void }) {
  if (question.type === 'confirm') return <ConfirmDialog {...question.options} onResult={question.respond} />;
  return <MenuSheet {...question.options} onResult={question.respond} />;
}
