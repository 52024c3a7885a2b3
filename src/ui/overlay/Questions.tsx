import { useSyncExternalStore } from 'react';
import { questions } from './ask';
import { ConfirmDialog } from './ConfirmDialog';
import { MenuSheet } from './MenuSheet';

export function Questions() {
  const open = useSyncExternalStore(questions.watch, questions.get, questions.get);
  return open.map((question) =>
    question.as === 'confirm' ? (
      <ConfirmDialog key={question.id} {...question.given} onAnswer={question.answer} />
    ) : (
      <MenuSheet key={question.id} {...question.given} onAnswer={question.answer} />
    ),
  );
}
