-- Reels, stories, businesses, gigs, routes and surveys.

create temp table clips (username text, event text, picture text, sound text, hours numeric, caption text);
insert into clips values
  ('lerato.molefe', 'piano-roof-past', 'clips/rooftop-sundowner-b', 'Log Drum Letter – Kabza Tau', 5, 'Five minutes before the drop. Look at that sky.'),
  ('chloe.adams', 'dock-open-air', 'clips/house-dj-a', 'Harbour House – Live', 9, 'Soundcheck is my favourite concert'),
  ('katlego.red', 'match-past', 'clips/football-floodlights-a', null, 14, 'Halfway line. HALFWAY. LINE.'),
  ('priya.n', 'bunny-crawl', 'clips/braai-coals-b', null, 20, 'Bunny number 62 and I have notes'),
  ('vuyo.h', 'dance-battle', 'clips/dance-battle-a', 'Yellow Trousers – Sis Zee', 26, 'If the circle opens, you go in'),
  ('megan.fourie', 'surf-muiz', 'clips/surf-contest-b', null, 31, 'First wave of the day, last excuse of the year'),
  ('thandi.m', 'kasi-market-past', 'clips/food-market-lights-a', 'Last Train to Naledi – Bra Joe', 40, 'Recorded this for the show, kept it for myself'),
  ('salt.collective', 'salt-past', 'clips/beach-sunrise-dance-b', 'Salt – 05:04', 47, 'Seventy people, one sunrise, zero litter'),
  ('bra.joe', null, 'clips/wine-and-vinyl-b', 'Second Side – Dorkay Tapes', 55, 'This record is older than your manager'),
  ('dumi.mahlangu', 'hike-past', 'photos/mountain-hike-a', null, 63, 'Wild horses at ten to six. I did not breathe.'),
  ('aaliyah.d', 'pottery', 'photos/pottery-class-b', null, 70, 'It wobbles because it is alive'),
  ('grace.hatfield', 'rise-sing', 'clips/choir-in-robes-a', 'Rise – Grace Choir', 82, 'Altos found. Thank you, aunties.'),
  ('kabza.tau', 'piano-roof-2', 'clips/house-dj-b', 'Log Drum Letter – Kabza Tau', 90, 'My neighbours know this one'),
  ('refilwe.mo', 'hack', 'photos/tech-talk-b', null, 96, 'Four hours of sleep, one working button'),
  ('palesa.mo', 'taxi-bloem', 'clips/open-mic-stage-a', null, 110, 'First read-through. The taxi is four chairs.'),
  ('ayabonga.mf', 'netball-past', 'photos/netball-court-a', null, 130, 'Forty seconds left and my shoe was open'),
  ('karabo.phiri', 'lorentz-opening', 'photos/gallery-evening-b', null, 150, 'Hanging day. The teapot gets its own wall.'),
  ('anathi.mb', 'beads-bay', 'photos/gallery-evening-a', null, 170, 'White is love, blue is faithfulness, and this one says hurry up'),
  ('yusuf.cassim', 'sunrise-yoga', 'photos/sunrise-yoga-b', null, 190, 'Came for the chai, stayed for the chai'),
  ('run.the.ridge', 'run-ridge-past', 'photos/charity-walk-a', null, 210, 'Fifty people who say they don’t run');
insert into reels (id, user_id, caption, media_url, media_type, thumbnail_url, cover_url, sound_name, event_id, event_title, visibility, created_at)
select demo.id('reel ' || caption), demo.person(username), caption, case when moves then demo.film(picture) else demo.picture(picture) end,
  case when moves then 'video' else 'image' end, demo.picture(picture), demo.picture(picture),
  sound, e.id, e.title, 'public', now() - hours * interval '1 hour'
from clips left join events e on e.id = demo.event(event), lateral (select picture like 'clips/%' as moves) m
order by hours desc;
insert into reel_likes (reel_id, user_id, created_at)
select r.id, demo.person(p.username), r.created_at + luck * (now() - r.created_at)
from reels r join demo.people p on p.gender is not null and demo.person(p.username) <> r.user_id,
  lateral (select demo.chance('heart' || r.caption || p.username) as luck) l
