/*
 * Subscribes to the open prompts and renders one lazily loaded sheet for each, so that closing
 * without a choice still answers: false for a confirmation, null otherwise.
 */
import { useSyncExternalStore } from 'react';
import { LazySheet } from './LazySheet';
import { promptStore } from './prompts';

const load = () => import('./PromptSheet');

export function PromptHost() {
  const open = useSyncExternalStore(promptStore.watch, promptStore.get, promptStore.get);
  return open.map((prompt) => {
    const onClose = () => (prompt.type === 'confirm' ? prompt.respond(false) : prompt.respond(null));
    return <LazySheet key={prompt.id} load={load} props={{ prompt, onClose }} />;
  });
}
