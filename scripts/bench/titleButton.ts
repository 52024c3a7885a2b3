import type { Locator } from 'playwright-core';

/** What opens an event's page from its card. The picture before it is labelled with title, day and place. */
export async function titleButton(card: Locator) {
  const buttons = card.getByRole('button');
  const labels = await buttons.evaluateAll((all) => all.map((one) => one.getAttribute('aria-label') ?? ''));
  return buttons.nth(labels.findIndex((label, at) => at > 0 && label && labels[0].startsWith(label)));
}
