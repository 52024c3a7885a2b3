import { testBackend } from '../core/backend/testing';

const world = testBackend();

test('posting again after a lost response overwrites all columns', async () => {
  const { insertOneEvent } = await import('../data/events/postedEvents');
  const { newId } = await import('../core/text/ids');
  const { addDays, localDay } = await import('../core/time/time');
  const { toEventRow } = await import('./eventRow');
  const { EMPTY_FORM, EMPTY_SLOT } = await import('./postForm');
  const host = await world.backend.person('host');
  await world.app.signIn(host);
  const day = addDays(localDay(), 7);
  const least = { ...EMPTY_FORM, title: 'Rooftop', pickedDate: day, selectedCategories: ['amapiano'] };
  const whole = {
    ...least,
    ...{ address: '77 Juta Street', city: 'Johannesburg', endDate: addDays(day, 1) },
    ...{
      timeSet: true,
      endTimeSet: true,
      endHour: 4,
      ageMin: 18,
      ageMax: 35,
      capacity: '80',
      secretAct: 'Black Coffee',
    },
    ...{ contactPhone: '027 712 1877', contactEmail: 'a@b.co.za', ticketUrl: 'b.co.za', powerBackup: 'ups' },
    ...{ eventTags: ['loud'], entryPrice: '120', isRecurring: true, recurrence_days: [5] },
    ...{ villagesText: 'Qunu', scheduleItems: [{ ...EMPTY_SLOT, id: '1', time: '20:00', title: 'Doors' }] },
  };
  const post = async (form: typeof EMPTY_FORM, id: string) => {
    const row = toEventRow(form, { id, authorId: host.id, media: [], position: null });
    await insertOneEvent({ ...row, id });
    const [stored] = await world.backend.sql(
      `select to_jsonb(e) - array['id', 'created_at', 'updated_at', 'new_since'] as row from events e where id = $1`,
      [id],
    );
    return stored.row as Record<string, unknown>;
  };
  const [once, again] = [newId(), newId()];
  const first = await post(whole, again);
  expect(first).toMatchObject({ contact_phone: '027 712 1877', age_restriction: 18, capacity: 80 });
  expect(await post(least, again)).toEqual(await post(least, once));
  const exhibition = { ...least, pickedDate: addDays(day, -30), endDate: day };
  expect(await post(exhibition, newId())).toMatchObject({ event_date: addDays(day, -30), end_date: day });
});
