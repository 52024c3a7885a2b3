-- Creates events from the programme.
create function demo.price(p_price text) returns text language sql immutable as $$
  select case when p_price = 'FREE' then 'FREE' else (
    select json_object_agg(name, amount order by place)::text
    from unnest(string_to_array(p_price, '/'), array['general', 'vip', 'vvip']) with ordinality price (amount, name, place)
    where amount is not null) end
$$;

insert into events (id, author_id, title, description, category, categories, category_color, event_date, end_date, event_time, end_time,
  venue_name, address, city, lat, lon, price, price_min, price_max, media, media_urls, cover_url, poster_mode, host_name,
  age_restriction, min_age, tags, power_backup, capacity, rsvp_tiers, schedule, secret_act, secret_reveal_threshold,
  series_id, tour_stop_index, is_recurring, recurrence_type, recurrence_interval, recurrence_days, next_occurrence,
  sport_type, status, is_verified, created_at, updated_at)
select demo.event(p.slug), host.id, p.title, concat_ws(' ', p.description, hashtags.text), category, string_to_array(split_part(p.keys, '/', 2), ' '), colour.code,
  day, day + (p.more ->> 'days')::integer, split_part(p.hours, '-', 1), split_part(p.hours, '-', 2),
  v.name, v.address, v.city, v.lat, v.lon,
  demo.price(p.price), amounts.least, amounts.most,
  jsonb_build_array(jsonb_build_object('url', url, 'type', 'image')), jsonb_build_array(url), url, is_poster, host.display_name,
  (p.more ->> 'age')::integer, (p.more ->> 'age')::integer, p.more -> 'tags', p.more ->> 'power', (p.more ->> 'capacity')::integer,
  p.more -> 'tiers', p.more -> 'schedule', p.more ->> 'secret', (p.more ->> 'reveal')::integer,
  case when p.more ? 'tour' then demo.id('tour') end, (p.more ->> 'tour')::integer,
  p.more ? 'weekly', case when p.more ? 'weekly' then 'weekly' end, 1,
  case when p.more ? 'weekly' then array[extract(dow from day)::integer] end, case when p.more ? 'weekly' then day end,
  case when category = 'sport' then split_part(split_part(p.keys, '/', 2), ' ', 1) end,
  coalesce(p.more ->> 'status', 'published'), host.is_verified, posted, posted
from demo.programme p
join demo.venues v on v.key = p.venue
join profiles host on host.username = p.host
cross join lateral (select demo.day(p.away, p.weekdays) as day, split_part(p.keys, '/', 1) as category,
  demo.picture('events/' || p.picture) as url,
  p.picture ~ '^(amapiano-roof|kasi-night-market|comedy-haha|salt-sunrise|cellar-jazz|deep-house|jacaranda-poetry|thrift-swap|shisa-nyama|bars-boombox|rise-and-sing|last-taxi-home|shweshwe-runway|long-table|ruck-and-roar|run-the-ridge|kasi-knockout|press-start|hack-the-gap|page-turners|our-beads|love-out-loud|low-and-slow|big-little-day)$' as is_poster) as drawn
cross join lateral (
  -- Posted one to four weeks before the event.
  select least(now() - interval '2 hours', day - interval '3 days')
    - demo.chance('posted' || p.slug) * interval '20 days' as posted) timing
cross join lateral (
  select string_agg('#' || word, ' ') as text
  from regexp_split_to_table(split_part(p.keys, '/', 2), ' ') word
  where word in ('amapiano', 'jazz', 'braai', 'open_mic', 'storytelling', 'netball', 'heritage', 'foodmarket')) hashtags
left join lateral (
  select min(amount::numeric) as least, max(amount::numeric) as most
  from unnest(string_to_array(nullif(p.price, 'FREE'), '/')) amount) amounts on true
join (values
  ('music', '#8b5cf6'), ('nightlife', '#7c3aed'), ('dance', '#ec4899'), ('dating', '#ec4899'), ('food', '#f97316'), ('market', '#f97316'),
  ('kids', '#f59e0b'), ('travel', '#0ea5e9'), ('art', '#f472b6'), ('fashion', '#d946ef'), ('books', '#92400e'), ('crafts', '#d97706'),
  ('sport', '#10b981'), ('wellness', '#10b981'), ('gaming', '#3b82f6'), ('cars', '#64748b'), ('biz', '#6366f1'), ('edu', '#0891b2'),
  ('religion', '#a78bfa'), ('politics', '#1d4ed8'), ('science', '#0891b2')) colour (key, code) on colour.key = category
