/*
 * These tests check who an event is recommended to and what a user gets to see. route_event
 * matches an event with profiles and stores a row per match in event_traffic_routes, while
 * events_for_me picks and orders a reader's list. The remaining tests cover the taste score,
 * shared likes and invitations. Matching looks at all profiles and events in the database, so
 * several tests use a city or category of their own to stay apart from others.
 */
import { randomUUID } from 'node:crypto';
import type { Person } from '../../server/testing';
import { anna, backend, ben, cohost, event, organiser, postEvent, setUpEvent } from './eventSetup';
import { daysAhead, unwrap } from './helpers';

setUpEvent();

describe('recommendations', () => {
  // Reads the table directly, because clients don't get these rows. Sorting by username lets tests
  // rely on anna coming before ben.
  const routes = (id: string) =>
    backend.sql(
      `select p.username, r.* from event_traffic_routes r join profiles p on p.id = r.user_id where event_id = $1 order by 1`,
      [id],
    );

  test('match the audience on the server and return a rounded size', async () => {
    const set = (who: Person, columns: string) =>
      backend.sql(`update profiles set ${columns} where id = $1`, [who.id]);
    // Spaces and capitals must not prevent a match with 'Durban', and 'nurse' has to be found
    // within 'Senior Nurse'. The cohost lives in the right city too, but isn't discoverable and
    // must be left out.
    await set(anna, `city = ' DURBAN '`);
    await set(ben, `career_title = 'Senior Nurse'`);
    await set(cohost, `city = 'Durban', is_discoverable = false`);
    const audience = { cities: ['Durban'], careers: ['nurse'], match_mode: 'any' };
    const targetedEvent = await postEvent({ audience });
    // Small audiences are reported as 0. From 50 users on, the size is approximate and rounded to tens.
    expect(await unwrap(organiser.client.rpc('route_event', { p_event_id: targetedEvent }))).toBe(0);
    // Anna matches by city and ben by profession, yet both get the same reason, so it doesn't
    // reveal which condition applied.
    expect((await routes(targetedEvent)).map((r) => [r.username, r.route_score, r.route_reason])).toEqual([
      ['anna', '0.95', 'for you — your city & your profession'],
      ['ben', '0.95', 'for you — your city & your profession'],
    ]);
    const strict = await postEvent({ audience: { ...audience, match_mode: 'all' } });
    const nobody = await postEvent({ audience: { age_max: 0 } });
    for (const id of [strict, nobody])
      expect(await unwrap(organiser.client.rpc('route_event', { p_event_id: id }))).toBe(0);
    // Rows for the organiser's event exist at this point, but even the organiser can't read who
    // was matched.
    expect(await unwrap(organiser.client.from('event_traffic_routes').select('id'))).toEqual([]);

    // A small radius matches the centre of the user's grid cell, never the exact position.
    await set(anna, 'lat = -26.2012, lon = 28.0412');
    const countReached = async (lat: number, lon: number) => {
      const near = await postEvent({ lat, lon, audience: { radius_km: 0.1 } });
      await unwrap(organiser.client.rpc('route_event', { p_event_id: near }));
      return (await routes(near)).length;
    };
    // Anna's exact position is about 180 m from the cell centre at -26.2, 28.04. With a radius of
    // 100 m, an event at her real position misses her and one at the centre reaches her.
    expect([await countReached(-26.2012, 28.0412), await countReached(-26.2, 28.04)]).toEqual([0, 1]);

    await backend.sql(`
      insert into auth.users (id, email, raw_user_meta_data)
      select gen_random_uuid(), 'many' || n || '@example.com', '{"city": "Springbok", "birth_year": 1990}' from generate_series(1, 152) n`);
    const many = await postEvent({ audience: { cities: ['Springbok'] } }, cohost);
    const about = await unwrap(cohost.client.rpc('route_event', { p_event_id: many }));
    // The 152 new users may be reported as any multiple of ten from 110 to 160, which leaves room
    // for the approximation.
    expect([about % 10, about >= 110 && about <= 160]).toEqual([0, true]);
  });

  test('one host with many events leaves room for others', async () => {
    const [club, bar, reader] = await backend.people('programme', 'one_night_bar', 'reads_on');
    await backend.sql(`update profiles set city = 'Upington' where id = $1`, [reader.id]);
    const audience = { cities: ['Upington'], match_mode: 'any' };
    const invite = async (who: Person, event_date: string) => {
      const id = await postEvent({ audience, event_date }, who);
      await unwrap(who.client.rpc('route_event', { p_event_id: id }));
      return id;
    };
    // At 90 days ahead, this event would come last if the date alone decided.
    const late = await invite(bar, daysAhead(90));
    const nights: string[] = [];
    // Counts down, so nights[0] is 12 days ahead and was posted first, while nights[11] is
    // tomorrow and was posted last.
    for (let night = 12; night > 0; night--) nights.push(await invite(club, daysAhead(night)));
    const ids = (rows: { id: string }[]) => rows.map(({ id }) => id);
    // The club gets its three nearest nights, and then the bar has its turn although nine more
    // club nights are sooner.
    expect(ids(await unwrap(reader.client.rpc('events_for_me')))).toEqual([
      nights[11],
      nights[10],
      nights[9],
      late,
    ]);
    // Declining tomorrow's event frees a place for the club's next night, nights[8], which is four
    // days ahead.
    await unwrap(reader.client.from('event_rsvps').insert({ event_id: nights[11], status: 'not_going' }));
    expect(ids(await unwrap(reader.client.rpc('events_for_me')))).toEqual([
      nights[10],
      nights[9],
      nights[8],
      late,
    ]);

    const newest = reader.client
      .rpc('listed_events', undefined, { get: true })
      .select('id, author_id, new_since');
    const first = ids(
      await unwrap(newest.order('new_since', { ascending: false }).in('author_id', [club.id, bar.id])),
    );
    // Five club nights count as new, with the latest of them first. Those posted after them rank
    // behind the bar's event, which is older than all of them.
    expect(first.slice(0, 6)).toEqual([...nights.slice(0, 5).reverse(), late]);
    const { error } = await club.client
      .from('events')
      .update({ new_since: '2099-01-01' })
      .eq('id', nights[11]);
    // The update returns no error but has no effect: nights[11] stays last instead of jumping to
    // the top. The builder keeps the order and filter added above, and awaiting it again sends a
    // new request.
    expect([error, ids(await unwrap(newest)).at(-1)]).toEqual([null, nights[11]]);
  });

  test('show only the nearest stop of a tour', async () => {
    const [band, reader] = await backend.people('on_tour', 'waits_at_home');
    await backend.sql(`update profiles set city = 'Pofadder' where id = $1`, [reader.id]);
    const series_id = randomUUID();
    const audience = { cities: ['Pofadder'], match_mode: 'any' };
    const stops: string[] = [];
    for (let stop = 1; stop <= 7; stop++) {
      // Six stops are in one place and the seventh is exactly where the reader looks from. It is
      // also the last by date, so distance has to outweigh the date.
      const location = stop < 7 ? { lat: -33.9, lon: 18.4 } : { lat: -29.1, lon: 19.4 };
      stops.push(await postEvent({ series_id, audience, event_date: daysAhead(stop), ...location }, band));
      await unwrap(band.client.rpc('route_event', { p_event_id: stops.at(-1) }));
    }
    // A stop can't leave the tour; otherwise every stop would be a recommendation of its own.
    const leave = band.client.from('events').update({ series_id: null }).eq('id', stops[0]);
    // The request is sent when it is awaited here. 42501 is the PostgreSQL code for insufficient
    // privilege.
    expect((await leave).error?.code).toBe('42501');
    const newer = await backend.sql('select from events where series_id = $1 and new_since = created_at', [
      series_id,
    ]);
    // All seven stops keep their creation time as new_since, unlike the separate events of the
    // club above, where those beyond five fell behind.
    expect(newer).toHaveLength(7);
    const suited = await unwrap(reader.client.rpc('events_for_me', { p_lat: -29.1, p_lon: 19.4 }));
    expect(suited.map(({ id }: any) => id)).toContain(stops[6]);
  });

  test('an event with every category ranks low', async () => {
    const reader = await backend.person('likes_theremins');
    const otherCategories = Array.from({ length: 40 }, (_, index) => `kind_${index}`);
    const everything = await postEvent({
      event_date: daysAhead(5),
      categories: ['theremin', 'kazoo', ...otherCategories],
    });
    const concert = await postEvent({ event_date: daysAhead(9), categories: ['theremin'] });
    const six = await postEvent({
      event_date: daysAhead(4),
      category: 'music',
      categories: ['theremin', ...otherCategories.slice(5, 10)],
    });
    const suited = await unwrap(reader.client.rpc('events_for_me', { p_tastes: [['theremin'], ['kazoo']] }));
    // The event with 42 categories fits both tastes and is four days sooner than the concert, but
    // still comes last. Six categories do no such harm: that event stays ahead of the concert.
    expect(suited.map(({ id }: any) => id)).toEqual([six, concert, everything]);
  });

  test('list matches of the next 14 days first, with five slots', async () => {
    // Without a birth year the reader's age is unknown, which matters for the event with a minimum
    // age below.
    const [reader, club] = [
      await backend.person('plays_ocarina', { birth_year: null }),
      await backend.person('ocarina_club'),
    ];
    const match = (days: number, row: object = {}, author?: Person) =>
      postEvent({ event_date: daysAhead(days), categories: ['ocarina'], ...row }, author);
    // Fits both tastes but is outside the 14 days, so it shouldn't displace the nearer matches.
    const late = await match(20, { categories: ['ocarina', 'bagpipe'] });
    await match(3, { min_age: 18 });
    const nights: string[] = [];
    for (let night = 1; night <= 6; night++) nights.push(await match(night, {}, club));
    const suited = () => unwrap(reader.client.rpc('events_for_me', { p_tastes: [['ocarina'], ['bagpipe']] }));
    const ids = (rows: any[]) => rows.map(({ id }) => id);
    const recommendedIds = ids(await suited());
    expect(recommendedIds).toHaveLength(5);
    // Three club nights come first, then the late event, and a fourth club night fills the last
    // slot. The event for adults is missing, as the next check confirms by allowing nothing but
    // club nights besides the late one.
    expect(recommendedIds.indexOf(late)).toBe(3);
    expect(nights).toEqual(expect.arrayContaining(recommendedIds.filter((id) => id !== late)));
    await unwrap(reader.client.from('profiles').update({ birth_date: '1990-01-01' }).eq('id', reader.id));
    expect(await suited()).toHaveLength(5);
    // Now that the reader is known to be an adult, the event in three days joins the three club
    // nights, which moves the late one from index 3 to 4.
    expect(ids(await suited()).indexOf(late)).toBe(4);
  });

  test('calculate the same taste score as the app', async () => {
    const taste = (who: Person, row: Record<string, unknown>) =>
      unwrap(
        who.client.from('user_deep_profile').upsert({ user_id: who.id, profile_confidence: 0.5, ...row }),
      );
    await taste(anna, {
      category_vector: { music: 1 },
      avg_spend: 1000,
      preferred_cities: ['Durban'],
      completion_rate: 0.9,
    });
    // A list instead of an object, no hours and a distance of zero: a profile like this must not
    // make the calculation fail for everyone.
    await taste(ben, { category_vector: ['x'], hour_buckets: [], avg_distance_km: 0 });
    const gig = await postEvent({
      category: 'music',
      event_time: '23:00',
      city: 'Durban',
      categories: ['jazz'],
    });
    expect(await unwrap(organiser.client.rpc('route_event', { p_event_id: gig, p_kind: 'taste' }))).toBe(0);
    const [annas, bens] = await routes(gig);
    // Factors: 1 / √(1 + 0.6²), 2.5 of 24 hours and 1 of 7 days, free for a spender, a favourite city, a
    // mixed crowd, average trust.
    const parts = { cat: 0.857493, temporal: 0.119643, price: 0.8, location: 0.9, social: 0.75, trust: 1 };
    // For example, temporal is 0.6 × 2.5/24 + 0.4 × 1/7 = 0.0625 + 0.057143 = 0.119643, and cat is
    // 1 / 1.16619 = 0.857493.
    for (const [part, value] of Object.entries(parts))
      expect(Number(annas[`${part}_score`])).toBeCloseTo(value, 5);
    expect(Number(annas.route_score)).toBeCloseTo(0.833941, 5);
    expect(annas.route_reason).toBe(
      'strong category match, within usual travel radius, high-intent attendee',
    );
    expect(bens).toMatchObject({ cat_score: '0', route_reason: 'general interest signal' });
  });

  test('use the likes of users with similar taste', async () => {
    const [shared, otherEvent, unliked] = [await postEvent(), await postEvent(), await postEvent()];
    const like = (who: Person, id: string) =>
      unwrap(who.client.rpc('increment_vibe_count', { p_event_id: id, p_user_id: who.id }));
    // This shared like is what makes ben's taste count as similar to anna's.
    for (const who of [anna, ben]) await like(who, shared);
    await like(ben, otherEvent);
    const scores = await unwrap(
      anna.client.rpc('collaborative_scores', { p_event_ids: [shared, otherEvent, unliked] }),
    );
    // Anna already likes the shared event, and nobody similar likes the third, so both are left
    // out instead of getting a score of 0.
    expect(scores).toEqual([{ event_id: otherEvent, score: 1 }]);
  });

  test('notify a user once a day and never across a block', async () => {
    await unwrap(ben.client.from('user_blocks').insert({ blocker_id: ben.id, blocked_id: cohost.id }));
    const invite = () =>
      unwrap(
        cohost.client.rpc('invite_to_event', {
          p_event_id: event,
          p_user_ids: [anna.id, ben.id, cohost.id, anna.id],
        }),
      );
    // Of the four ids, one counts: anna is listed twice, ben has blocked the cohost, and the
    // cohost is the sender. The second call starts after the first has finished and finds that
    // anna was already notified today.
    expect([await invite(), await invite()]).toEqual([1, 0]);
    const [notice] = await unwrap(
      anna.client.from('notifications').select('title, body').eq('type', 'event_invite'),
    );
    expect(notice).toEqual({ title: "You're invited 🎉", body: 'cohost invited you to "Rooftop jazz"' });
  });
});