where luck < 0.08 + demo.chance(r.caption) * 0.25;
insert into reel_views (reel_id, viewer_id, created_at)
select r.id, demo.person(p.username), r.created_at
from reels r join demo.people p on p.gender is not null and p.role is null and demo.person(p.username) <> r.user_id and demo.chance('heart' || r.caption || p.username) < 0.6;
insert into reel_comments (reel_id, user_id, body, created_at)
select demo.id('reel ' || caption), demo.person(username), body, now() - hours * interval '1 hour'
from (values
  ('Five minutes before the drop. Look at that sky.', 'sofia.ferreira', 'I can hear my own scream at 0:04', 4), ('Five minutes before the drop. Look at that sky.', 'mandla.nkosi', 'West side. I keep telling people.', 3),
  ('Halfway line. HALFWAY. LINE.', 'thandi.m', 'We know, Katlego.', 13), ('Halfway line. HALFWAY. LINE.', 'gogo.dorothy', 'Well done my boy. Now tidy your room.', 12), ('Halfway line. HALFWAY. LINE.', 'lerato.molefe', 'GOGO 😂', 11.5),
  ('Bunny number 62 and I have notes', 'kiran.pillay', 'Your notes are biased and so is your bread', 18), ('First wave of the day, last excuse of the year', 'luthando.q', 'Teach me. I can swim. Mostly.', 28),
  ('Seventy people, one sunrise, zero litter', 'themba.locs', 'That water was perfect', 40), ('This record is older than your manager', 'thandi.m', 'Please bring it to the studio', 50),
  ('Wild horses at ten to six. I did not breathe.', 'nomsa.d', 'And he was still late for breakfast', 60), ('It wobbles because it is alive', 'chloe.adams', 'Mine is very alive then', 66),
  ('My neighbours know this one', 'sipho.live', 'Soon Joburg will too', 80)) note (caption, username, body, hours)
order by hours desc;

set session_replication_role = replica; -- keep these timestamps: triggers would set the current time
insert into stories (id, user_id, media_url, caption, created_at, expires_at)
select demo.id('story ' || username || picture), demo.person(username), demo.picture('photos/' || picture), caption, at, at + interval '24 hours'
from (values
  ('lerato.molefe', 'dance-battle-b', 'Warming up the ankles', 1.5), ('sipho.live', 'rooftop-sundowner-a', 'One piano, one lift, one prayer', 2), ('sipho.live', 'amapiano-stage-b', 'Soundcheck', 0.7),
  ('sofia.ferreira', 'business-breakfast-b', 'Tray four of nine', 5), ('karabo.phiri', 'gallery-evening-a', 'Which wall?', 6), ('katlego.red', 'football-floodlights-b', 'Home pitch', 4),
  ('refilwe.mo', 'campus-day-a', 'My old lawn', 9), ('chloe.adams', 'mountain-festival-a', 'Scouting for Saturday', 11), ('kasi.market', 'food-market-lights-b', 'First lights on', 1),
  ('priya.n', 'braai-coals-a', 'Research', 13), ('mandla.nkosi', 'wine-and-vinyl-a', 'Side B', 15), ('harpreet.s', 'tech-talk-a', 'Slides are done. Almost.', 8)) story (username, picture, caption, hours)
cross join lateral (select now() - hours * interval '1 hour' as at) w;
set session_replication_role = origin;
insert into story_views (story_id, viewer_id)
select s.id, f.follower_id from stories s join follows f on f.following_id = s.user_id
where demo.chance('saw' || s.id || f.follower_id) < 0.5 and f.follower_id <> demo.person('thandi.m');

