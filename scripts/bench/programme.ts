import type { Page } from 'playwright-core';
import { countSmoothFrames } from './scrolling';

/** The requests after the start are finished after this time. */
const STARTUP_SETTLE_MS = 8000;
const FESTIVAL_ID = '00000000-0000-4000-8000-000000000003';
const ACT_SELECTOR = '[role="list"][aria-label$="Lineup"] [role="listitem"]';

/** Adds a festival of this user, with as many acts as a long weekend has. */
export const INSERT_LONG_LINEUP = `
  with festival as (
    insert into events (id, author_id, title, category, event_date, event_time, end_time)
    values ('${FESTIVAL_ID}', $1, 'Marula Fields', 'festival', app.today() + 3, '12:00', '04:00') returning id)
  insert into event_lineup (event_id, name, role, stage, set_start)
  select id, 'Act ' || n, 'Support', 'Main Stage', to_char(time '12:00' + n * interval '4 minutes', 'HH24:MI')
  from festival, generate_series(1, 200) n`;

/**
 * Measures from the tap on "Manage" to the first acts, with the number of requests and the smoothness of
 * scrolling.
 */
export async function measureProgramme(page: Page, waitUntilIdle: () => Promise<number>) {
  await page.goto(new URL(`/event/${FESTIVAL_ID}`, page.url()).href);
  const tab = page.getByRole('tab', { name: /Manage/ });
  while (!(await tab.count())) {
    await page.mouse.move(200, 500);
    await page.mouse.wheel(0, 600);
    await page.waitForTimeout(100);
  }
  await page.waitForTimeout(STARTUP_SETTLE_MS);
  await waitUntilIdle();
  await page.evaluate(`window.stood = new Promise((done) => addEventListener('click', () => {
    const from = performance.now();
    const look = () => document.querySelector('${ACT_SELECTOR}')
      ? done(performance.now() - from) : requestAnimationFrame(look);
    look();
  }, { capture: true, once: true })); 0`);
  await tab.click();
  const time = Number(await page.evaluate('window.stood'));
  const requests = await waitUntilIdle();
  const smooth = await countSmoothFrames(page, { innerSelector: ACT_SELECTOR, pixelsPerFrame: 100 });
  return { time, requests, smooth };
}
