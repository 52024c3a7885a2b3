-- Past check-ins of two regular guests. Most of these events have been deleted by their hosts.
create temp table acts (upto numeric, venue text, title text, category text, color text);
insert into acts values
  (0.24, 'kopanong', 'Kopanong Sessions', 'music', '#8b5cf6'),
  (0.36, 'vilakazi', 'Kasi Night Market', 'food', '#f97316'),
  (0.48, 'back-room', 'New Faces, Old Jokes', 'comedy', '#f59e0b'),
  (0.60, 'basement-44', 'Basement Bounce', 'party', '#ec4899'),
  (0.70, 'lorentz', 'First Thursday', 'art', '#f472b6'),
  (0.80, 'ridge-gate', 'Run the Ridge', 'sport', '#10b981'),
  (0.90, 'jabulani', 'Sunday on the Lawn', 'music', '#8b5cf6'),
  (1.00, 'sandhill', 'Vinyl and Wine', 'music', '#8b5cf6');

insert into event_stamps (user_id, title, venue_name, city, category, stamp_color, touched_down_at, created_at)
select demo.person(night.username), act.title, v.name, v.city, act.category, act.color, night.at, night.at
from (
  select username, demo.chance('where' || username || week) as luck,
    (app.today() - week * 7 - (demo.chance('day' || username || week) * 3)::integer + time '20:00'
      + demo.chance('hour' || username || week) * interval '5 hours') at time zone 'Africa/Johannesburg' as at
  from unnest(array['thandi.m', 'sipho.live']) username, generate_series(2, 50) week
  where demo.chance('out' || username || week) < 0.8
  union all
  select username, demo.chance('then' || username || years),
    (app.today() - years * interval '1 year' + time '21:10') at time zone 'Africa/Johannesburg'
  from unnest(array['thandi.m', 'sipho.live']) username, generate_series(1, 2) years) night
cross join lateral (select * from acts where upto > night.luck order by upto limit 1) act
join demo.venues v on v.key = act.venue;
drop table acts;
