-- Follows, RSVPs, check-ins and ratings. The tables' triggers update the counts.

insert into follows (follower_id, following_id, created_at)
select fan, idol, at
from (
  select demo.person(a.username) as fan, demo.person(b.username) as idol,
    now() - demo.chance('since' || a.username || b.username) * interval '200 days' as at
  from demo.people a
  join demo.people b on b.username <> a.username and b.picture is not null
  where a.gender is not null
    and demo.chance('follows' || a.username || b.username) < case
      when a.role = 'member' or b.role = 'member' and a.picture is not null then 0.6
      when b.role = 'organiser' then 0.4
      when a.picture is null then case when a.city = b.city then 0.24 else 0.06 end
      when a.city = b.city then 0.65
      else 0.2 end
) follows
order by at;

-- The demo member's closest friends, who follow each other.
insert into follows (follower_id, following_id, created_at)
select one, other, now() - interval '150 days'
from unnest(array['lerato.molefe', 'katlego.red', 'karabo.phiri', 'sofia.ferreira', 'chloe.adams', 'sipho.live', 'refilwe.mo']) friend,
  lateral (values (demo.person('thandi.m'), demo.person(friend)), (demo.person(friend), demo.person('thandi.m'))) pair (one, other)
on conflict do nothing;

insert into crews (id, name, description, icon, color, owner_id, created_at) values
  (demo.id('front row'), 'Front Row', 'Whoever is closest to the speakers books the taxi.', 'music', '#8b5cf6', demo.person('thandi.m'), now() - interval '90 days'),
  (demo.id('sunday feet'), 'Sunday Feet', 'Slow runs, fast breakfasts.', 'account-group', '#10b981', demo.person('karabo.phiri'), now() - interval '60 days'),
  (demo.id('kopanong team'), 'Kopanong Team', 'Doors, decks and duct tape.', 'piano', '#f97316', demo.person('sipho.live'), now() - interval '200 days'),
  (demo.id('bunny research'), 'Bunny Chow Research Group', 'We take minutes.', 'account-group', '#f59e0b', demo.person('priya.n'), now() - interval '45 days');
insert into crew_members (crew_id, user_id, role, joined_at)
select c.id, demo.person(username), case when c.owner_id = demo.person(username) then 'owner' else 'member' end, c.created_at + place * interval '20 hours'
from crews c
join (values
  ('front row', '{thandi.m,lerato.molefe,katlego.red,sofia.ferreira,refilwe.mo}'::text[]),
  ('sunday feet', '{karabo.phiri,thandi.m,fatima.essop,harpreet.s}'),
  ('kopanong team', '{sipho.live,mandla.nkosi,lerato.molefe,kabza.tau}'),
  ('bunny research', '{priya.n,yusuf.cassim,kiran.pillay,zinhle.nd}')) member (crew, usernames) on demo.id(member.crew) = c.id
cross join lateral unnest(member.usernames) with ordinality one (username, place);
insert into crew_invites (crew_id, inviter_id, invitee_id, created_at)
values (demo.id('bunny research'), demo.person('priya.n'), demo.person('thandi.m'), now() - interval '5 hours');

-- Ranks all events for each user, by distance and taste. The top ones get the RSVP "going", some others "maybe".
create temp table chosen as
select e.id as event_id, who.user_id, who.liked, who.place, p.crowd, p.away, e.created_at as posted,
  demo.chance('answer' || p.slug || who.username) as luck, who.picture is not null as is_known
from demo.programme p
join events e on e.id = demo.event(p.slug)
cross join lateral (
  select demo.person(q.username) as user_id, q.username, q.picture, q.interests && e.categories as liked,
    row_number() over (order by
      case when q.city = e.city then 0 when e.city in ('Johannesburg', 'Soweto', 'Pretoria') and q.city in ('Johannesburg', 'Soweto', 'Pretoria') then 0.35 else 2 end
      + demo.chance(p.slug || q.username) - case when q.interests && e.categories then 0.3 else 0 end - case when q.picture is not null then 0.15 else 0 end) as place
  from demo.people q
  where q.gender is not null and q.role is null and q.username <> p.host
) who
where who.place <= p.crowd * 1.8 + 3;