order by posted;

-- Some hosts add photos of the previous event, except to posters.
update events e set media = e.media || album.media, media_urls = e.media_urls || album.urls
from (
  select demo.event(p.slug) as id, jsonb_agg(jsonb_build_object('url', url, 'type', 'image') order by url) as media, jsonb_agg(url order by url) as urls
  from demo.programme p
  cross join lateral regexp_replace(p.picture, '-\d$', '') scene
  cross join lateral (select demo.picture('photos/' || scene || shot) as url from unnest(array['-a', '-b']) shot) photos
  where scene not in ('mountain-night', 'croissant') and demo.chance('album' || p.slug) < 0.4
  group by p.slug) album
where e.id = album.id and not e.poster_mode;

insert into event_series (id, creator_id, name, description, cover_url, category, stop_count, city_count)
values (demo.id('tour'), demo.person('observatory.stage'), 'The Last Taxi Home', 'One play, five cities, fifteen seats in the taxi. The route changes with every town.',
  demo.picture('events/last-taxi-home'), 'art', 5, 5);

-- The clubs of the leagues, and the matches of the programme.
create table demo.clubs (slug text primary key, name text not null, sport text not null, city text not null, colour text not null, owner text not null, motto text not null);
insert into demo.clubs values
  ('vilakazi-rovers', 'Vilakazi Rovers', 'soccer', 'Soweto', '#f59e0b', 'katlego.red', 'Small street, big noise.'),
  ('meadowlands-comets', 'Meadowlands Comets', 'soccer', 'Soweto', '#3b82f6', 'kasi.premier', 'Fast, loud and usually late.'),
  ('alex-thunder', 'Alex Thunder', 'soccer', 'Johannesburg', '#111827', 'mandla.nkosi', 'You hear us before you see us.'),
  ('tembisa-royals', 'Tembisa Royals', 'soccer', 'Johannesburg', '#7c3aed', 'kasi.premier', 'Shirts ironed, boots polished.'),
  ('gugulethu-waves', 'Gugulethu Waves', 'soccer', 'Cape Town', '#06b6d4', 'luthando.q', 'We keep coming.'),
  ('umlazi-falcons', 'Umlazi Falcons', 'soccer', 'Durban', '#16a34a', 'themba.locs', 'Eyes up.'),
  ('mangaung-lions', 'Mangaung Lions', 'soccer', 'Bloemfontein', '#dc2626', 'kasi.premier', 'Last to leave the field.'),
  ('polokwane-baobabs', 'Polokwane Baobabs', 'soccer', 'Polokwane', '#ea580c', 'kabza.tau', 'Hard to move.'),
  ('algoa-dolphins', 'Algoa Dolphins', 'netball', 'Gqeberha', '#0891b2', 'algoa.netball', 'High hands, quick feet.'),
  ('border-queens', 'Border Queens', 'netball', 'Gqeberha', '#db2777', 'algoa.netball', 'Crowns on.'),
  ('jacaranda-jewels', 'Jacaranda Jewels', 'netball', 'Pretoria', '#8b5cf6', 'refilwe.mo', 'Cut sharp.'),
  ('lowveld-leopards', 'Lowveld Leopards', 'netball', 'Mbombela', '#ca8a04', 'nomsa.d', 'Quiet until the whistle.'),
  ('highveld-oaks', 'Highveld Oaks', 'rugby', 'Pretoria', '#166534', 'ruan.botha', 'Deep roots since 1921.'),
  ('karoo-rams', 'Karoo Rams', 'rugby', 'Bloemfontein', '#7f1d1d', 'pieter.steyn', 'Heads down.');

insert into clubs (id, owner_id, name, short_name, sport_type, city, bio, logo_url, home_ground, founded_year, is_verified)
select demo.id(slug), demo.person(owner), name, upper(left(split_part(name, ' ', 2), 3)), sport, city, motto, demo.picture('crests/' || slug),
  city, 1950 + (demo.chance(slug) * 70)::integer, true
