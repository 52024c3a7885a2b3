/*
 * Checks the order in which `SlotRows` shows its sections when `gathersUnused` is set. Fake
 * sections and one own slot are registered, rendered and read back by title, before and after an
 * unused one is opened.
 */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';
import { Section } from '../ui/section/Section';
import { Text } from '../ui/Text';
import { renderInApp } from '../ui/testing';
import { ownSlot } from './ownSlot';
import { SlotRows } from './SlotRows';
import { addSlots, slot } from './slots';

// Tests have no viewport.
jest.mock('../ui/MountNearViewport', () => ({
  MountNearViewport: ({ children }: { children: unknown }) => children,
}));

const section = (key: string, isUsed: boolean) => ({
  key,
  label: key,
  // Resolves to an object with a `default` component, like a dynamic import.
  load: async () => ({
    default: () => (
      <Section title={key} icon="star" invitation="Be the first" isUsed={isUsed}>
        <Text>{`Inside ${key}`}</Text>
      </Section>
    ),
  }),
});

/**
 * The anchors keep "Inside Echoes" from counting as a title.
 */
const titles = () => screen.getAllByText(/^(Echoes|Polls|Gallery|Text)$/).map(({ props }) => props.children);

test('moves unused sections to the end and keeps them there', async () => {
  addSlots({
    explore: [
      slot(section('Echoes', false)),
      slot(section('Polls', true)),
      ownSlot('text'),
      slot(section('Gallery', true)),
    ],
  });
  await renderInApp(
    <SlotRows
      host="explore"
      sectionProps={{ userId: null }}
      gap={8}
      gathersUnused
      ownSections={{ text: <Text>Text</Text> }}
    />,
  );
  // Only Echoes is unused, so it moves from first to last; the own slot keeps its place between
  // the used sections.
  await waitFor(() => expect(titles()).toEqual(['Polls', 'Text', 'Gallery', 'Echoes']));
  await fireEvent.press(screen.getByRole('button', { name: /^Echoes/ }));
  await screen.findByText('Inside Echoes');
  // Opening the section must not move it back up.
  expect(titles()).toEqual(['Polls', 'Text', 'Gallery', 'Echoes']);
});