-- Inserts thousands of RSVPs without triggers, and counts them once afterwards.
set session_replication_role = replica;
insert into event_rsvps (event_id, user_id, status, tier_id, created_at)
select c.event_id, c.user_id,
  case when c.place <= c.crowd then 'going' when c.place <= c.crowd * 1.25 then 'maybe' else 'not_going' end,
  case when c.place <= c.crowd then (
    select case when c.place <= (e.rsvp_tiers -> 1 ->> 'capacity')::integer - (e.title like 'Jabulani%')::integer * 2
      then e.rsvp_tiers -> 1 ->> 'id' else e.rsvp_tiers -> 0 ->> 'id' end
    from events e where e.id = c.event_id) end,
  -- Well-known users respond early, so that they are first in every list.
  c.posted + (until - c.posted) * (case when c.is_known then 0.35 else 1 end) * power(c.luck, 0.6)
from chosen c
cross join lateral (
  select least(now(), app.event_start(e)) as until from events e where e.id = c.event_id) t
where c.place <= c.crowd * 1.3
order by 5;

insert into event_rsvps (event_id, user_id, status, created_at)
select e.id, demo.person(username), answer.status, least(now(), app.event_start(e)) - hours * interval '1 hour'
from (values
  ('thandi.m', 'kasi-market', 'going', 20), ('thandi.m', 'piano-roof', 'going', 70), ('thandi.m', 'haha', 'going', 44), ('thandi.m', 'shisa', 'maybe', 12),
  ('thandi.m', 'soweto-stage', 'going', 90), ('thandi.m', 'run-ridge', 'going', 31), ('thandi.m', 'page-turners', 'going', 6), ('thandi.m', 'lorentz-opening', 'maybe', 26),
  ('thandi.m', 'taxi-jozi', 'going', 52), ('thandi.m', 'mountain-fest', 'maybe', 100),
  ('thandi.m', 'piano-roof-past', 'going', 60), ('thandi.m', 'kasi-market-past', 'going', 30), ('thandi.m', 'haha-past', 'going', 12), ('thandi.m', 'run-ridge-past', 'going', 40),
  ('thandi.m', 'match-past', 'going', 26), ('thandi.m', 'shweshwe-past', 'going', 80), ('thandi.m', 'breakfast-past', 'going', 50),
  ('sipho.live', 'cellar-jazz-2', 'going', 30), ('sipho.live', 'soul-sunday', 'going', 48), ('sipho.live', 'knockout', 'maybe', 15), ('sipho.live', 'kasi-market-past', 'going', 33),
  ('sipho.live', 'cellar-past', 'going', 70)) answer (username, slug, status, hours)
join events e on e.id = demo.event(slug)
order by 4;

insert into event_vibes (event_id, user_id, created_at)
select c.event_id, c.user_id, c.posted + (least(now(), app.event_start(e)) - c.posted) * power(demo.chance('vibe' || c.event_id || c.user_id), 0.7)
from chosen c join events e on e.id = c.event_id
where demo.chance('likes' || c.event_id || c.user_id) < case when c.place <= c.crowd then 0.8 when c.liked then 0.6 else 0.35 end
order by 3;
insert into event_vibes (event_id, user_id, created_at)
select a.event_id, a.user_id, a.created_at from event_rsvps a
where a.user_id in (demo.person('thandi.m'), demo.person('sipho.live')) and a.status = 'going'
order by 3;

set session_replication_role = origin;

update events e set going = answers.going, rsvp_count = answers.total, vibe_count = vibes.total
from (
  select event_id, count(*) filter (where status = 'going') as going, count(*) filter (where status in ('going', 'maybe')) as total
  from event_rsvps group by event_id
) answers
join (select event_id, count(*) as total from event_vibes group by event_id) vibes using (event_id)
where e.id = answers.event_id;
update events set rsvp_tiers = rsvp_tiers where rsvp_tiers is not null; -- recalculates which tiers are full

insert into event_reactions (event_id, user_id, reaction_key, created_at)
select event_id, user_id, (array['fire', 'heart', 'hype', 'fire', 'wow', '100', 'laugh', 'electric'])[1 + floor(luck * 8)::integer], now() - luck * interval '5 days'
from chosen where place <= least(crowd, 40) and demo.chance('reacts' || event_id || user_id) < 0.3 and away between -7 and 30;

insert into saved_events (user_id, event_id, created_at)
select user_id, event_id, now() - luck * interval '9 days' from chosen
where is_known and liked and away >= 0 and demo.chance('keeps' || event_id || user_id) < 0.5;
insert into saved_events (user_id, event_id, created_at)
select demo.person('thandi.m'), demo.event(slug), now() - place * interval '17 hours'
from unnest(array['shweshwe', 'dock-open-air', 'salsa-night', 'thrift', 'cellar-jazz-2', 'photo-expo']) with ordinality kept (slug, place);

