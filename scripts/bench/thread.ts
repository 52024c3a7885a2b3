/*
 * Opens the first conversation in the list and times it until a message is in the page, then
 * counts requests and scrolls through the history. The page has to be idle before the tap, and the
 * click listener must be installed by then, as it starts the clock.
 */
import type { Page } from 'playwright-core';
import { countSmoothFrames } from './scrolling';

const MESSAGE_SELECTOR = '[role="log"] [aria-roledescription="message"]';
/**
 * The last message is dated now and the first 4,999 × 10 minutes earlier, almost 35 days. One
 * message in three goes in the direction of the newest existing one, the others the opposite way.
 */
const MESSAGE_COUNT = 5000;
const MAX_FRAMES = 600;

/** Adds thousands of messages to the member's newest conversation. */
export const INSERT_LONG_CONVERSATION = `
  with newest as (
    select sender_id, recipient_id from messages
    where $1 in (sender_id, recipient_id) and request_accepted order by created_at desc limit 1)
  insert into messages (sender_id, recipient_id, body, created_at, read_at, request_accepted, is_request)
  select case when n % 3 = 0 then sender_id else recipient_id end,
    case when n % 3 = 0 then recipient_id else sender_id end,
    'Line ' || n || repeat(' and who brings the speaker', n % 4), now() - (${MESSAGE_COUNT} - n) * interval '10 minutes',
    now(), true, false
  from newest, generate_series(1, ${MESSAGE_COUNT}) n`;

/**
 * Measures from the tap on the first conversation to its messages, with the number of requests and the
 * smoothness of scrolling.
 */
export async function measureConversation(page: Page, waitUntilIdle: () => Promise<number>) {
  await page.getByRole('tab', { name: /^Rezuva Vo/ }).click();
  const row = page.getByRole('button', { name: /^@/ }).first();
  await row.waitFor();
  await waitUntilIdle();
  // Listening in the capture phase starts the clock before the app's own handlers on the button
  // run. The final `0` lets `evaluate` return without waiting for the click.
  await page.evaluate(`window.stood = new Promise((done) => addEventListener('click', () => {
    const from = performance.now();
    const look = () => document.querySelector('${MESSAGE_SELECTOR}')
      ? done(performance.now() - from) : requestAnimationFrame(look);
    look();
  }, { capture: true, once: true })); 0`);
  await row.click();
  const time = Number(await page.evaluate('window.stood'));
  const requests = await waitUntilIdle();
  // Negative pixels scroll upwards. At 600 frames of 100 pixels, at most about 60,000 pixels are
  // covered.
  const smooth = await countSmoothFrames(page, {
    innerSelector: MESSAGE_SELECTOR,
    pixelsPerFrame: -100,
    maxFrames: MAX_FRAMES,
  });
  return { time, requests, smooth };
}
