import { readFileSync } from 'node:fs';
import type { BrowserContextOptions, Page } from 'playwright-core';
import type { journey } from './journey';
import { goToScreen, type ScreenPath } from './screens';

type App = ReturnType<typeof journey>;

const AXE = readFileSync(require.resolve('axe-core/axe.min.js'), 'utf8');

interface AxeViolation {
  id: string;
  impact: string;
  nodes: { html: string }[];
}

/** Returns the accessibility violations among the visible elements. */
async function findViolations(page: Page) {
  await page.evaluate(`${AXE};0`);
  // axe expects a control's name to contain its whole text, which is too strict for rows with several lines.
  // `findMislabelledControls` checks the largest text instead.
  const rules = { 'label-content-name-mismatch': { enabled: false } };
  const violations = await page.evaluate<AxeViolation[]>(
    `axe.run({ rules: ${JSON.stringify(rules)} }).then(({ violations }) => violations)`,
  );
  return [
    ...violations
      .filter(({ impact }) => ['critical', 'serious'].includes(impact))
      .flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html.slice(0, 200)}`)),
    ...(await findMislabelledControls(page)),
    ...(await findOffScreenControls(page)),
  ];
}

/** Returns controls outside the window that can't be scrolled into view. */
const findOffScreenControls = (page: Page) =>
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

/** Returns controls whose accessible name omits their largest visible text. */
const findMislabelledControls = (page: Page) =>
  page.evaluate(() => {
    const normalized = (text: string) =>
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
      let [largestText, size] = ['', 0];
      while (texts.nextNode()) {
        const text = texts.currentNode;
        // Skip icons and the initials shown in place of a profile picture.
        if (!/\p{L}{2}/u.test(text.textContent!) || sizeOf(text) <= size) continue;
        [largestText, size] = [text.textContent!, sizeOf(text)];
      }
      const name = control.getAttribute('aria-label')!;
      return normalized(name).includes(normalized(largestText).trim())
        ? []
        : [`"${largestText}" is called "${name}"`];
    });
  });

/** Signs in a demo account and returns its session. Returns nothing for the role "guest". */
export async function signInDemoAccount(app: App, role: string) {
  if (role === 'guest') return;
  const [{ email, password }] = await app.backend.sql('select * from demo.accounts where role = $1', [role]);
  const { data } = await app.backend.guest().auth.signInWithPassword({ email, password });
  return { id: data.user!.id, token: data.session!.access_token };
}

/** Screens per browser context. The contexts run in parallel. */
const SCREENS_PER_CONTEXT = 22;

/** Opens all screens and returns their accessibility violations by screen. */
export async function findAccessibilityErrors(
  app: App,
  role: string,
  screens: Record<string, ScreenPath>,
  device: BrowserContextOptions,
) {
  // Make the hackathon last for two days: some screens need it to be running.
  await app.backend.sql(
    `update events set event_date = app.today(), end_date = app.today() + 1, event_time = '00:00', end_time = '00:00'
     where title = 'Hack the Gap'`,
  );
  const violations: Record<string, string[]> = {};
  const walk = async (part: [string, ScreenPath][]) => {
    let open: ScreenPath = { at: part[0][1].at };
    const page = await app.open({ at: open.at, device, as: await signInDemoAccount(app, role) });
    for (const [name, way] of part) {
      await goToScreen(page, way, open);
      open = way;
      const screenViolations = await findViolations(page);
      if (screenViolations.length) violations[name] = screenViolations;
    }
  };
  const all = Object.entries(screens);
  const parts = Array.from({ length: Math.ceil(all.length / SCREENS_PER_CONTEXT) }, (_, part) =>
    all.slice(part * SCREENS_PER_CONTEXT, (part + 1) * SCREENS_PER_CONTEXT),
  );
  await Promise.all(parts.map(walk));
  return violations;
}
