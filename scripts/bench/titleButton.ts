import type { Locator } from 'playwright-core';

/**
 * Returns the button that opens an event from its card. The first button is the picture, whose label begins
 * with the title.
 */
export async function findTitleButton(card: Locator) {
  const buttons = card.getByRole('button');
  const labels = await buttons.evaluateAll((all) =>
    all.map((button) => button.getAttribute('aria-label') ?? ''),
  );
  return buttons.nth(labels.findIndex((label, index) => index > 0 && label && labels[0].startsWith(label)));
}

/** Position to tap within the title's button. A link to the map covers its middle. */
export const TITLE_TAP_POSITION = { x: 40, y: 20 };
