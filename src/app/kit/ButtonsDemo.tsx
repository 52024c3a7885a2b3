import { useState } from 'react';
import { Button, type ButtonKind } from '../../ui/Button';
import { Chip } from '../../ui/Chip';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { Pill } from '../../ui/Pill';
import { Text } from '../../ui/Text';
import { Row } from './Row';

const KINDS: ButtonKind[] = [
  'primary',
  'secondary',
  'soft',
  'danger',
  'dangerSoft',
  'ghost',
  'small',
  'smallSoft',
  'smallQuiet',
  'smallOutline',
  'smallDone',
];
const BUTTONS = ['fill', 'plain', 'framed', 'scrim', 'solid', 'floating'] as const;

export function ButtonsDemo() {
  const [following, setFollowing] = useState(false);
  return (
    <>
      <Button label="Confirm RSVP" />
      {KINDS.map((kind) => (
        <Row key={kind}>
          <Button label={kind} kind={kind} icon="zap" />
          <Button label="Busy" kind={kind} busy />
          <Button label="Off" kind={kind} disabled />
        </Row>
      ))}
      <Row>
        <Button label="R180" kind="soft" color="#10b981" />
        <Button label="Music" kind="soft" color="#8b5cf6" />
        <Button
          label={following ? 'Following' : 'Follow'}
          kind={following ? 'smallDone' : 'small'}
          onPress={() => setFollowing(!following)}
        />
      </Row>
      <Row>
        {BUTTONS.map((kind) => (
          <IconButton key={kind} kind={kind} icon="plus" label={kind} />
        ))}
        <IconButton icon="heart" material label="Mine" color="#ef4444" />
        <IconButton icon="send" label="Sending" busy />
        <IconButton icon="send" label="Cannot send" disabled />
      </Row>
      <Row>
        <Pill label="Rest" icon="home" />
        <Pill label="All" icon="globe" selected />
        <Pill label="This week" selected soft />
        <Pill label="Music" icon="music" color="#8b5cf6" />
        <Pill label="Party" icon="activity" color="#ec4899" selected />
        <Pill label="Small" small />
        <Pill label="Off" disabled />
      </Row>
      <Row>
        <Chip icon="calendar" label="Sun, 14 Dec" />
        <Chip icon="map-pin" label="Sky Deck, Braamfontein" onPress={() => {}} />
        <Chip icon="shield" color="#f59e0b" label="18+" />
      </Row>
      <Row>
        <Icon name="map-pin" />
        <Icon name="fire" material color="primaryInk" />
        <Icon name="crown" material size={34} />
      </Row>
      <Text variant="display">Deep End: all night</Text>
      <Text variant="title">Title</Text>
      <Text variant="cardTitle">Card title</Text>
      <Text variant="heading">Heading</Text>
      <Text variant="row">Row</Text>
      <Text>Four decks, one sunset, all of Braam underneath. Bring a jacket.</Text>
      <Text variant="cardBody" color="muted">
        Four decks, one sunset, all of Braam underneath.
      </Text>
      <Text variant="caption">Caption</Text>
      <Text variant="over">Small capitals</Text>
      <Text variant="number">1 240</Text>
    </>
  );
}