insert into event_followers (event_id, user_id, created_at)
select event_id, user_id, created_at from event_rsvps a where status = 'going' and demo.chance('told' || id) < 0.3
on conflict do nothing;
insert into event_reminders (user_id, event_id, remind_at, minutes_before)
select demo.person('thandi.m'), e.id, app.event_start(e) - interval '2 hours', 120
from events e where e.id in (demo.event('haha'), demo.event('soweto-stage'), demo.event('taxi-jozi'));
insert into event_series_followers (series_id, user_id)
select demo.id('tour'), demo.person(username) from unnest(array['thandi.m', 'palesa.mo', 'bra.joe', 'chloe.adams']) username;

-- Full events have a waitlist.
update events e set is_sold_out = true from demo.programme p where e.id = demo.event(p.slug) and p.more ? 'full';
insert into event_waitlist (event_id, user_id, joined_at)
select c.event_id, c.user_id, now() - c.luck * interval '3 days'
from chosen c join events e on e.id = c.event_id
where e.is_sold_out and c.place > c.crowd * 1.3 and c.place <= c.crowd * 1.3 + 5;

-- Past events: check-ins and ratings.
insert into live_checkins (user_id, event_id, lat, lon, checked_in_at, expires_at, created_at)
select a.user_id, e.id, e.lat, e.lon, app.event_start(e) + luck * interval '90 minutes', app.event_end(e), app.event_start(e) + luck * interval '90 minutes'
from events e
cross join lateral (
  select a.user_id, demo.chance('came' || a.event_id || a.user_id) as luck,
    row_number() over (order by a.user_id <> all (array[demo.person('thandi.m'), demo.person('sipho.live')]), a.created_at) as place
  from event_rsvps a where a.event_id = e.id and a.status = 'going'
) a
where app.event_end(e) < now() and e.event_date < app.today() and a.place <= 15
order by 5;

insert into event_checkins (user_id, event_id)
select a.user_id, a.event_id
from event_rsvps a join events e on e.id = a.event_id
where a.status = 'going' and app.event_start(e) < now() - interval '2 hours' and demo.chance('door' || a.event_id || a.user_id) < 0.75;

insert into event_ratings (event_id, user_id, rating, review, created_at)
select c.event_id, c.user_id, (array[5, 5, 4, 5, 4, 5, 3, 5])[1 + floor(luck * 8)::integer],
  (array['Best night in months. Same again please.', 'The sound was clean all the way to the back.', 'Queue at the bar was long, everything else was perfect.',
    'Came alone, left with three new numbers.', 'Please start on time next time.', 'My mother wants to come to the next one.', null, null, 'Loved it. More shade would help.', null, 'Felt safe getting home, thank you.', null])[1 + floor(demo.chance('review' || c.id) * 12)::integer],
  least(now(), app.event_end(e) + luck * interval '2 days')
from event_checkins c join events e on e.id = c.event_id, lateral (select demo.chance('stars' || c.event_id || c.user_id) as luck) l
where luck < 0.45 and app.event_end(e) < now()
order by 5;

-- Triggers have set the current time. Replace it with the day of the event.
set session_replication_role = replica;
update event_checkins c set created_at = at, checked_in_at = at
from events e, lateral (select app.event_start(e) + demo.chance('in' || e.id) * interval '10 minutes' as at) t
where e.id = c.event_id;
update event_checkins c set created_at = c.created_at + luck * interval '80 minutes', checked_in_at = c.checked_in_at + luck * interval '80 minutes'
from (select id, demo.chance('late' || event_id || user_id) as luck from event_checkins) l where l.id = c.id;
update event_stamps s set created_at = app.event_start(e) + interval '40 minutes' from events e where e.id = s.event_id;
update user_paths w set created_at = c.checked_in_at
from live_checkins c join events e on e.id = c.event_id where c.user_id = w.user_id and e.lat = w.dest_lat and e.lon = w.dest_lon;
set session_replication_role = origin;

-- Some stars on crossed paths.
insert into path_stars (from_user_id, to_user_id, event_id, created_at)
select a.user_id, b.user_id, null, max(greatest(a.checked_in_at, b.checked_in_at)) + interval '1 hour'
from live_checkins a join live_checkins b on b.event_id = a.event_id and b.user_id <> a.user_id
where demo.chance('star' || a.user_id || b.user_id) < 0.08
group by a.user_id, b.user_id
on conflict do nothing;
