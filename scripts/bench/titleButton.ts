import type { Locator } from 'playwright-core';

/**
 * The button that opens an event from its card. The picture before it is labelled with title, day and place. Tap it at
 * `TITLE`: the place, which opens a map, lies over its middle.
 */
export async function findTitleButton(card: Locator) {
  const buttons = card.getByRole('button');
  const labels = await buttons.evaluateAll((all) =>
    all.map((button) => button.getAttribute('aria-label') ?? ''),
  );
  return buttons.nth(labels.findIndex((label, index) => index > 0 && label && labels[0].startsWith(label)));
}

/** Where the title stands in its button. */
export const TITLE_POSITION = { x: 40, y: 20 };
