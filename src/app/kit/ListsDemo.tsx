/*
 * Lays out avatars, badges, rows, headers, statistics, progress bars and a countdown with fixed
 * sample data. The variants sit next to each other so that differences in size, state and optional
 * parts can be compared. Nothing here reacts to a press beyond what the components do themselves,
 * as the handlers are empty. The only state is the moment the countdown runs to.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { Avatar } from '../../ui/Avatar';
import { AvatarStack } from '../../ui/AvatarStack';
import { Badge } from '../../ui/Badge';
import { Button } from '../../ui/Button';
import { Countdown } from '../../ui/Countdown';
import { IconButton } from '../../ui/IconButton';
import { ListRow } from '../../ui/ListRow';
import { PersonRow } from '../../ui/PersonRow';
import { ProgressBar } from '../../ui/ProgressBar';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { SectionHeader } from '../../ui/SectionHeader';
import { StatRow } from '../../ui/StatRow';
import { Row } from './Row';

/**
 * The name serves as the id as well, so names must stay unique in this list.
 */
const PEOPLE = ['naledi', 'chloe', 'sipho', 'thandi', 'priya'].map((name) => ({ id: name, name }));

/**
 * Empty onPress handlers are still passed where a row should be pressable. Leaving one out is a
 * case of its own: the Username row has a value but no handler, next to Edit profile, which has
 * one.
 */
export function ListsDemo() {
  // Fixed on mount at 93,000,000 ms ahead, which is 25 hours 50 minutes, so the text starts near
  // "1d 1h 50m 0s". Worked out in the body instead, the target would move forward on every render.
  const [startsAt] = useState(() => Date.now() + 93_000_000);
  // The samples include the awkward inputs: an avatar whose name is null, a badge with a
  // three-digit count and one with no count at all. Statistics mix ready-made text such as '1.9k'
  // with plain numbers such as 212. Progress is given as a fraction, so 0.4 stands for 40 percent.
  // The countdown leaves its wording to the function passed as its child, which receives the
  // separate parts.
  return (
    <>
      <ScreenHeader
        title="PINGS"
        caption="Three new"
        gutter={0}
        actions={<Button kind="ghost" label="Mark all read" />}
      />
      <ScreenHeader title="Settings" gutter={12} onBack={() => {}} />
      <Row>
        <Avatar name="naledi" size={84} ring online />
        <Avatar name="chloe" size={54} ring="seen" />
        <Avatar name="Thandi Mokoena" size={52} online />
        <Avatar name="sipho" size={46} badge={{ icon: 'zap', color: '#f97316' }} />
        <Avatar name={null} size={36} />
        <AvatarStack people={PEOPLE} size={28} />
        <View>
          <IconButton icon="bell" label="Pings" />
          <Badge count={4} corner />
        </View>
        <Badge count={120} />
        <Badge />
      </Row>
      <PersonRow
        avatar={{ name: 'naledi', size: 52, online: true }}
        title="@naledi"
        caption="Sipho has space in his car, leaves Mabopane at six"
        time="2m"
        unread
        onPress={() => {}}
      />
      <PersonRow
        avatar={{ name: 'chloe', size: 52 }}
        title="@chloe"
        caption="You: Bring the good speaker"
        time="1h"
        onPress={() => {}}
      />
      <PersonRow
        avatar={{ name: 'thabo', size: 46, badge: { icon: 'check-circle', color: '#10b981' } }}
        title="thabo is going"
        caption="Piano on the Roof · 14 Dec"
        note="12m ago · tap to view"
        unread
        isHighlighted
        onPress={() => {}}
      />
      <PersonRow
        avatar={{ name: 'mpho' }}
        title="@mpho"
        caption="3 mutual"
        onPress={() => {}}
        end={<Button kind="small" label="Follow" />}
      />
      <SectionHeader title="Trending Now" count="30+" action={{ label: 'See all', onPress: () => {} }} />
      <View>
        <ListRow icon="edit-2" title="Edit profile" onPress={() => {}} />
        <ListRow icon="at-sign" title="Username" value="@lebo" hasDivider />
        <ListRow
          icon="bell"
          title="Notices"
          caption="Only from people you follow"
          onPress={() => {}}
          hasDivider
        />
      </View>
      <StatRow
        stats={[
          { label: 'Voru Score', value: '1.9k' },
          { label: 'Followers', value: '3.4k', onPress: () => {} },
          { label: 'Following', value: 212, onPress: () => {} },
          { label: 'Zuzez', value: 14 },
        ]}
      />
      <ProgressBar label="Score" value={0.4} />
      <ProgressBar label="Places taken" value={0.8} height={4} color="#8b5cf6" />
      <Countdown to={startsAt} variant="number" color="primaryInk">
        {({ days, hours, minutes, seconds }) => `${days}d ${hours}h ${minutes}m ${seconds}s`}
      </Countdown>
    </>
  );
}
