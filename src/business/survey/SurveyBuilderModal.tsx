/*
 * Lists the owner's surveys in a sheet, lets each be paused or resumed, and opens the form for a
 * new one. The list comes from a cached read that the toggle changes in place, so a switch reacts
 * before the server answers. Where the change can't be applied or a question has been added, the
 * list is read again.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { useOptimisticWrite } from '../../core/hooks/useOptimisticWrite';
import { listMySurveys, setSurveyActive } from '../../data/business/surveys';
import { useRead } from '../../data/kit/useRead';
import { Button } from '../../ui/Button';
import { EmptyState } from '../../ui/EmptyState';
import { ListStates } from '../../ui/ListStates';
import { Sheet } from '../../ui/overlay/Sheet';
import { useResumeCount } from '../../ui/useResumeCount';
import type { HubSheetProps } from '../hub/businessHub';
import { SurveyComposer } from './SurveyComposer';
import { SurveyRow } from './SurveyRow';

/** Surveys of the business owner with their results. */
export default function SurveyBuilderModal({ hub, onClose }: HubSheetProps<'survey'>) {
  // Refetch when the app resumes: responses arrive over time.
  const resumeCount = String(useResumeCount());
  // The empty default covers the time before the first result, so the list below can be mapped
  // without a check.
  const { state, value: surveys = [], reload, change } = useRead(hub.userId, listMySurveys, resumeCount);
  const [isWriting, setWriting] = useState(false);
  const write = useOptimisticWrite();

  // Shows the new state, stores it and reverts it on failure. The survey's id is the key of the
  // write, so each survey has its own.
  async function toggle(id: string, isActive: boolean) {
    // Records whether the latest change reached the list; it stays false when there was no loaded
    // list to change.
    let isShown = false;
    // Returns a function, so the same code serves as apply and as undo. The undo simply negates
    // the value, which is right because a switch reports a flip.
    const show = (is_active: boolean) => () => {
      isShown = change((all) => all.map((survey) => (survey.id === id ? { ...survey, is_active } : survey)));
    };
    const isStored = await write({
      key: id,
      apply: show(isActive),
      write: () => setSurveyActive(id, isActive),
      undo: show(!isActive),
      message: `The question could not be ${isActive ? 'resumed' : 'paused'}.`,
    });
    // Refetch: the list was loading and ignored the change.
    if (isStored && !isShown) reload();
  }

  // The composer is mounted only while it is open, so each opening starts with fresh state and
  // then picks up its draft. It reports a stored question through onCreated, which reloads this
  // list.
  return (
    <Sheet
      title="Drip Surveys"
      caption="One question at a time, served gently to the right Ravazu. Results are anonymous."
      onClose={onClose}
      footer={<Button icon="plus" label="ASK THE COMMUNITY" onPress={() => setWriting(true)} />}
    >
      <ListStates
        state={state}
        label="Your questions"
        onRetry={reload}
        empty={
          <EmptyState
            icon="message-square"
            title="No questions yet"
            message="Ask what your crowd wants — genres, drinks, ticket prices, venues — and watch anonymous answers drip in."
          />
        }
      >
        {surveys.length > 0 && (
          <View role="list" aria-label="Your questions">
            {surveys.map((survey, index) => (
              <SurveyRow
                key={survey.id}
                survey={survey}
                hasSeparator={index > 0}
                onToggle={(isActive) => void toggle(survey.id, isActive)}
              />
            ))}
          </View>
        )}
      </ListStates>
      {isWriting && (
        <SurveyComposer userId={hub.userId} onClose={() => setWriting(false)} onCreated={reload} />
      )}
    </Sheet>
  );
}
