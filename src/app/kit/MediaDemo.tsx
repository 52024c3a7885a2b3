/*
 * Shows match cards, reactions, image and video frames, category icons and the date and time
 * pickers. The match data is built once when the module loads, while the choices made on screen
 * live in the component. Buttons open a picker, and confirming stores the value, which then
 * becomes that button's label. Image and video sources are empty or made up, to bring out how
 * those components look with nothing to show.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { useToday } from '../../core/hooks/useMinute';
import { toDeviceDate } from '../../core/time/time';
import { CATEGORY_CONFIG, CATEGORY_KEYS } from '../../eventkit/categories';
import { MatchVersus } from '../../eventkit/matchCard/MatchVersus';
import type { MatchCard } from '../../eventkit/matchCard/parseMatchCard';
import { useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { GlitterBurst } from '../../ui/effects/GlitterBurst';
import { ReactedBadge } from '../../ui/effects/ReactedBadge';
import { ReactPicker } from '../../ui/effects/ReactPicker';
import { Icon } from '../../ui/Icon';
import { AutoPlayVideo } from '../../ui/media/AutoPlayVideo';
import { SmartImage } from '../../ui/media/SmartImage';
import { CalendarPicker } from '../../ui/pickers/CalendarPicker';
import { TimePicker } from '../../ui/pickers/TimePicker';
import { REACTION_LIST } from '../../ui/reactions';
import { Text } from '../../ui/Text';
import { Row } from './Row';

/**
 * Shared by the live and the scheduled match, so those two cards differ only in status, score and
 * time.
 */
const teams = {
  home: { name: 'Orlando Stars', color: '#facc15' },
  away: { name: 'Harbour FC', color: '#38bdf8' },
};
/**
 * Covers one match for each of three statuses. The completed one is a 1–1 draw with penalties of
 * 4–3, and its away team has no colour. The scheduled start is 5,400,000 ms, or 90 minutes, after
 * the module loads, so it draws nearer the longer the app stays open.
 */
const MATCHES: MatchCard[] = [
  { ...teams, status: 'live', home_score: 2, away_score: 1 },
  {
    home: { name: 'Night Owls', color: '#1e1b4b' },
    away: { name: 'Coastal Rovers' },
    status: 'completed',
    home_score: 1,
    away_score: 1,
    home_score_pens: 4,
    away_score_pens: 3,
  },
  { ...teams, status: 'scheduled', scheduled_at: new Date(Date.now() + 5_400_000).toISOString() },
];

export function MediaDemo() {
  const colors = useColors();
  const [reaction, setReaction] = useState('heart');
  // A counter and not a flag, so that each press hands GlitterBurst a new value: 0, 1, 2 and so
  // on.
  const [burst, setBurst] = useState(0);
  // Null until a day is confirmed, and the button reads 'Date' for as long.
  const [date, setDate] = useState<Date | null>(null);
  // One value for both pickers, so they can't be open at the same time.
  const [open, setOpen] = useState<'date' | 'time' | null>(null);
  const [time, setTime] = useState('20:00');
  // The useToday hook is called inside the JSX. That keeps to the rules of hooks only because
  // CalendarPicker is rendered unconditionally and shown through its visible prop; putting it
  // behind a condition would change the number of hooks between renders.
  return (
    <>
      {MATCHES.map((match, index) => (
        <View key={index} style={{ borderRadius: 14, overflow: 'hidden' }}>
          <MatchVersus match={match} height={168} />
        </View>
      ))}
      <ReactPicker visible onReact={setReaction} userReaction={reaction} counts={{ heart: 318 }} />
      <Row>
        <ReactedBadge emoji="🔥" reactionKey="fire" />
        <View>
          <Button kind="small" label="Glitter" onPress={() => setBurst(burst + 1)} />
          <GlitterBurst trigger={burst} />
        </View>
        <Button kind="small" label={date?.toDateString() ?? 'Date'} onPress={() => setOpen('date')} />
        <Button kind="small" label={time} onPress={() => setOpen('time')} />
      </Row>
      <Row>
        <SmartImage source={null} style={{ width: 96, height: 96, borderRadius: 14 }} />
        <SmartImage
          source="/nothing.png"
          fallbackIcon="user"
          style={{ width: 44, height: 44, borderRadius: 22 }}
        />
        <AutoPlayVideo
          source="https://storage.example/none.mp4"
          style={{ width: 170, height: 96, borderRadius: 14 }}
        />
      </Row>
      <Row>
        {CATEGORY_KEYS.map((key) => (
          <Icon key={key} name={CATEGORY_CONFIG[key].icon} color={colors.ink(CATEGORY_CONFIG[key].color)} />
        ))}
      </Row>
      <Row>
        {REACTION_LIST.map(({ key, emoji }) => (
          <Text key={key}>{emoji}</Text>
        ))}
      </Row>
      <CalendarPicker
        visible={open === 'date'}
        value={date}
        minDate={toDeviceDate(useToday())}
        onClose={() => setOpen(null)}
        onConfirm={(day) => {
          // Closing is up to this handler: without the reset, open would stay 'date' and the
          // calendar would remain visible.
          setDate(day);
          setOpen(null);
        }}
      />
      <TimePicker
        visible={open === 'time'}
        onClose={() => setOpen(null)}
        onConfirm={(hour, minute) => {
          // Joins the two parts into the same text form as the starting '20:00', since the button
          // shows it as it is.
          setTime(`${hour}:${minute}`);
          setOpen(null);
        }}
      />
    </>
  );
}
