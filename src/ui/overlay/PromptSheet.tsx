import { ConfirmDialog } from './ConfirmDialog';
import { MenuSheet } from './MenuSheet';
import type { OpenPrompt } from './prompts';

/** Renders the current prompt as a dialog or menu. Closing it counts as cancelling. */
export default function PromptSheet({ prompt }: { prompt: OpenPrompt; onClose: () => void }) {
  if (prompt.type === 'confirm') return <ConfirmDialog {...prompt.options} onResult={prompt.respond} />;
  return <MenuSheet {...prompt.options} onResult={prompt.respond} />;
}
