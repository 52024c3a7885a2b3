/*
 * Fills in the whole event form once and compares the stored row with what was entered. The form
 * is described as a list of steps, which one helper turns into presses and inputs. Dates are
 * picked in the next month, so they lie in the future whatever day the test runs, and the expected
 * values are derived from the same month. The steps depend on their order, since many fields
 * appear after the press that precedes them.
 */
import type { Locator } from 'playwright-core';
import { localDay } from '../src/core/time/time';
import { findControl, journey } from './journey';

const app = journey();

/** The name of a control to press or, with a text, of a field to fill. */
type FormStep = [name: string | RegExp, text?: string];

/**
 * A step without a text is a press, and a step with one fills a field. The steps run one after the
 * other, so a press such as "Contacts" can open the section whose fields follow.
 */
async function applySteps(sheet: Locator, steps: FormStep[]) {
  for (const [name, text] of steps) {
    if (text === undefined) await findControl(sheet, name).click();
    else await sheet.getByLabel(name, { exact: true }).fill(text);
  }
}

test('stores every field of the event form', async () => {
  const host = await app.backend.person('host');
  const page = await app.open({ as: host });
  await findControl(page.locator('body'), 'Post a Yolv').click();
  // Locators are looked up again at each use. The first dialog stays the form, while the last one
  // is whichever picker is open above it, or the form itself if there is none.
  const sheet = page.getByRole('dialog').first();
  const onTop = page.getByRole('dialog').last();
  /** Opens the calendar with `button` and picks a day, in the next month if `isNextMonth` is set. */
  const pick = async (button: RegExp, day: number, isNextMonth = false) =>
    applySteps(onTop, [
      [button],
      ...(isNextMonth ? [['Next month'] as FormStep] : []),
      [new RegExp(`^${day} `)],
      [new RegExp(`0?${day} .* 20\\d\\d$`)],
    ]);

  await applySteps(sheet, [
    ['Event Title *', 'Deep End'],
    ["What's the vibe? *", 'Vinyl, wine and a warm roof.'],
    ['Venue / Address *', 'Sky Deck, Braamfontein'],
    ['City', 'Johannesburg'],
    ['Power during load-shedding'],
    ['Generator'],
    ['Good to know'],
    ['♿ Wheelchair access'],
    ['Secret headliner (optional)'],
    ['What is a secret headliner?'],
    ['Secret headliner', 'Lady Blue'],
    ['Reveal at how many RSVPs?', '40'],
    ['Contacts'],
    ['Contact Number (Optional)', '+27 82 555 0123'],
    ['Contact Email (Optional)', 'hello@skydeck.example'],
  ]);
  // Just the start date turns to the next month. The calendar for the end date is expected to open
  // on that month already, so the 10th follows the 9th.
  await pick(/^Date:/, 9, true);
  // Both times are confirmed without a change, so the form's default of 20:00 is stored for each.
  await applySteps(onTop, [[/^Start time:/], ['Confirm Time']]);
  await applySteps(onTop, [[/^End time:/], ['Confirm Time']]);
  await pick(/^End date:/, 10);
  // localDay counts months from 1 and Date.UTC from 0, so the same number means the next month:
  // "2030-01-15" gives 9 February 2030. In December, month 12 rolls over to January of the next
  // year.
  const [year, month] = localDay().split('-').map(Number);
  const first = new Date(Date.UTC(year, month, 9));
  // The weekday is formatted in UTC, like the date itself; a local time zone could shift it to the
  // day before.
  const weekday = first.toLocaleDateString('en', { weekday: 'long', timeZone: 'UTC' });
  await applySteps(sheet, [['Recurring Event'], ['Weekly'], [weekday], ['2 Wks']]);
  // The 28th exists in every month, so this step works at any time of the year.
  await pick(/^Series end date:/, 28);
  await applySteps(sheet, [['Next']]);
  await sheet.getByText(/^This schedule applies to every date\./).waitFor();
  await applySteps(sheet, [
    ['Add a timeline'],
    ['Time (e.g. 22:00)', '22:00'],
    ['Activity / Set title *', 'Main set'],
    ['Performer / Artist (optional)', 'Lady Blue'],
    ['Notes / details (optional)', 'On the roof'],
    ['Day 2'],
    ['Add'],
    ['Concert'],
    [/^Pick from/],
  ]);
  await applySteps(onTop, [['Jazz'], ['Confirm (1)']]);
  // The sheet starts with matching any criterion, and pressing that control switches to "all".
  // Phase 1 is added and removed again, so it must not show up in the stored price.
  await applySteps(sheet, [
    ['Next'],
    ['Ticket / RSVP Link', 'tickets.example.com/deep-end'],
    ['21+'],
    ['≤45'],
    ['Who is this for?'],
    ['👩 Women'],
    ['isiZulu'],
    ['Surname(s)', 'Dlamini, Nkosi'],
    ['20 km'],
    [/^Match ANY/],
    ['Entry / Gen (R)', '150'],
    ['VIP (R)', '350'],
    ['VVIP (R)', '600'],
    ['Add Early Bird'],
    ['Price of Early Bird', '90'],
    ['Add Phase 1'],
    ['Remove Phase 1'],
    ['Announce event'],
  ]);
  await sheet.waitFor({ state: 'detached' });

  // Dates are cast to text to compare them as plain strings. The secret act is kept in a separate
  // table, and the inner join returns no row if it was not stored.
  const [event] = await app.backend.sql(
    `select e.*, event_date::text, end_date::text, recurrence_end_date::text, kept.secret_act
     from events e join app.event_secrets kept on kept.event_id = e.id where author_id = $1`,
    [host.id],
  );
  // The year and month come from the stored start date, such as "2030-02", so the other dates must
  // fall into the same month.
  const eventMonth = event.event_date.slice(0, 7);
  expect(event).toMatchObject({
    title: 'Deep End',
    description: 'Vinyl, wine and a warm roof.',
    address: 'Sky Deck, Braamfontein',
    city: 'Johannesburg',
    power_backup: 'generator',
    tags: ['wheelchair'],
    secret_act: 'Lady Blue',
    secret_reveal_threshold: 40,
    contact_phone: '+27 82 555 0123',
    contact_email: 'hello@skydeck.example',
    event_date: `${eventMonth}-09`,
    event_time: '20:00',
    end_date: `${eventMonth}-10`,
    end_time: '20:00',
    is_recurring: true,
    recurrence_type: 'weekly',
    recurrence_interval: 2,
    recurrence_days: [first.getUTCDay()],
    recurrence_end_date: `${eventMonth}-28`,
    schedule: [{ time: '22:00', title: 'Main set', performer: 'Lady Blue', notes: 'On the roof', day: 2 }],
    category: 'music',
    categories: ['jazz'],
    ticket_url: 'https://tickets.example.com/deep-end',
    age_restriction: 21,
    age_max: 45,
    audience: {
      age_min: 21,
      age_max: 45,
      genders: ['female'],
      languages: ['zul'],
      surnames: ['Dlamini', 'Nkosi'],
      radius_km: 20,
      match_mode: 'all',
    },
    price: JSON.stringify({ general: '150', vip: '350', vvip: '600', 'Early Bird': '90' }),
  });
});
