-- Further sections of event pages: programme, people on stage, stalls, teams, lifts, songs, questions and pictures.

insert into event_lineup (event_id, name, role, stage, set_start, set_end, position, social_handle, bio)
select demo.event(event), name, role, stage, starts, ends, place, handle, bio
from (values
  ('piano-roof', 1, 'Lerato’s Footwork Hour', 'Dance', 'West deck', '18:00', '19:00', '@lerato.molefe', 'Learn three steps before you need them.'),
  ('piano-roof', 2, 'Kabza Tau', 'DJ', 'Main deck', '19:00', '21:00', '@kabza.tau', 'Deep house from Limpopo, sunset edition.'),
  ('piano-roof', 3, 'Kopanong Sound System', 'DJ', 'Main deck', '21:00', '01:00', '@kopanong.sessions', 'The house band has no band. It has log drums.'),
  ('kasi-market', 1, 'Pimville Brass', 'Band', 'Corner stage', '16:00', '17:30', null, 'Eleven horns and a very patient drummer.'),
  ('kasi-market', 2, 'Bra Joe Sekgobela', 'Trumpet', 'Corner stage', '18:00', '19:30', '@bra.joe', 'Sixty years of stories, told through brass.'),
  ('cellar-jazz', 1, 'The Cellar Quintet', 'Band', null, '20:00', '23:30', '@cellar.jazz', 'Piano, bass, drums, tenor and whoever walks in.'),
  ('deep', 1, 'Nocturna', 'DJ', null, '22:00', '00:00', null, 'Slow, warm, wide.'), ('deep', 2, 'Vusi from Accounts', 'DJ', null, '00:00', '02:00', null, 'Balances books by day.'),
  ('deep', 3, 'Sis Zee', 'DJ', null, '02:00', '05:00', null, 'Closes every door softly.'),
  ('soweto-stage', 1, 'Children’s Choir of Jabulani', 'Choir', 'Lawn', '15:00', '15:45', null, null), ('soweto-stage', 2, 'Makhaya Brass', 'Band', 'Lawn', '16:00', '17:00', null, 'Nineteen horns on one bus.'),
  ('soweto-stage', 3, 'Kopanong Sound System', 'DJ', 'Lawn', '19:30', '22:00', '@kopanong.sessions', null),
  ('haha', 1, 'Nandi T', 'Host', null, '20:00', '22:30', null, 'Will not talk about her ex. Probably.'), ('haha', 2, 'Uncle Ravi', 'Comic', null, '20:20', '20:40', null, 'Pharmacy jokes, prescription strength.'),
  ('haha', 3, 'Skhumbuzo Late', 'Comic', null, '20:45', '21:05', null, 'Arrives during the encore.')) act (event, place, name, role, stage, starts, ends, handle, bio);
insert into event_stages (event_id, name, description, capacity, color, position) values
  (demo.event('piano-roof'), 'Main deck', 'Decks, dancing, sunset', 80, '#f97316', 1),
  (demo.event('piano-roof'), 'West deck', 'Seats and a softer sound', 30, '#8b5cf6', 2);
insert into event_now_playing (event_id, artist_name, song_title, started_at)
values (demo.event('kasi-market'), 'Bra Joe Sekgobela', 'Last Train to Naledi', now() - interval '4 minutes');

insert into event_sessions (event_id, title, speaker, type, room, start_time, end_time, session_date, position, description)
select e.id, slot.title, speaker, type, room, starts, ends, e.event_date, place, about
from (values
  ('tech-talk', 1, 'A model in your pocket', 'Harpreet Singh', 'talk', 'Loft', '17:30', '18:15', 'What runs on an old phone without any data.'),
  ('tech-talk', 2, 'What should stay human', 'Fatima Essop', 'panel', 'Loft', '18:20', '19:00', 'A lawyer, a nurse and a taxi owner disagree politely.'),
  ('church-conf', 1, 'Open worship', 'Grace choir', 'worship', 'Hall', '09:00', '10:00', null), ('church-conf', 2, 'Money without shame', 'Mandla Nkosi', 'workshop', 'Room 2', '10:30', '12:00', 'Bring your questions, not your bank statement.'),
  ('leadership', 1, 'The clinic that listened', 'Mandla Nkosi', 'keynote', 'Loft', '09:00', '10:00', null), ('leadership', 2, 'Draw your street', 'Karabo Phiri', 'workshop', 'Loft', '10:30', '12:30', null)) slot (event, place, title, speaker, type, room, starts, ends, about)
