with drafts (slug, away, weekdays, start, finish, title, description, category, color, categories, venue, address, city, lat, lon, price, price_min, poster, picture) as (values
  ('piano-roof', 0, null::integer[], '19:00', '02:00', 'Piano on the Roof', 'Log drums at golden hour, the whole skyline behind the decks. Come early for the sunset, stay for the last train of the night.', 'music', '#8b5cf6', '{amapiano,djset,rooftop}'::text[], 'Kopanong Rooftop', '77 Juta Street, Braamfontein', 'Johannesburg', -26.1929, 28.0343, '{"general": 150, "vip": 350}', 150, true, 'amapiano-roof'),
  ('night-market', 0, null, '16:00', '22:00', 'Kasi Night Market', 'Sixty stalls, one long street of smoke and music. Bring an empty stomach and a jersey.', 'market', '#f97316', '{foodmarket,streetfood}', 'Vilakazi Yard', 'Vilakazi Street, Orlando West', 'Soweto', -26.2383, 27.9087, 'FREE', 0, true, 'kasi-night-market'),
  ('haha', 1, null, '20:00', '22:30', 'HaHa: Jozi Stand-Up', 'Six comics, one microphone, no mercy for the front row.', 'comedy', '#f59e0b', '{standup,comedy_night}', 'The Back Room', '4th Avenue, Melville', 'Johannesburg', -26.1756, 28.0069, '120', 120, true, 'comedy-haha'),
  ('gallery', 1, null, '18:00', '21:00', 'First Light: new work from the coast', 'Eleven painters, two printmakers and a room full of sea. Wine on the house until it is finished.', 'art', '#f472b6', '{gallery,exhibition}', 'Salt House Gallery', 'Sir Lowry Road, Woodstock', 'Cape Town', -33.9277, 18.4452, 'FREE', 0, false, 'gallery-evening'),
  ('cellar-jazz', 2, null, '19:30', '23:00', 'Cellar Jazz', 'A quartet, a low ceiling and a set list nobody has written down.', 'music', '#8b5cf6', '{jazz,jazz_bar,liveband}', 'The Cellar on Long', '112 Long Street', 'Cape Town', -33.9224, 18.4184, '180', 180, true, 'cellar-jazz'),
  ('sunrise-yoga', 3, '{6,0}', '06:00', '07:15', 'Sunrise Yoga on the Sand', 'Bring a towel and half a smile, we bring the mats and the coffee after.', 'wellness', '#10b981', '{yoga,wellness}', 'North Beach Lawns', 'O R Tambo Parade', 'Durban', -29.8466, 31.0389, '60', 60, false, 'sunrise-yoga')
)
insert into events (id, author_id, title, description, category, category_color, categories, event_date, event_time, end_time,
  venue_name, address, city, lat, lon, price, price_min, price_max, poster_mode, media, cover_url, created_at)
select demo.id('event ' || slug), demo.id('organiser'), title, description, category, color, categories, demo.day(away, weekdays), start, finish,
  venue, address, city, lat, lon, price, price_min, price_min, poster,
  jsonb_build_array(jsonb_build_object('url', demo.picture('events/' || picture), 'type', 'image')), demo.picture('events/' || picture),
  now() - interval '5 days'
from drafts;

insert into demo.programme (event_id, away, weekdays)
select id, event_date - demo.today(), null from events;

insert into event_rsvps (event_id, user_id, status)
select id, demo.id('member'), 'going' from events where title in ('Piano on the Roof', 'Cellar Jazz');
