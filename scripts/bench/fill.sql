-- Benchmark data: 200,000 users, 100,000 events, 1,000,000 RSVPs and Touch Downs, 800,000 messages.
set session_replication_role = replica;
select setseed(0.42);

create temp table cities (place serial, city text, lat float8, lon float8);
insert into cities (city, lat, lon) values
  ('Johannesburg', -26.2041, 28.0473), ('Soweto', -26.2485, 27.854), ('Pretoria', -25.7479, 28.2293),
  ('Cape Town', -33.9249, 18.4241), ('Durban', -29.8587, 31.0218), ('Gqeberha', -33.9608, 25.6022),
  ('Bloemfontein', -29.0852, 26.1596), ('Polokwane', -23.9045, 29.4689), ('Mbombela', -25.4745, 30.9703);

insert into auth.users (id, email, email_confirmed_at)
select md5('person' || n)::uuid, 'person' || n || '@example.com', now() from generate_series(1, 200000) n;

insert into public.profiles (id, username, display_name, bio, city, interests, vibe_score, birth_year, lat, lon, last_seen, is_online, last_active_at,
  created_at)
select md5('person' || n)::uuid, 'person_' || n, 'Person ' || n, 'Here for the music and the people', city,
       array['music', 'food'], (random() * 900)::int, 1990, lat + random() * 0.4 - 0.2, lon + random() * 0.4 - 0.2,
       now() - random() * interval '30 days', random() < 0.02, now() - random() * interval '10 days',
       now() - n % 400 * interval '1 day'
  from generate_series(1, 200000) n join cities on cities.place = 1 + n % 9;

insert into public.events (id, author_id, user_id, title, description, category, categories, event_date, ends_on, event_time,
                           end_date, venue_name, address, city, lat, lon, price, vibe_count, going, rsvp_count, created_at, new_since)
select md5('event' || n)::uuid, md5('person' || 1 + n % 20000)::uuid, md5('person' || 1 + n % 20000)::uuid,
       (array['Amapiano', 'Jazz', 'Comedy', 'Market', 'Football', 'Gallery', 'Braai'])[1 + n % 7] || ' night ' || n,
       'An evening of ' || (array['music', 'laughter', 'food', 'sport', 'art'])[1 + n % 5] || ' with friends',
       (array['nightlife', 'music', 'comedy', 'food', 'sport', 'art', 'culture'])[1 + n % 7],
       array[(array['amapiano', 'jazz', 'standup', 'market', 'football', 'exhibition', 'braai'])[1 + n % 7]],
       current_date + (n % 365 - 270), current_date + (n % 365 - 270 + exhibition.days), '20:00',
       current_date + (n % 365 - 270 + nullif(exhibition.days, 0)), 'Venue ' || n % 3000, n % 200 || ' Long Street', city,
       lat + random() * 0.4 - 0.2, lon + random() * 0.4 - 0.2, 'FREE', (random() * 300)::int, 10, 10,
       now() - n * interval '2 minutes', now() - n * interval '2 minutes'
  from generate_series(1, 100000) n join cities on cities.place = 1 + n % 9
  -- Every hundredth event is an exhibition of 200 days.
  cross join lateral (select case when n % 100 = 0 then 200 else 0 end as days) exhibition;

insert into public.event_rsvps (event_id, user_id, status, created_at)
select md5('event' || 1 + n % 100000)::uuid, md5('person' || 1 + (n / 100000 * 20011 + n) % 200000)::uuid, 'going',
       now() - (1 - n / 1000000.0) * interval '60 days'
  from generate_series(0, 999999) n on conflict do nothing;

-- The benchmark's user hosts an event with 5,000 guests.
insert into public.event_rsvps (event_id, user_id, status, created_at)
select md5('event6')::uuid, md5('person' || n)::uuid, 'going', now() - random() * interval '9 days'
  from generate_series(1, 5000) n on conflict do nothing;