join events e on e.id = demo.event(event);
insert into event_speakers (event_id, name, is_keynote, position, bio, photo_url)
select demo.event(event), p.name, place = 1, place, p.bio, demo.picture(p.picture)
from (values ('tech-talk', 1, 'harpreet.s'), ('tech-talk', 2, 'fatima.essop'), ('founders-breakfast', 1, 'nomsa.d'), ('founders-breakfast', 2, 'rudzani.m'),
  ('founders-breakfast', 3, 'refilwe.mo'), ('leadership', 1, 'mandla.nkosi'), ('leadership', 2, 'karabo.phiri')) speaker (event, place, username)
join demo.people p using (username);

insert into event_vendors (event_id, name, category, description, stall_number, menu_items, is_confirmed)
select demo.event(event), name, category, about, stall, (
  select jsonb_agg(jsonb_build_object('id', demo.id(name || (dish ->> 0)), 'name', dish ->> 0, 'price', dish -> 1, 'available', coalesce((dish ->> 2)::boolean, true)))
  from jsonb_array_elements(menu) dish), true
from (values
  ('kasi-market', '14', 'Katlego’s Chilli Corner', 'Food', 'Not a challenge, a warning.', '[["Chilli wors roll", 45], ["Mild roll for visitors", 45], ["Milk", 15]]'::jsonb),
  ('kasi-market', '7', 'Mam’ Rose’s Mogodu', 'Food', 'Two pots tonight.', '[["Mogodu and ujeqe", 70], ["Chakalaka bowl", 35], ["Second helping", 40, false]]'),
  ('kasi-market', '31', 'Thread & Bead', 'Craft', 'Bracelets made while you wait.', '[["Name bracelet", 60], ["Love letter necklace", 180]]'),
  ('piano-roof', 'Bar', 'Roof Kitchen', 'Food', 'Small plates, big view.', '[["Chicken dust sliders", 80], ["Peri-peri corn", 45], ["Rooibos iced tea", 30]]'),
  ('fordsburg', '3', 'Essop’s Tandoor', 'Food', 'Since 1968.', '[["Garlic naan", 25], ["Seekh kebab roll", 65], ["Falooda", 40]]')) stall (event, stall, name, category, about, menu);

insert into event_teams (id, event_id, name, project_title, project_desc, tech_stack, members, leader_id, submitted, submitted_at, created_at)
select demo.id(team), demo.event('hack'), team, title, about, stack, members, demo.person(leader), done, case when done then now() - interval '40 minutes' end, now() - interval '16 hours'
from (values
  ('Robot Taxi', 'Hand Signals', 'Point your phone the way you point your finger and the right taxi knows.', '{TypeScript,maps}'::text[], '["Refilwe", "Tshepo", "Somebody who understands maps"]'::jsonb, 'refilwe.mo', true),
  ('Four Seats Left', 'Short Left', 'Drivers say how many seats are free with one button.', '{Python,SMS}', '["Ruan", "Boitumelo", "Junaid"]', 'ruan.botha', true),
  ('Night Owls', 'Safe Rank', 'Which rank is lit, busy and open after ten.', '{React,solar}', '["Harpreet", "Lesego"]', 'harpreet.s', false)) entry (team, title, about, stack, members, leader, done);
insert into event_judge_scores (event_id, judge_id, participant_id, participant_name, category, score, max_score, notes)
select demo.event('hack'), demo.person('hack.the.gap'), demo.id(team), team, category, score, 10, note
from (values ('Robot Taxi', 'Idea', 9, 'My uncle would use this.'), ('Robot Taxi', 'Build', 7, null), ('Four Seats Left', 'Idea', 8, null), ('Four Seats Left', 'Build', 9, 'Works on a R300 phone.')) given (team, category, score, note);

