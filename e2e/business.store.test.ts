/*
 * Checks the store editor through a real browser page and compares what it shows with rows in the
 * backend. The first test builds a page on one device, loses the connection while saving,
 * restarts, publishes, and reads the result on a second device. The second test changes blocks
 * directly in the database while the editor is open, so the editor works from an outdated list.
 * Both rely on the order of steps: the connection has to be back before a reload, and the store
 * has to be reopened after it.
 */
import type { Page } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';
import { DESKTOP, journey, reload } from './journey';

const app = journey();
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const openStore = async (page: Page) => {
  await button(page, 'Business').click();
  await page.getByRole('radio', { name: 'Storefront' }).click();
};
const headline = (page: Page) => page.getByRole('textbox', { name: 'Headline *' });
/**
 * The pattern keeps the move buttons of the same list out, so the count equals the number of
 * blocks and the order of the buttons is the order of the blocks.
 */
const blockButtons = (page: Page) =>
  page.getByRole('list', { name: 'Blocks of your store' }).getByRole('button', { name: /^Edit / });

test('keeps a store page built on the phone despite lost connections', async () => {
  const owner = await app.backend.person('nomsa');
  await app.backend.insert('business_profiles', { user_id: owner.id, business_name: 'Nomsa’s Fire' });
  const page = await app.open({ as: owner, at: '/profile' });
  await openStore(page);
  // The text block goes in first, so the banner starts below it and "Move Hero Banner up" has a
  // block to pass.
  for (const kind of [/^Text Block/, /^Hero Banner/]) {
    await button(page, 'Add block').click();
    await button(page, kind).click();
    await button(page, 'Close').click();
  }
  await button(page, 'Edit Hero Banner').click();
  await headline(page).fill('Fire’s on from Friday');
  await page.context().setOffline(true);
  await button(page, 'SAVE').click();
  await page.getByText('The block could not be saved. Please try again.').waitFor();
  // A failed save must leave the typed headline in the field.
  await expect(headline(page).inputValue()).resolves.toBe('Fire’s on from Friday');

  // Saving failed offline. After a restart, the editor restores the unsaved text.
  await page.context().setOffline(false);
  await reload(page);
  await openStore(page);
  await button(page, 'Edit Hero Banner').click();
  // The field can be filled some time after the editor opens, and inputValue reads it just once,
  // so the value is polled.
  await waitUntil(
    () => headline(page).inputValue(),
    (text) => text === 'Fire’s on from Friday',
  );
  await button(page, 'SAVE').click();
  await page.getByText('Fire’s on from Friday').waitFor();
  await button(page, 'Move Hero Banner up').click();
  await page.getByRole('radio', { name: 'Ember' }).click();
  // The typed name is turned into a URL part: "Nomsas Fire" comes back on the laptop as
  // "nomsas-fire".
  await page.getByLabel('Store URL').fill('Nomsas Fire');
  await button(page, 'PUBLISH').click();
  await page.getByText("Saved. The public page isn't online yet.").waitFor();

  const laptop = await app.open({ as: owner, at: '/profile', device: DESKTOP });
  await openStore(laptop);
  await laptop.getByText('Fire’s on from Friday').waitFor();
  await expect(
    blockButtons(laptop).evaluateAll((all) => all.map((block) => block.getAttribute('aria-label'))),
  ).resolves.toEqual(['Edit Hero Banner', 'Edit Text Block']);
  await expect(laptop.getByLabel('Store URL').inputValue()).resolves.toBe('nomsas-fire');
  await laptop.getByRole('radio', { name: 'Ember', checked: true }).waitFor();
});

test('restores a block edited offline, and reorders after one was deleted elsewhere', async () => {
  const owner = await app.backend.person('sizwe');
  const shop = await app.backend.insert('business_profiles', { user_id: owner.id, business_name: 'Sizwe' });
  // Promise.all keeps the order of its input, so the third id belongs to the gallery block at
  // position 2.
  const [, , deletedBlock] = await Promise.all(
    ['hero', 'text', 'gallery'].map((block_type, position) =>
      app.backend.insert('business_page_blocks', { business_id: shop, block_type, position }),
    ),
  );
  const page = await app.open({ as: owner, at: '/profile' });
  await openStore(page);
  await button(page, 'Edit Text Block').waitFor();
  // The page still lists three blocks, so the order it sends next includes one that is gone. That
  // move must fail, after which the list shrinks to two.
  await app.backend.sql('delete from business_page_blocks where id = $1', [deletedBlock]);
  await button(page, 'Move Text Block up').click();
  await page.getByText('The new order could not be saved.').waitFor();
  await waitUntil(
    () => blockButtons(page).count(),
    (count) => count === 2,
  );
  // The same move succeeds now, as the list holds just the blocks that still exist.
  await button(page, 'Move Text Block up').click();
  await waitUntil(
    () =>
      app.backend.sql(
        'select block_type from business_page_blocks where business_id = $1 order by position',
        [shop],
      ),
    ([first]) => first.block_type === 'text',
  );

  // A partner moves the first block to the end; editing its text must not move it back.
  await app.backend.sql(`update business_page_blocks set position = 5 where block_type = 'text'`);
  await button(page, 'Edit Text Block').click();
  await page.getByLabel('Content').fill('Pap at six');
  await button(page, 'SAVE').click();
  await page.getByText('Pap at six').first().waitFor();
  // The new content has to be stored first; checking the position earlier would pass without the
  // save having happened. waitUntil hands on the accepted rows, whose position must still be 5.
  await waitUntil(
    () => app.backend.sql(`select position, config from business_page_blocks where block_type = 'text'`),
    (texts) => texts.some(({ config }) => config.content === 'Pap at six'),
  ).then((texts) => expect(texts.every(({ position }) => position === 5)).toBe(true));

  await page.context().setOffline(true);
  await button(page, 'Add block').click();
  await button(page, /^Hero Banner/).click();
  await headline(page).fill('Fire’s on');
  await page.getByText('The block could not be added.').waitFor();
  await page.context().setOffline(false);
  await reload(page);
  await openStore(page);
  // The block was not added while offline, but its headline was kept. Adding the same kind of
  // block again must bring the text back.
  await button(page, 'Add block').click();
  await button(page, /^Hero Banner/).click();
  await waitUntil(
    () => headline(page).inputValue(),
    (text) => text === 'Fire’s on',
  );
});