insert into business_profiles (id, user_id, business_name, business_type, tagline, description, website, phone, logo_url, store_enabled, store_slug)
select demo.id('shop ' || username)::text, demo.person(username), shop.name, kind, tagline, about, '', '', demo.picture(p.picture), true, slug
from (values
  ('sipho.live', 'Kopanong Sessions', 'Event Organiser', 'Pianos on roofs since 2019', 'We produce rooftop nights, street stages and the occasional wedding that gets out of hand.', 'kopanong-sessions'),
  ('nomsa.d', 'Nomsa’s Kitchen', 'Restaurant', 'Half of Mbombela can’t be wrong', 'Lowveld food, slow and generous. Catering for 20 to 400.', 'nomsas-kitchen'),
  ('rudzani.m', 'Mudau Atelier', 'Fashion Brand', 'Venda cloth, city cuts', 'Made to measure, made to dance in.', 'mudau-atelier'),
  ('kiran.pillay', 'Pillay & Sons Spices', 'General Retail', 'Toast it yourself', 'Third generation at the market. Blends by weight, advice for free.', 'pillay-spices'),
  ('page.turners', 'Page Turners', 'Book Store', 'Every tenth book free', 'Street book fairs and school libraries.', 'page-turners')) shop (username, name, kind, tagline, about, slug)
join demo.people p using (username);
insert into business_page_blocks (business_id, block_type, position, config)
select demo.id('shop sipho.live')::text, kind, place, config
from (values
  (1, 'hero', '{"headline": "The city sounds better from up here", "tagline": "Amapiano, sunsets and people who dance badly on purpose", "cta_text": "See what’s on", "cta_url": "", "bg_color": "#2a1245"}'::jsonb),
  (2, 'stats', '{"items": [{"label": "Nights", "value": "64"}, {"label": "Pianos in lifts", "value": "64"}, {"label": "Pianos stuck", "value": "3"}]}'),
  (3, 'services', '{"items": [{"name": "Rooftop night", "price": "18000", "desc": "Sound, lights, crew, permits"}, {"name": "Street stage", "price": "9500", "desc": "Half a day, one generator"}], "currency": "R"}'),
  (4, 'faq', '{"items": [{"q": "What if it rains?", "a": "We play. The east side has a roof."}]}')) block (place, kind, config);
insert into ad_campaigns (id, business_id, name, campaign_type, headline, subline, cta_text, cta_url, budget_total, start_date, end_date, status, targeting, created_at)
select demo.id('campaign ' || name), demo.id('shop ' || username)::text, name, 'event_promo', headline, subline, cta, coalesce('zuzez://event/' || demo.event(event), 'zuzez://profile/' || username), budget, app.today() - 5, app.today() + 25, state, jsonb_build_object('event_phases', phases), now() - interval '5 days'
from (values
  ('sipho.live', 'Full moon night', 'The roof has a second night', 'Full moon, three hours of log drums', 'Get a spot', 'piano-roof-2', 1500, 'active', '["pre_event", "post_event"]'::jsonb),
  ('nomsa.d', 'After the party', 'Hungry on the way home?', 'Nomsa’s late plates until one', 'See the menu', null, 600, 'active', '["during_event", "post_event"]'),
  ('kiran.pillay', 'Braai season', 'Your braai deserves better rub', 'Coal Smoke No. 4, R60 a bag', 'Order a bag', null, 400, 'active', '["pre_event"]'),
  ('sipho.live', 'Piano hire', 'Need a piano upstairs?', 'We know a lift', 'Ask us', null, 800, 'paused', '["pre_event"]')) campaign (username, name, headline, subline, cta, event, budget, state, phases);
insert into campaign_analytics (campaign_id, business_id, event_type, day, count)
select c.id, c.business_id, kind, app.today() - ago, least * (1 + demo.chance(c.name || kind || ago) * 4)::integer
from ad_campaigns c, generate_series(0, 5) ago, (values ('impression', 31), ('click', 2)) seen (kind, least)
where c.status = 'active';
update ad_campaigns c set
  impressions = (select sum(a.count) from campaign_analytics a where a.campaign_id = c.id and a.event_type = 'impression'),
  clicks = (select sum(a.count) from campaign_analytics a where a.campaign_id = c.id and a.event_type = 'click')