insert into event_carpools (id, event_id, driver_id, seats_available, departure_area, departure_time, return_trip, return_time, note)
select demo.id('lift ' || driver || event), e.id, demo.person(driver), seats, area, app.event_start(e) - interval '1 hour', back, case when back then app.event_end(e) end, note
from (values
  ('piano-roof', 'fatima.essop', 3, 'Fordsburg, Mint Road', true, 'No smoking, good playlist.'), ('piano-roof', 'mandla.nkosi', 2, 'Sandton station', false, null),
  ('soweto-stage', 'refilwe.mo', 4, 'Hatfield', true, 'Leaving sharp. I mean it this time.'), ('soweto-stage', 'harpreet.s', 3, 'Rosebank', true, null),
  ('hike-kaapsehoop', 'dumi.mahlangu', 5, 'Mbombela, Riverside', true, 'Binoculars in the boot.'), ('mountain-fest', 'luthando.q', 3, 'Khayelitsha, Makhaya', true, null)) lift (event, driver, seats, area, back, note)
join events e on e.id = demo.event(event);
insert into event_carpool_requests (carpool_id, rider_id, event_id)
values (demo.id('lift fatima.essoppiano-roof'), demo.person('katlego.red'), demo.event('piano-roof'));
update event_carpool_requests set status = 'accepted';
insert into tam_lift_clubs (event_id, driver_name, origin, destination, departure_time, price_per_seat, available_seats, total_seats)
select e.id, 'Bongani', 'Maboneng', 'Tembisa', app.event_end(e) + interval '10 minutes', 45, 3, 4 from events e where e.id = demo.event('piano-roof');

insert into event_playlists (id, event_id, created_by) values (demo.id('songs piano'), demo.event('piano-roof'), demo.person('sipho.live')), (demo.id('songs shisa'), demo.event('shisa'), demo.person('katlego.red'));
insert into event_playlist_tracks (id, playlist_id, track_id, title, artist, added_by, dedication)
select demo.id('song ' || title), demo.id('songs ' || list), md5(title), title, artist, demo.person(username), dedication
from (values
  ('piano', 'Last Train to Naledi', 'Bra Joe & the Platform', 'thandi.m', 'For everyone who missed it'), ('piano', 'Log Drum Letter', 'Kabza Tau', 'lerato.molefe', null),
  ('piano', 'Yellow Trousers', 'Sis Zee', 'katlego.red', 'For Lerato'), ('piano', 'Juta Street 3 AM', 'Kopanong Sound System', 'karabo.phiri', null),
  ('shisa', 'Second Plate', 'Tower Boys', 'katlego.red', null), ('shisa', 'Pass the Salt', 'Auntie Grace', 'sofia.ferreira', null)) song (list, title, artist, username, dedication);
insert into event_track_votes (track_id, user_id)
select t.id, demo.person(p.username) from event_playlist_tracks t
join demo.people p on p.picture is not null and p.gender is not null and demo.chance('song' || t.title || p.username) < 0.12 + demo.chance(t.title) * 0.4;

insert into pulse_requests (id, event_id, user_id, content, created_at)
select demo.id(content), demo.event(event), demo.person(username), content, now() - interval '3 hours'
from (values ('piano-roof', 'lerato.molefe', 'One slow song for the people with sore feet'), ('piano-roof', 'harpreet.s', 'More water points, please'),
  ('kasi-market', 'gogo.dorothy', 'Chairs with backs near the stage'), ('deep', 'vuyo.h', 'Fan on the left side'), ('soweto-stage', 'thandi.m', 'Shade for the afternoon')) wish (event, username, content);
insert into pulse_votes (request_id, user_id)
select r.id, demo.person(p.username) from pulse_requests r
join demo.people p on p.gender is not null and p.role is null and demo.person(p.username) <> r.user_id and demo.chance('wish' || r.content || p.username) < 0.07
on conflict do nothing;