insert into public.live_checkins (event_id, user_id, checked_in_at)
select md5('event' || 1 + n % 100000)::uuid, md5('person' || 1 + (n / 100000 * 20011 + n) % 200000)::uuid,
       now() - (1 - n / 1000000.0) * interval '60 days'
  from generate_series(0, 999999) n on conflict do nothing;

-- Each of these guests likes the poster, reacts and touches down.
insert into public.media_likes (media_url, event_id, user_id, created_at)
select 'poster', event_id, user_id, created_at from public.event_rsvps where event_id = md5('event6')::uuid;
insert into public.event_reactions (event_id, user_id, reaction_key)
select event_id, user_id, 'fire' from public.event_rsvps where event_id = md5('event6')::uuid;
insert into public.live_checkins (event_id, user_id, identity_mode)
select event_id, user_id, 'public' from public.event_rsvps where event_id = md5('event6')::uuid on conflict do nothing;
-- All were checked in, and one has disappeared since.
insert into public.event_checkins (event_id, user_id)
select event_id, user_id from public.event_rsvps where event_id = md5('event6')::uuid;
insert into app.anonymous_departures values (md5('event6')::uuid, gen_random_uuid(), now());

-- Player cards, one in ten of them with an audience.
insert into public.players (id, full_name, category, own_region, date_of_birth, rater_count, was_seen, career_rating,
                            career_events, career_awards, follower_count)
select md5('talent' || n)::uuid, 'Person ' || n, (array['sport', 'music', 'comedy', 'hackathon', 'fashion', 'esports', 'debate'])[1 + n % 7],
       city, current_date - 5000 - n % 20000, n % 60, n % 10 = 0, (random() * 10)::numeric(4, 2), n % 90, n % 12, (random() * 900)::int
  from generate_series(1, 100000) n join cities on cities.place = 1 + n % 9;
insert into public.player_match_ratings (player_id, rater_id, rating, note)
select md5('talent1')::uuid, md5('person' || n)::uuid, n % 11, 'Again' from generate_series(1, 5000) n;

insert into public.event_vibes (event_id, user_id, created_at)
select md5('event' || 1 + n % 100000)::uuid, md5('person' || 1 + (n / 100000 * 17011 + n) % 200000)::uuid,
       now() - (1 - n / 500000.0) * interval '60 days'
  from generate_series(0, 499999) n on conflict do nothing;

insert into public.follows (follower_id, following_id)
select md5('person' || 1 + n % 200000)::uuid, md5('person' || 1 + (n * 7 + n / 200000) % 200000)::uuid
  from generate_series(1, 600000) n where n % 200000 <> (n * 7 + n / 200000) % 200000 on conflict do nothing;

-- The benchmark's user follows 200 people.
insert into public.follows (follower_id, following_id)
select md5('person7')::uuid, md5('person' || 100 + n * 37)::uuid from generate_series(1, 200) n on conflict do nothing;

insert into public.messages (sender_id, recipient_id, body, created_at, is_request, request_accepted)
select case when n % 2 = 0 then me else partner end, case when n % 2 = 0 then partner else me end,
       'See you there?', now() - n * interval '1 minute', false, true
  from (select n, md5('person' || 1 + n % 1000)::uuid as me, md5('person' || 2000 + n % 90000)::uuid as partner
          from generate_series(1, 300000) n) pairs;

-- The benchmark's user has 500 long conversations.
insert into public.messages (sender_id, recipient_id, body, created_at, read_at, is_request, request_accepted)
select case when n % 2 = 0 then md5('person7')::uuid else partner end, case when n % 2 = 0 then partner else md5('person7')::uuid end,
       'See you there?', now() - n * interval '11 minutes', now(), false, true
  from (select md5('person' || 100000 + n * 13)::uuid as partner from generate_series(1, 500) n) partners, generate_series(1, 1000) n;