where c.status = 'active';
insert into contextual_ads (priority, type, event_id, headline, subline, badge, icon, cta, color) values
  (3, 'event', demo.event('soweto-stage'), 'Jabulani Sunday Sessions', 'Twelve acts, one very big lawn', 'FEATURED', 'sun', 'See the line-up', '#f59e0b'),
  (2, 'event', demo.event('mountain-fest'), 'Table & Tide Festival', 'Eleven kitchens and a mountain', 'FEATURED', 'music', 'Get a ticket', '#06b6d4'),
  (1, 'gig', null, 'Earn on your night off', 'Stage crew wanted around the city', 'GIGS', 'briefcase', 'View gigs', '#10b981');

insert into service_nodes (id, user_id, service_type, price_min, price_max, available, created_at, updated_at)
select demo.id('offer ' || username), demo.person(username), kind, least, most, true, now() - interval '40 days', now() - interval '2 days'
from (values ('katlego.red', 'Muscle', 250, 400), ('kabza.tau', 'DJ', 1800, 3500), ('chloe.adams', 'Photography', 1200, 2800), ('dumi.mahlangu', 'Bakkie', 450, 900),
  ('luthando.q', 'Packing', 200, 350), ('themba.locs', 'Equipment', 600, 1500), ('ruan.botha', 'Full Move', 1500, 3200),
  ('harpreet.s', 'Bakkie', 350, 900), ('sofia.ferreira', 'Packing', 150, 400), ('karabo.phiri', 'Photography', 900, 1800), ('bra.joe', 'Bakkie', 300, 650), ('sipho.live', 'Equipment', 400, 1800)) offer (username, kind, least, most);
insert into gig_posts (user_id, title, description, category, pay_rands, time_window, created_at)
select demo.person(username), title, about, kind, pay, slot, now() - hours * interval '1 hour'
from (values
  ('sipho.live', 'One more pair of hands for a piano', 'Third floor, the lift is moody. Lunch included.', 'moving', 450, 'Today, 14:00–16:00', 5), ('kasi.market', 'Stall builders for the night market', 'Poles, canvas, cable ties. Boots please.', 'crew', 380, 'Today, 11:00–15:00', 9),
  ('karabo.phiri', 'Hang twenty-four frames straight', 'Bring a spirit level and patience.', 'assembly', 500, 'This week', 20), ('harpreet.s', 'Two wardrobes, no manual', 'Tools are here, patience isn’t.', 'assembly', 350, 'Sunday, 14:00', 7), ('mandla.nkosi', 'Three-seater, second floor', 'No lift, one tight corner. Two people and a blanket would do it.', 'moving', 450, 'Saturday, 10:00', 3), ('sofia.ferreira', 'Pack a small bakery into boxes', 'Everything breakable, some of it edible.', 'packing', 420, 'Weekend', 30),
  ('salt.collective', 'Sunrise crew', 'Fence in at two, fence out at nine, swim in between.', 'crew', 650, 'Tomorrow, 02:00–09:00', 12), ('love.out.loud', 'Door team, kind but firm', 'Six hours, safe ride home.', 'crew', 720, 'Next Saturday', 40)) gig (username, title, about, kind, pay, slot, hours);
insert into service_bookings (id, client_id, provider_id, service_node_id, service_type, cargo_type, pickup_address, dropoff_address, scheduled_at, amount_cents, estimated_price, created_at) values
  (demo.id('booking piano'), demo.person('sipho.live'), demo.person('katlego.red'), demo.id('offer katlego.red'), 'Muscle', 'Furniture', 'Newtown Shed Five', 'Kopanong Rooftop', 'This afternoon', 32500, 325, now() - interval '20 hours'),
  (demo.id('booking sofa'), demo.person('thandi.m'), demo.person('harpreet.s'), demo.id('offer harpreet.s'), 'Bakkie', 'Furniture', '7 Vilakazi St, Soweto', '264 Fox St, Maboneng', 'Saturday, 09:00', 62500, 625, now() - interval '2 days'),
  (demo.id('booking photos'), demo.person('thandi.m'), demo.person('chloe.adams'), demo.id('offer chloe.adams'), 'Photography', 'Mixed', 'Braamfontein', 'Braamfontein', 'Last month', 200000, 2000, now() - interval '30 days');