insert into event_polls (id, event_id, question, options, created_by, created_at) values
  (demo.id('poll encore'), demo.event('piano-roof'), 'Last hour: deep or log drum?', '["Deep", "Log drum", "Surprise us"]', demo.person('sipho.live'), now() - interval '6 hours'),
  (demo.id('poll pot'), demo.event('kasi-market'), 'Which pot comes back next month?', '["Mogodu", "Umngqusho", "Both, obviously"]', demo.person('kasi.market'), now() - interval '5 hours'),
  (demo.id('poll distance'), demo.event('run-ridge'), 'New distance for next month?', '["12 km", "More coffee"]', demo.person('run.the.ridge'), now() - interval '20 hours');
insert into event_polls (id, event_id, question, options, author_id, schedule_slot, created_at)
select demo.id(question), e.id, question, options::jsonb, demo.person(username), e.schedule -> place, now() - interval '4 hours'
from (values ('bars-boombox', 'lerato.molefe', 0, 'Which language opens?', '["isiZulu", "Sesotho", "Kaaps", "Let the boombox choose"]'),
  ('mountain-fest', 'thandi.m', 1, 'What should they play first?', '["The old one", "The new one", "The one about the taxi"]')) asked (event, username, place, question, options)
join events e on e.id = demo.event(event);
update event_polls q set votes = (
  select coalesce(jsonb_object_agg(option, voters), '{}')
  from (select q.options ->> floor(power(demo.chance('asked' || q.id || a.user_id), 1.5) * jsonb_array_length(q.options))::integer as option,
          jsonb_agg(app.pseudonym(a.user_id, 'poll ' || q.id)) as voters
        from event_rsvps a where a.event_id = q.event_id and a.status = 'going' and a.user_id <> demo.person('thandi.m') group by 1) vote)
where q.author_id is not null;
insert into event_poll_votes (poll_id, user_id, option_ids)
select q.id, a.user_id, jsonb_build_array(floor(power(demo.chance('vote' || q.id || a.user_id), 0.6) * jsonb_array_length(q.options))::integer)
from event_polls q join event_rsvps a on q.created_by is not null and a.event_id = q.event_id and a.status = 'going' and demo.chance('polled' || q.id || a.user_id) < 0.5
where a.user_id <> demo.person('thandi.m');

-- Players and artists, with their past and coming performances. Their stats are calculated from these.
insert into players (id, full_name, known_as, category, sport_type, headline, primary_position, nationality, own_region, own_photo_url, date_of_birth, user_id, created_by, current_club_id, is_verified)
select demo.id('player ' || username), p.name, known, kind, sport, headline, position, 'RSA', p.city, demo.picture(p.picture), p.born, demo.person(username), demo.person(username), demo.id(club), true
from (values
  ('katlego.red', 'Halfway Kat', 'sport', 'football', 'Scores from places he should pass from', 'Left back', 'vilakazi-rovers'), ('ayabonga.mf', 'Aya', 'sport', 'netball', 'Runs the whole court and tapes your ankle', 'Centre', 'algoa-dolphins'),
  ('kabza.tau', 'Kabza Tau', 'music', null, 'Deep house from Limpopo', 'DJ', null), ('bra.joe', 'Bra Joe', 'music', null, 'Trumpet, hats, stories', 'Trumpet', null),
  ('lerato.molefe', 'Lerato', 'music', null, 'Amapiano footwork', 'Dancer', null), ('vuyo.h', 'Vuyo', 'music', null, 'If the circle opens, they’re in it', 'Dancer', null),
  ('zinhle.nd', null, 'fashion', null, 'Durban’s second-hand finds, walked properly', 'Stylist', null), ('refilwe.mo', null, 'hackathon', null, 'Makes forms shorter', 'Designer', null),
  ('tshepo.let', 'Tshepo', 'comedy', null, 'Freestyles in the taxi, apologises on stage', 'Stand-up', null), ('luthando.q', 'LQ', 'esports', null, 'Beats you, then shows you how', 'Midlaner', null)) star (username, known, kind, sport, headline, position, club)