insert into public.service_nodes (user_id, service_type, tab, price_min, price_max, available, created_at)
select md5('person' || 1 + n * 9 % 200000)::uuid, (array['Bakkie', 'DJ'])[1 + n % 2], (array['Moving Help', 'Event Logistics'])[1 + n % 2],
       100 + n % 400, 600 + n % 900, true, now() - n * interval '3 minutes'
  from generate_series(1, 20000) n on conflict do nothing;
insert into public.gig_posts (user_id, title, tab, pay_rands, created_at)
select md5('person' || 1 + n * 7 % 200000)::uuid, 'Gig ' || n, (array['Moving Help', 'Event Logistics'])[1 + n % 2], 300,
       now() - n * interval '3 minutes'
  from generate_series(1, 20000) n;
insert into public.service_bookings (client_id, provider_id, amount_cents, status, client_key)
select md5('person' || 1 + n % 777)::uuid, md5('person' || 1 + n * 9 % 200000)::uuid, 35000, 'completed', md5('client' || n % 777)::uuid
  from generate_series(1, 60000) n where 1 + n % 777 <> 1 + n * 9 % 200000;

-- The benchmark's user has 2,000 stamps in their Passport.
insert into public.event_stamps (user_id, title, venue_name, city, category, touched_down_at)
select md5('person7')::uuid, 'Night ' || n, 'Venue ' || n % 300, 'Durban', 'music', now() - n * interval '9 hours'
  from generate_series(1, 2000) n;
-- 1,500 reports about 300 events and users.
insert into public.reports (reporter_id, target_id, target_type, reason, details, created_at)
select md5('person' || 1 + n % 5000)::uuid, md5(kind || 1 + n % 300 * 331)::uuid, kind, (array['Spam or fake event', 'Safety concern', 'Other'])[1 + n % 3],
       case when n % 4 = 0 then 'They took my deposit, and nobody opened the door.' end, now() - n * interval '1 minute'
  from (select n, (array['event', 'person'])[1 + n % 2] as kind from generate_series(0, 1499) n) said;
update public.reports set target_type = 'user' where target_type = 'person';
update public.events set auto_hidden = true
where id in (select target_id from public.reports where target_type = 'event' order by target_id limit 40);

set session_replication_role = origin;

-- 10,000 active missions with statistics of 50 days. The benchmark's user has a business too.
insert into public.business_profiles (id, user_id, business_name)
select 'shop ' || n, md5('person' || n)::uuid, 'Shop ' || n from generate_series(1, 2000) n;
insert into public.ad_campaigns (id, business_id, name, headline, status, targeting, created_at)
select md5('mission' || n)::uuid, 'shop ' || 1 + n % 2000, 'Mission ' || n, 'Late plates', 'active',
       jsonb_build_object(
         'event_phases', '["pre_event", "post_event"]'::jsonb,
         'demographics', jsonb_build_object('gender', array[(array['Male', 'Female', 'All'])[1 + n % 3]], 'age_min', '18'),
         'geographic', jsonb_build_object('cities', (array['["Durban", "Cape Town"]', '[]', '["Johannesburg"]'])[1 + n % 3]::jsonb),
         'interests', '{"food_types": ["SA Braai", "African"], "music_genres": ["Amapiano", "Gqom"]}'::jsonb),
       now() - n * interval '1 minute'
  from generate_series(1, 10000) n;
insert into public.campaign_analytics (campaign_id, business_id, event_type, day, count)
select c.id, c.business_id, kind, current_date - ago, 1 + ago
  from public.ad_campaigns c, generate_series(0, 49) ago, unnest(array['impression', 'click']) kind;

-- 10,000 surveys, five by each author.
insert into public.surveys (author_id, question, options, created_at)
select md5('person' || 1 + n % 2000)::uuid, 'Question ' || n, '{Wors,Lamb}', now() - n * interval '1 minute'
  from generate_series(1, 10000) n;
