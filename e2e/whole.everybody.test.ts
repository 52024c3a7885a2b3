import { readFileSync } from 'node:fs';
import type { BrowserContextOptions, Locator, Page } from 'playwright-core';
import sharp from 'sharp';
import { DESKTOP, journey, PHONE } from './journey';
import { goTo, OF_GUESTS, OF_HOSTS, OF_MEMBERS, type Way } from './screens';

const app = journey('world');

const AXE = readFileSync(require.resolve('axe-core/axe.min.js'), 'utf8');

interface Fault {
  id: string;
  impact: string;
  nodes: { html: string }[];
}

/** What keeps somebody from using what is in sight. */
async function obstacles(page: Page) {
  await page.evaluate(`${AXE};0`);
  // It takes the lines of a row for one word, and none of ours would have its name: `unnamed` looks line by line.
  const rules = { 'label-content-name-mismatch': { enabled: false } };
  const faults = await page.evaluate<Fault[]>(
    `axe.run({ rules: ${JSON.stringify(rules)} }).then(({ violations }) => violations)`,
  );
  return [
    ...faults
      .filter(({ impact }) => ['critical', 'serious'].includes(impact))
      .flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html.slice(0, 200)}`)),
    ...(await unnamed(page)),
    ...(await outOfReach(page)),
  ];
}

/** Controls beside the window, where no finger can draw them into view. */
const outOfReach = (page: Page) =>
  page.evaluate(() => {
    const scrollsAside = (element: Element | null): boolean =>
      !!element &&
      (/auto|scroll/.test(getComputedStyle(element).overflowX) || scrollsAside(element.parentElement));
    const controls = document.querySelectorAll(
      ':is(button, a, input, [role=tab], [role=radio], [role=switch])',
    );
    return [...controls].flatMap((control) => {
      const { left, width } = control.getBoundingClientRect();
      const middle = left + width / 2;
      const isBeside = width > 1 && (middle < 0 || middle > innerWidth);
      return isBeside && control.checkVisibility({ visibilityProperty: true }) && !scrollsAside(control)
        ? [`out of reach: ${control.getAttribute('aria-label') || control.textContent}`]
        : [];
    });
  });

/** Controls whose name leaves out what one calls them by eye: their largest words. */
const unnamed = (page: Page) =>
  page.evaluate(() => {
    const words = (text: string) =>
      ` ${
        text
          .toLowerCase()
          .match(/[\p{L}\p{N}]+/gu)
          ?.join(' ') ?? ''
      } `;
    const sizeOf = (text: Node) => {
      const { fontSize, fontWeight } = getComputedStyle(text.parentElement!);
      return Number.parseFloat(fontSize) + Number(fontWeight) / 100;
    };
    const isSeen = (control: Element) =>
      control.checkVisibility({ visibilityProperty: true }) && !control.closest('[inert]');
    const controls = document.querySelectorAll(
      ':is(button, a, [role=tab], [role=radio], [role=switch])[aria-label]',
    );
    return [...controls].filter(isSeen).flatMap((control) => {
      const texts = document.createTreeWalker(control, NodeFilter.SHOW_TEXT);
      let [seen, size] = ['', 0];
      while (texts.nextNode()) {
        const text = texts.currentNode;
        // Not the icons, and not the initials in place of a picture.
        if (!/\p{L}{2}/u.test(text.textContent!) || sizeOf(text) <= size) continue;
        [seen, size] = [text.textContent!, sizeOf(text)];
      }
      const name = control.getAttribute('aria-label')!;
      return words(name).includes(words(seen).trim()) ? [] : [`"${seen}" is called "${name}"`];
    });
  });

// The hackathon is on at whatever hour this runs.
beforeAll(() =>
  app.backend.sql(
    `update events set event_date = app.today(), end_date = app.today() + 1, event_time = '00:00', end_time = '00:00'
     where title = 'Hack the Gap'`,
  ),
);

async function signedIn(role: string) {
  const [{ email, password }] = await app.backend.sql('select * from demo.accounts where role = $1', [role]);
  const { data } = await app.backend.guest().auth.signInWithPassword({ email, password });
  return { id: data.user!.id, token: data.session!.access_token };
}

/** So many screens are looked at on one device. */
const PART = 22;

test.each<[string, typeof OF_GUESTS, BrowserContextOptions]>([
  ['guest', OF_GUESTS, DESKTOP],
  ['member', OF_MEMBERS, PHONE],
  ['organiser', OF_HOSTS, DESKTOP],
])(
  'every screen can be read and used without seeing it: %s',
  async (who, screens, device) => {
    const found: Record<string, string[]> = {};
    const walk = async (part: [string, Way][]) => {
      const page = await app.open({ device, as: who === 'guest' ? undefined : await signedIn(who) });
      let open: Way | undefined;
      for (const [name, way] of part) {
        await goTo(page, way, open);
        open = way;
        const faults = await obstacles(page);
        if (faults.length) found[name] = faults;
      }
    };
    // The longest way of all journeys is walked on several devices at once.
    const all = Object.entries(screens);
    const parts = Array.from({ length: Math.ceil(all.length / PART) }, (_, part) =>
      all.slice(part * PART, (part + 1) * PART),
    );
    await Promise.all(parts.map(walk));
    expect(found).toEqual({});
  },
  600_000,
);

const isIn = (page: Page, selector: string) =>
  page.evaluate((box) => !!document.activeElement?.closest(box), selector);

test('in a wide window the Tab key goes from the sidebar to the page, past what the page covers', async () => {
  const page = await app.open({ device: DESKTOP, as: await signedIn('member') });
  await goTo(page, OF_MEMBERS.Settings);
  const reached = { page: false, sidebar: false, covered: false };
  for (let press = 0; press < 60; press++) {
    await page.keyboard.press('Tab');
    reached.page ||= await isIn(page, '[role=dialog]');
    reached.sidebar ||= await isIn(page, '[role=navigation]');
    reached.covered ||= await isIn(page, '[role=main]');
  }
  expect(reached).toEqual({ page: true, sidebar: true, covered: false });
});

/** What is really drawn beside a tile's words: styles don't tell of high contrast. */
async function groundOf(tile: Locator) {
  const shot = await tile.screenshot({ animations: 'disabled' });
  const { data, info } = await sharp(shot).removeAlpha().raw().toBuffer({ resolveWithObject: true });
  const point = 3 * (Math.round(info.height / 2) * info.width + 8);
  return data.subarray(point, point + 3).join();
}

test('from the first page to a ticket by keyboard alone, in high contrast on the narrowest phone', async () => {
  const page = await app.open({
    device: { ...PHONE, viewport: { width: 320, height: 640 }, forcedColors: 'active' },
    as: await app.backend.person('keys_only'),
  });
  /** Walks on with the Tab key until this has the keyboard. */
  const reach = async (name: string) => {
    const isThere = () =>
      page.evaluate((label) => document.activeElement?.getAttribute('aria-label') === label, name);
    for (let press = 0; press < 80 && !(await isThere()); press++) await page.keyboard.press('Tab');
    expect([name, await isThere()]).toEqual([name, true]);
  };
  await reach('RSVP');
  await page.keyboard.press('Enter');
  const sheet = page.getByRole('dialog', { name: /^RSVP/ });
  await sheet.waitFor();
  await reach('Locked In');
  await page.keyboard.press(' ');
  expect(await groundOf(sheet.getByRole('radio', { name: 'Locked In' }))).not.toBe(
    await groundOf(sheet.getByRole('radio', { name: 'Maybe' })),
  );
  await reach('Confirm RSVP');
  await page.keyboard.press('Enter');
  await sheet.getByRole('img', { name: /^your ticket/i }).waitFor();
  // The button that was pressed is gone.
  expect(await isIn(page, '[role=dialog]')).toBe(true);

  // Where the browser gives no clipboard, a friend's link is copied all the same, and the keyboard stays at its button.
  const title = (await sheet.getAttribute('aria-label'))!.replace('RSVP: ', '');
  await page.keyboard.press('Escape');
  await sheet.waitFor({ state: 'detached' });
  const share = `Share event: ${title}`;
  await page.getByRole('button', { name: share, exact: true }).focus();
  await page.keyboard.press('Enter');
  await page.getByText('Copied. Paste it wherever you want to share it.').waitFor();
  expect(await isIn(page, `[aria-label=${JSON.stringify(share)}]`)).toBe(true);
});