join demo.people p using (username);
insert into event_guests (id, event_id, player_id, user_id, guest_name, role, team_side, added_by, rating, placement, award)
select demo.id('guest ' || event || username), e.id, demo.id('player ' || username), demo.person(username), p.name, guest.role, side, e.author_id, rating, placement, award
from (values ('piano-roof', 'kabza.tau', 'dj', null, null, null, null), ('piano-roof', 'lerato.molefe', 'performer', null, null, null, null), ('kasi-market', 'bra.joe', 'performer', null, null, null, null),
  ('derby', 'katlego.red', 'player', 'away', null, null, null), ('netball', 'ayabonga.mf', 'player', 'home', null, null, null), ('shweshwe', 'zinhle.nd', 'model', null, null, null, null), ('deep', 'vuyo.h', 'performer', null, null, null, null),
  ('piano-roof-past', 'kabza.tau', 'dj', null, 9.1, 1, 'Best Set'), ('deep-past', 'kabza.tau', 'dj', null, 8.4, null, null), ('salt-past', 'kabza.tau', 'dj', null, 8, null, null),
  ('cellar-past', 'bra.joe', 'performer', null, 9.5, null, 'Standing ovation'), ('kasi-market-past', 'bra.joe', 'performer', null, 8.7, null, null), ('choir-past', 'bra.joe', 'guest', null, null, null, null),
  ('piano-roof-past', 'lerato.molefe', 'performer', null, 9, null, 'Crowd favourite'), ('kasi-market-past', 'lerato.molefe', 'performer', null, null, null, null), ('deep-past', 'vuyo.h', 'performer', null, 8.8, null, null),
  ('match-past', 'katlego.red', 'player', 'home', 8.5, null, 'Man of the match'), ('netball-past', 'ayabonga.mf', 'player', 'home', 9, null, 'Player of the match'), ('shweshwe-past', 'zinhle.nd', 'model', null, 8.2, null, null),
  ('hack-past', 'refilwe.mo', 'builder', null, 9, 1, 'Best Clinic App'), ('haha-past', 'tshepo.let', 'performer', null, 7.8, null, null)) guest (event, username, role, side, rating, placement, award)
join events e on e.id = demo.event(event) join demo.people p using (username);
insert into sport_athletes (id, event_id, team_id, player_id, user_id, name)
select demo.id('athlete ' || event || username), demo.event(event), demo.id(event || 1 || club), demo.id('player ' || username), demo.person(username), p.name
from (values ('match-past', 'katlego.red', 'vilakazi-rovers'), ('netball-past', 'ayabonga.mf', 'algoa-dolphins')) athlete (event, username, club)
join demo.people p using (username);
insert into sport_match_events (event_id, match_id, event_type, team_id, athlete_id, player_name, minute)
values (demo.event('match-past'), demo.id('match match-past'), 'goal', demo.id('match-past1vilakazi-rovers'), demo.id('athlete match-pastkatlego.red'), 'Katlego Mabena', 71);
insert into event_guest_likes (guest_id, user_id, event_id)
select g.id, a.user_id, g.event_id from event_guests g join event_rsvps a on a.event_id = g.event_id and a.user_id <> g.user_id and demo.chance('cheer' || g.id || a.user_id) < 0.3;

insert into event_roles (event_id, user_id, role, granted_by) values
  (demo.event('piano-roof'), demo.person('mandla.nkosi'), 'co_host', demo.person('sipho.live')), (demo.event('piano-roof'), demo.person('lerato.molefe'), 'scanner', demo.person('sipho.live')),
  (demo.event('piano-roof-2'), demo.person('kabza.tau'), 'co_host', demo.person('sipho.live')), (demo.event('yoga-jozi'), demo.person('karabo.phiri'), 'co_host', demo.person('thandi.m')),
  (demo.event('sunday-league'), demo.person('sipho.live'), 'co_host', demo.person('kasi.premier'));