from demo.clubs;

insert into competitions (id, name, sport_type, kind, region, organizer_id) values
  (demo.id('kasi premier'), 'Kasi Premier League', 'football', 'league', 'South Africa', demo.person('kasi.premier')),
  (demo.id('coast to plateau'), 'Coast to Plateau Netball Cup', 'netball', 'cup', 'South Africa', demo.person('algoa.netball'));
insert into seasons (id, competition_id, name, is_current) values
  (demo.id('this season'), demo.id('kasi premier'), 'This season', true),
  (demo.id('this cup'), demo.id('coast to plateau'), 'This season', true);

insert into sport_teams (id, event_id, club_id, name, short_name, logo_url, color1, position)
select demo.id(p.slug || side || club.slug), demo.event(p.slug), demo.id(club.slug), club.name, upper(left(split_part(club.name, ' ', 2), 3)),
  demo.picture('crests/' || club.slug), club.colour, side
from demo.programme p
cross join lateral jsonb_array_elements_text(p.more -> 'match') with ordinality team (slug, side)
join demo.clubs club on club.slug = team.slug;

insert into event_sport_config (event_id, sport_type, format, periods)
select demo.event(slug), replace(split_part(split_part(keys, '/', 2), ' ', 1), 'football', 'soccer'), 'single', 2 from demo.programme where more ? 'match';

insert into sport_matches (id, event_id, round, round_number, match_number, home_team_id, away_team_id, scheduled_at, status,
  home_score, away_score, result, started_at, ended_at)
select demo.id('match ' || p.slug), e.id, 'League', 1, 1, demo.id(p.slug || 1 || (p.more -> 'match' ->> 0)), demo.id(p.slug || 2 || (p.more -> 'match' ->> 1)),
  app.event_start(e), case when p.more ? 'score' then 'completed' else 'scheduled' end,
  (p.more -> 'score' ->> 0)::integer, (p.more -> 'score' ->> 1)::integer, case when p.more ? 'score' then 'home_win' end,
  case when p.more ? 'score' then app.event_start(e) end, case when p.more ? 'score' then app.event_end(e) end
from demo.programme p join events e on e.id = demo.event(p.slug)
where p.more ? 'match';

-- Creates a league of all football clubs, each against each, after this many matchdays.
insert into event_sport_config (event_id, sport_type, format)
select demo.event(slug), 'soccer', 'league' from demo.programme where more ? 'league';
insert into sport_teams (id, event_id, club_id, name, short_name, logo_url, color1, position)
select demo.id(p.slug || club.slug), demo.event(p.slug), demo.id(club.slug), club.name, upper(left(split_part(club.name, ' ', 2), 3)),
  demo.picture('crests/' || club.slug), club.colour, row_number() over (order by club.slug)
from demo.programme p join demo.clubs club on club.sport = 'soccer'
where p.more ? 'league';
insert into sport_matches (event_id, round, round_number, match_number, home_team_id, away_team_id, status, home_score, away_score)
select h.event_id, 'Matchday ' || day, day, pair + 1, h.id, a.id, case when played then 'completed' else 'scheduled' end,
  case when played then floor(demo.chance(h.id || 'scores') * 4 * demo.chance(day || h.name) + 0.3) end,
  case when played then floor(demo.chance(a.id || 'scores') * 4 * demo.chance(day || a.name)) end
from demo.programme p
cross join generate_series(1, 7) day
cross join generate_series(0, 3) pair
cross join lateral (select day <= (p.more ->> 'league')::integer as played) so_far
join sport_teams h on h.event_id = demo.event(p.slug) and h.position = 1 + case pair when 0 then 7 else (day + pair) % 7 end
join sport_teams a on a.event_id = h.event_id and a.position = 1 + (day - pair + 7) % 7
where p.more ? 'league';

update events e set competition_id = case when e.sport_type = 'football' then demo.id('kasi premier') else demo.id('coast to plateau') end
from demo.programme p where e.id = demo.event(p.slug) and p.more ? 'match' and e.sport_type in ('football', 'netball');