update service_bookings set status = 'completed', completed_at = now() - interval '28 days' where id = demo.id('booking photos');
insert into service_reviews (booking_id, provider_id, reviewer_id, rating, comment, created_at)
values (demo.id('booking photos'), demo.person('chloe.adams'), demo.person('thandi.m'), 5, 'I look like somebody who sleeps.', now() - interval '27 days');
insert into service_bookings (id, client_id, provider_id, service_node_id, service_type, cargo_type, pickup_address, dropoff_address, scheduled_at, amount_cents, estimated_price, created_at)
select demo.id('booking ' || username), demo.person(username), demo.person('sipho.live'), demo.id('offer sipho.live'), 'Equipment', 'Mixed', 'Newtown Shed Five', place, 'Last week', 100 * rand, rand, now() - days * interval '1 day'
from (values ('karabo.phiri', 'Lorentz Works', 900, 1), ('lerato.molefe', 'Orlando West Hall', 350, 3), ('mandla.nkosi', 'Old Colosseum', 1100, 5)) job (username, place, rand, days);
update service_bookings set status = 'completed', completed_at = created_at + interval '6 hours' where provider_id = demo.person('sipho.live');
insert into service_reviews (booking_id, reviewer_id, rating, comment, created_at)
select demo.id('booking ' || username), demo.person(username), stars, words, now() - hours * interval '1 hour'
from (values ('karabo.phiri', 5, 'Speakers, stands and a man who knows where the fuse box is.', 10), ('lerato.molefe', 4, 'Late, but he phoned first.', 50)) said (username, stars, words, hours);

insert into coin_ledger (user_id, amount, reason, created_at) values
  (demo.person('thandi.m'), 200, 'purchase', now() - interval '20 days'), (demo.person('thandi.m'), -50, 'gift', now() - interval '6 days'), (demo.person('sipho.live'), 500, 'purchase', now() - interval '60 days');
insert into diamond_ledger (user_id, amount, reason, created_at) values (demo.person('sipho.live'), 640, 'gifts', now() - interval '6 days');
insert into wallet_transactions (user_id, amount, direction, reason, created_at) values
  (demo.person('thandi.m'), 12, 'credit', 'physical_checkin', now() - interval '6 days'), (demo.person('thandi.m'), 4, 'credit', 'social_resonance', now() - interval '5 days'),
  (demo.person('sipho.live'), 25, 'credit', 'event_hosting', now() - interval '9 days'), (demo.person('sipho.live'), 25, 'credit', 'event_hosting', now() - interval '3 days');

insert into routes (id, user_id, title, description, color, author, author_avatar, vibe_score, created_at)
select demo.id('route ' || title), p.id, title, about, colour, p.username, p.avatar_url, p.vibe_score, now() - interval '3 days'
from (values
  ('thandi.m', 'Market, roof, home by two', 'Eat in Soweto, dance in Braam, sleep like a stone.', '#8b5cf6'), ('chloe.adams', 'Slow Cape evening', 'Paintings while it is light, jazz when it isn’t.', '#06b6d4'),
  ('priya.n', 'Durban from dawn', 'Stretch, dance, swim, eat. In that order.', '#f97316')) route (username, title, about, colour)
join profiles p using (username);
insert into route_steps (route_id, event_id, step_order, arrival_time)
select demo.id('route ' || title), demo.event(event), place, at
from (values ('Market, roof, home by two', 1, 'kasi-market', '16:00'), ('Market, roof, home by two', 2, 'piano-roof', '19:00'), ('Slow Cape evening', 1, 'gallery', '17:30'), ('Slow Cape evening', 2, 'cellar-jazz', '20:00'),
  ('Slow Cape evening', 3, 'deep', '23:30'), ('Durban from dawn', 1, 'salt', '03:30'), ('Durban from dawn', 2, 'beads', '10:00')) step (title, place, event, at);