-- Photos of events, with scenes that match the category.
create temp table scenes (category text, pictures text[]);
insert into scenes values
  ('music', '{amapiano-stage-a,amapiano-stage-b,rooftop-sundowner-a,house-dj-b,rooftop-sundowner-b}'), ('nightlife', '{house-dj-a,house-dj-b,amapiano-stage-a}'),
  ('market', '{food-market-lights-a,food-market-lights-b,braai-coals-a}'), ('food', '{braai-coals-b,food-market-lights-a,wine-and-vinyl-a}'),
  ('art', '{open-mic-stage-a,gallery-evening-a,gallery-evening-b,open-mic-stage-b}'), ('fashion', '{gallery-evening-b,dance-battle-a}'),
  ('sport', '{mountain-hike-a,football-floodlights-a,football-floodlights-b,charity-walk-a}'), ('gaming', '{tech-talk-a,tech-talk-b,business-breakfast-a}'),
  ('biz', '{business-breakfast-b,tech-talk-a}'), ('travel', '{mountain-hike-a,mountain-hike-b}'), ('cars', '{outdoor-film-night-a,charity-walk-b}'), ('edu', '{campus-day-a,campus-day-b}');
insert into event_gallery (id, event_id, user_id, url, created_at)
select demo.id('photo ' || e.id || picture), e.id, c.user_id, demo.picture('photos/' || picture), c.checked_in_at + interval '30 minutes'
from events e
join scenes s on s.category = e.category
cross join lateral unnest(s.pictures) with ordinality photo (picture, place)
join lateral (select user_id, checked_in_at, row_number() over (order by checked_in_at) as place from live_checkins where event_id = e.id) c on c.place = photo.place + 1
where e.event_date < app.today() and app.event_end(e) < now();
insert into event_gallery_likes (gallery_id, user_id)
select g.id, c.user_id from event_gallery g join live_checkins c on c.event_id = g.event_id and c.user_id <> g.user_id and demo.chance('photo' || g.id || c.user_id) < 0.5;

set session_replication_role = replica; -- keep these timestamps: triggers would set the current time
insert into event_moments (event_id, user_id, media_url, caption, created_at, expires_at, view_count)
select demo.event(event), demo.person(username), demo.picture('photos/' || picture), caption, at, at + interval '24 hours', 0
from (values
  ('hack', 'refilwe.mo', 'tech-talk-b', 'Slide one of ninety', 600), ('hack', 'ruan.botha', 'business-breakfast-a', 'Breakfast of champions', 240),
  ('gallery', 'aaliyah.d', 'gallery-evening-a', 'Three metres back', 130), ('kasi-market', 'katlego.red', 'food-market-lights-b', 'Stall 14 is open', 45),
  ('piano-roof', 'mandla.nkosi', 'rooftop-sundowner-a', 'Told you, west side', 30), ('sunrise-yoga', 'yusuf.cassim', 'sunrise-yoga-a', 'My back says thank you', 300)) moment (event, username, picture, caption, minutes)
cross join lateral (select now() - minutes * interval '1 minute' as at) w;

-- Awards, players and their stats.
insert into event_awards (event_id, created_by, category, award_label, award_icon, recipient_user_id, recipient_name, recipient_club_id, recipient_club_name, is_published, created_at)
select e.id, e.author_id, 'sport', given.label, given.icon, given.person, given.name, given.club, given.club_name, true, app.event_end(e)
from (values ('match-past', 'Player of the match', '⚽', 'katlego.red', 'vilakazi-rovers'), ('netball-past', 'Player of the match', '🏐', 'ayabonga.mf', 'algoa-dolphins')) award (event, label, icon, username, club)
join events e on e.id = demo.event(event) join demo.people p using (username) join demo.clubs c on c.slug = club
cross join lateral (values
  (label, award.icon, demo.person(username), p.name, null::uuid, null), ('Match won', '🏆', null, c.name, demo.id(club), c.name)) given (label, icon, person, name, club, club_name);
