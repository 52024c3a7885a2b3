import { useState } from 'react';
import { confirmAction } from '../../core/confirm';
import { messageOf } from '../../core/text/mask';
import { showToast } from '../../core/toast';
import { sortByPlayTime } from '../../data/events/feeds/playOrder';
import { type ProgrammeSession, SessionManager } from '../../data/events/programme';
import { useRead } from '../../data/kit/useRead';
import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';
import { useColors } from '../../theme';
import { Badge } from '../../ui/Badge';
import { EditableList } from '../../ui/form/EditableList';
import type { RowContent } from '../../ui/form/EditableRow';
import { optionsOf } from '../../ui/form/formFields';
import { useRowEditor } from '../../ui/form/useRowEditor';
import { IconButton } from '../../ui/IconButton';
import { programmeDayField, programmeDayText } from './dayField';
import type { ProgrammeTabProps } from './programmeTabs';
import { findTimeProblem, timeRangeText } from './programmeTimes';

const DEFAULT_TYPES = ['talk', 'workshop', 'q_and_a', 'keynote', 'panel', 'break'];
const sessionTypeText = (type: string) => type.replaceAll('_', ' ');

/** Talks, workshops and ceremonies. Followers of the event are notified when one starts. */
export function SessionsTab({ event, kind }: ProgrammeTabProps) {
  const colors = useColors();
  const sessions = useRead(event.id, () => SessionManager.list(event.id));
  useEventBroadcasts(event.id, 'programme', sessions.reload);
  const [starting, setStarting] = useState<string | null>(null);
  const types = kind.session_types ?? DEFAULT_TYPES;
  const editor = useRowEditor({
    eventId: event.id,
    store: SessionManager,
    reload: sessions.reload,
    check: ({ start_time, end_time }) => findTimeProblem(start_time, end_time),
    messages: {
      added: 'Session added',
      removal: { title: 'Delete', message: 'Delete this session?', action: 'Delete' },
    },
    fields: [
      { key: 'title', label: 'Title *', placeholder: 'Session name', required: 'Enter a session title' },
      ...programmeDayField('session_date', event),
      { key: 'start_time', label: 'Start', placeholder: '09:00', isTime: true, isHalfWidth: true },
      { key: 'end_time', label: 'End', placeholder: '10:00', isTime: true, isHalfWidth: true },
      {
        kind: 'choice',
        key: 'type',
        label: 'TYPE',
        options: optionsOf(types, sessionTypeText),
        start: types[0],
        missing: 'talk',
      },
      { key: 'room', label: 'Room / Stage', placeholder: 'Main Hall, Room A…' },
      { key: 'speaker', label: 'Speaker / Facilitator', placeholder: 'Name' },
      {
        key: 'description',
        label: 'Description',
        placeholder: 'What attendees can expect…',
        multiline: true,
      },
    ],
  });

  const start = async (session: ProgrammeSession) => {
    const isConfirmed = await confirmAction({
      title: 'Start this session now?',
      message: 'Everybody who follows this Yolv gets a ping.',
      action: 'Start',
    });
    if (!isConfirmed) return;
    setStarting(session.id);
    try {
      await SessionManager.setLive(session.id, true);
      showToast('Session is live!', 'success');
    } catch (error) {
      showToast(messageOf(error) || 'Could not set the session live. Try again.', 'error');
    } finally {
      setStarting(null);
      sessions.reload();
    }
  };

  const sessionRowContent = (session: ProgrammeSession): RowContent => {
    const { id, title, session_date, start_time, end_time, room, type, speaker, is_live } = session;
    return {
      title,
      isLive: is_live,
      lines: [
        [
          { text: programmeDayText(event, session_date), tone: 'strong' },
          { text: timeRangeText(start_time, end_time), tone: 'strong' },
          room,
        ],
        [type && sessionTypeText(type), speaker && { text: speaker, tone: 'accent' }],
      ],
      end: is_live ? (
        <Badge count="● LIVE" />
      ) : (
        <IconButton
          kind="plain"
          icon="play-circle"
          iconSize={18}
          color={colors.primaryInk}
          label={`Set ${title} live`}
          busy={starting === id}
          disabled={starting !== null}
          onPress={() => void start(session)}
        />
      ),
    };
  };
  return (
    <EditableList
      title="Sessions"
      list={sessions}
      rows={sortByPlayTime(event, sessions.value ?? [], ({ start_time, session_date }) => ({
        time: start_time,
        day: session_date,
      }))}
      editor={editor}
      contentOf={sessionRowContent}
      add="Add Session"
      sheet={{ title: editor.isNew ? 'Add Session' : 'Edit Session' }}
      empty={['📋', 'No sessions yet — build your schedule']}
    />
  );
}