insert into route_joins (route_id, user_id)
select r.id, demo.person(p.username) from routes r join demo.people p on p.gender is not null and p.role is null and demo.person(p.username) <> r.user_id and demo.chance('walks' || r.title || p.username) < 0.1;

insert into surveys (id, author_id, title, question, answer_type, options, reward_xp, expires_at, created_at) values
  (demo.id('survey home'), demo.person('zuzez'), 'Getting home', 'How do you get home after a night out?', 'single', '{Taxi,"Lift with friends","E-hailing","I live next door"}', 10, now() + interval '20 days', now() - interval '4 days'),
  (demo.id('survey more'), demo.person('kasi.market'), 'Next market', 'What should there be more of?', 'multi', '{Vegan,Music,Chairs,"Things for kids"}', 5, now() + interval '10 days', now() - interval '2 days'),
  (demo.id('survey late'), demo.person('sipho.live'), 'Last song', 'When should the last song be on a Thursday?', 'single', '{22:00,Midnight,"When the neighbours call"}', 5, now() + interval '12 days', now() - interval '1 day');
insert into survey_responses (survey_id, user_id, answer, answered_at)
select s.id, demo.person(p.username), array[s.options[1 + floor(demo.chance('says' || s.title || p.username) * cardinality(s.options))::integer]], now() - interval '1 day'
from surveys s join demo.people p on p.gender is not null and p.role is null and demo.person(p.username) <> s.author_id and demo.chance('asked' || s.title || p.username) < 0.15;

insert into governance_proposals (id, title, description, created_at) values
  (demo.id('proposal water'), 'Free water at every event', 'Organisers who offer free drinking water get a drop on their card.', now() - interval '6 days'),
  (demo.id('proposal rides'), 'Safe ride fund', 'One rand of every priced ticket goes into late rides home.', now() - interval '3 days');
insert into governance_votes (user_id, proposal_id, vote, created_at)
select p.id, g.id, case when demo.chance('council' || g.title || p.username) < 0.8 then 'yes' else 'no' end, now() - interval '1 day'
from profiles p, governance_proposals g where p.vibe_score >= 500 and demo.chance('votes' || g.title || p.username) < 0.7;

-- Reports for the moderators' queue.
insert into reports (reporter_id, target_id, target_type, reason, details, created_at) values
  (demo.person('ruan.botha'), demo.event('low-slow'), 'event', 'Wrong details', 'The map pin is on the wrong side of the showground.', now() - interval '8 hours'),
  (demo.person('priya.n'), demo.person('ashwin.perumal'), 'user', 'Spam', 'Sends the same rooftop question to everybody. He may just love stairs.', now() - interval '15 hours');
insert into reel_reports (reel_id, reporter_id, reason, created_at)
values (demo.id('reel Bunny number 62 and I have notes'), demo.person('kiran.pillay'), 'misleading', now() - interval '17 hours');

insert into path_traces (user_id, lat, lon, note, created_at) values
  (demo.person('thandi.m'), -26.1935, 28.0350, 'Best sunset bench in Braam', now() - interval '12 days'), (demo.person('thandi.m'), -26.2380, 27.9090, 'Met Gogo Dorothy here', now() - interval '5 days');
insert into event_views (user_id, event_id, dwell_ms, opened, view_count, updated_at)
select a.user_id, a.event_id, 4000 + demo.chance('looks' || a.id) * 60000, true, 1 + floor(demo.chance('again' || a.id) * 5), a.created_at
from event_rsvps a join events e on e.id = a.event_id where e.author_id in (demo.person('sipho.live'), demo.person('thandi.m'));
insert into media_likes (media_url, event_id, user_id, created_at)
select e.cover_url, e.id, v.user_id, now() - demo.chance('poster' || v.id) ^ 2 * interval '13 days'
from event_vibes v join events e on e.id = v.event_id
where e.author_id in (demo.person('sipho.live'), demo.person('thandi.m')) and v.user_id <> e.author_id and e.cover_url is not null and demo.chance('likes' || v.id) < 0.6
on conflict do nothing;