insert into event_awards (event_id, created_by, category, award_label, award_icon, recipient_user_id, recipient_name, stat_value, stat_label, season, is_published, created_at)
select e.id, e.author_id, award.kind, label, icon, demo.person(username), p.name, stat, counted, to_char(e.event_date, 'YYYY'), published, app.event_end(e) + interval '10 hours'
from (values
  ('crowd_favourite', 'Crowd Favourite', '🔥', 'thandi.m', 41, 'requests danced to', true), ('best_newcomer', 'Best Newcomer', '✨', 'mandla.nkosi', null, null, false)
) award (kind, label, icon, username, stat, counted, published)
join events e on e.id = demo.event('piano-roof-past') join demo.people p using (username);
set session_replication_role = origin;
update clubs set trophies_count = 1 where id in (demo.id('vilakazi-rovers'), demo.id('algoa-dolphins'));

insert into club_memberships (club_id, user_id, role, position, display_name, jersey_number)
select demo.id(club), demo.person(username), member.role, position, p.name, jersey
from (values ('meadowlands-comets', 'lerato.molefe', 'supporter', null, null), ('algoa-dolphins', 'ayabonga.mf', 'player', 'Centre', '7'), ('gugulethu-waves', 'vuyo.h', 'supporter', null, null),
  ('vilakazi-rovers', 'thandi.m', 'supporter', null, null), ('highveld-oaks', 'tshepo.let', 'player', 'Wing', '11'), ('alex-thunder', 'harpreet.s', 'physio', null, null)) member (club, username, role, position, jersey)
join demo.people p using (username);
insert into player_followers (player_id, follower_id)
select s.id, demo.person(p.username) from players s join demo.people p on p.gender is not null and demo.person(p.username) <> s.user_id and demo.chance('fan' || s.full_name || p.username) < 0.2;
insert into player_match_ratings (player_id, match_id, event_id, rater_id, rating, note)
select demo.id('player ' || rated.username), demo.id('match ' || match), demo.event(rated.event), c.user_id, least(10, base + floor(demo.chance('rates' || event || c.user_id) * 4)),
  coalesce((array['Where do you get the legs', 'Again next week, please', 'I told my whole family'])[(demo.chance('words' || event || c.user_id) * 12)::integer], '')
from (values ('katlego.red', 'match-past', 'match-past', 7), ('ayabonga.mf', 'netball-past', 'netball-past', 7), ('kabza.tau', 'piano-roof-past', null, 7), ('bra.joe', 'cellar-past', null, 8),
  ('lerato.molefe', 'piano-roof-past', null, 6), ('tshepo.let', 'haha-past', null, 5), ('refilwe.mo', 'hack-past', null, 6)) rated (username, event, match, base)
join live_checkins c on c.event_id = demo.event(rated.event) and c.user_id <> demo.person(rated.username) and demo.chance('rater' || event || c.user_id) < 0.5;
insert into player_team_spells (player_id, club_id, season_id, joined_at, position, shirt_number, is_current) values
  (demo.id('player katlego.red'), demo.id('vilakazi-rovers'), demo.id('this season'), app.today() - 300, 'Left back', 3, true),
  (demo.id('player katlego.red'), demo.id('meadowlands-comets'), null, app.today() - 900, 'Goalkeeper', 16, false),
  (demo.id('player ayabonga.mf'), demo.id('algoa-dolphins'), demo.id('this cup'), app.today() - 700, 'Centre', 7, true);
select app.recalculate_careers(array(select id from players), true);

-- The league's clubs elect its officials.
insert into tournament_role_votes (competition_id, role, candidate_id, voter_club_id)
select demo.id('kasi premier'), role, demo.person(candidate), demo.id(club)
from (values
  ('results_editor', 'katlego.red', '{vilakazi-rovers,meadowlands-comets,alex-thunder,gugulethu-waves,umlazi-falcons}'), ('results_editor', 'themba.locs', '{polokwane-baobabs}'),
  ('log_keeper', 'luthando.q', '{gugulethu-waves,umlazi-falcons,polokwane-baobabs}'), ('log_keeper', 'mandla.nkosi', '{alex-thunder}')) vote (role, candidate, clubs)
cross join lateral unnest(vote.clubs::text[]) club;
insert into tournament_officials (competition_id, role, user_id, votes_at_election) values (demo.id('kasi premier'), 'results_editor', demo.person('katlego.red'), 5);
