-- Posts, chat rooms, direct messages and notifications.

-- Posts at events and about the city. Replies name their post.
create temp table said (post text, event text, username text, hours numeric, answers text, body text);
insert into said values
  ('skyline', 'piano-roof', 'lerato.molefe', 9, null, 'Who is bringing comfortable shoes and who is lying to themselves?'),
  (null, 'piano-roof', 'katlego.red', 8.5, 'skyline', 'Lying to myself, as always.'),
  (null, 'piano-roof', 'sofia.ferreira', 7, 'skyline', 'Heels up the stairs, sneakers in the bag. I am not new here.'),
  (null, 'piano-roof', 'mandla.nkosi', 5, null, 'Sunset is at 19:03. Be on the west side by quarter to, trust an architect.'),
  (null, 'piano-roof', 'karabo.phiri', 3, null, 'Three more people and the secret act is out. Call your cousins.'),
  (null, 'piano-roof', 'fatima.essop', 1.2, null, 'Leaving from Fordsburg at five, two seats free.'),
  ('mogodu', 'kasi-market', 'gogo.dorothy', 11, null, 'The mogodu lady said she is bringing TWO pots. I have it in writing.'),
  (null, 'kasi-market', 'bra.joe', 10, 'mogodu', 'Save me a plate, my sister. I pay in music.'),
  (null, 'kasi-market', 'thandi.m', 4, 'mogodu', 'On my way with tupperware.'),
  (null, 'kasi-market', 'katlego.red', 2, null, 'Stall 14, the chilli one. Not a challenge, a warning.'),
  (null, 'cellar-jazz', 'chloe.adams', 6, null, 'Took the last seat by the piano. Sorry not sorry.'),
  (null, 'cellar-jazz', 'oom.ismail', 3, null, 'The bass player’s father played in the same room in 1974. Listen for it.'),
  (null, 'deep', 'vuyo.h', 5, null, 'No phones on the floor means you will finally see my face.'),
  (null, 'deep', 'luthando.q', 2, null, 'Ear plugs at the bar, free, take them.'),
  (null, 'gallery', 'aaliyah.d', 7, null, 'Stand three metres back from the big blue one. Then one metre. Then phone your mother.'),
  (null, 'gallery', 'megan.fourie', 4, null, 'Somebody painted the exact colour of the water at 6 am and I am not okay.'),
  (null, 'jacaranda', 'tshepo.let', 6, null, 'First time reading in Sepedi on a stage. Clap even if I forget a line.'),
  (null, 'jacaranda', 'refilwe.mo', 5, null, 'We will clap louder if you forget a line.'),
  (null, 'derby', 'katlego.red', 6, null, 'Left knee strapped, right foot ready. Come shout.'),
  (null, 'derby', 'lerato.molefe', 3, null, 'My whole street is split down the middle today.'),
  (null, 'haha', 'harpreet.s', 12, null, 'Sitting in row two this time. Row one knows my salary now.'),
  (null, 'haha', 'thandi.m', 9, null, 'Two of us coming, can somebody save seats near the door?'),
  (null, 'hack', 'refilwe.mo', 10, null, 'Team Robot Taxi needs one person who understands maps. We have biscuits.'),
  (null, 'hack', 'ruan.botha', 4, null, 'It compiles. Nobody touch anything.'),
  (null, 'soweto-stage', 'palesa.mo', 30, null, 'Driving up from Bloem with four people and one working speaker.'),
  (null, 'soweto-stage', 'thandi.m', 20, null, 'Blanket by the big marula tree. Bring ice.'),
  (null, 'run-ridge', 'karabo.phiri', 15, null, 'The 3 km group is not the slow group, it is the talking group.'),
  (null, 'run-ridge', 'harpreet.s', 13, null, 'Bringing oranges again.'),
  (null, 'shweshwe', 'zinhle.nd', 28, null, 'I fitted look nineteen this morning and cried on the hem.'),
  (null, 'shweshwe', 'rudzani.m', 22, null, 'Twelve designers, thirty looks, one iron. Pray for us.'),
  (null, 'salt', 'themba.locs', 14, null, 'Tide is out at five. Dance first, swim after, in that order please.'),
  (null, 'salt', 'priya.n', 8, null, 'Vada pav van confirmed for six. You are welcome.'),
  (null, 'long-table', 'oom.ismail', 16, null, 'Last time I sat next to a lighthouse keeper. A real one.'),
  (null, 'thrift', 'zinhle.nd', 18, null, 'Bringing the yellow coat. If it fits you, it was always yours.'),
  (null, 'netball', 'ayabonga.mf', 26, null, 'Ankle says yes. Coach says maybe. Ankle wins.'),
  (null, 'dock-open-air', 'chloe.adams', 35, null, 'Ferry tickets back are at the gate, get yours before nine.'),
  (null, 'rise-sing', 'gogo.dorothy', 19, null, 'Altos, we are too few. Bring your aunties.'),
  (null, 'film-night', 'solly.a', 4, null, 'Wind drops at seven. Thirty years of harbour work, ask me anything.'),
  (null, 'lowveld-sundowner', 'nomsa.d', 5, null, 'The chicken went into the marinade last night. That is all I will say.'),
  (null, 'marula-live', 'kabza.tau', 21, null, 'Opening set is mine. Come early or hear about it for a year.'),
  (null, 'taxi-bloem', 'palesa.mo', 11, null, 'I play the passenger who never has change. Method acting.'),
  (null, 'bunny-crawl', 'kiran.pillay', 24, null, 'Priya’s ranking is wrong and I have witnesses.'),
  (null, 'piano-roof-past', 'thandi.m', 140, null, 'Still hearing that last track.'),
  (null, 'haha-past', 'harpreet.s', 90, null, 'I was the man with the bicycle helmet. I accept all jokes.'),
  (null, 'match-past', 'katlego.red', 165, null, 'From the halfway line. Just putting it here again.'),
  ('load', null, 'mandla.nkosi', 3, null, 'Power is off in Braamfontein until six. The Back Room and Kopanong run on generators, the rest by candle.'),
  (null, null, 'sofia.ferreira', 2.5, 'load', 'Candle sounds better anyway.'),
  ('gatsby', null, 'luthando.q', 5, null, 'Best gatsby after midnight, go.'),
  (null, null, 'chloe.adams', 4.8, 'gatsby', 'If you have to ask you were not hungry enough.'),
  (null, null, 'oom.ismail', 4, 'gatsby', 'After midnight you go to the corner in Wynberg and you say nothing to anyone.'),
  (null, null, 'priya.n', 7, null, 'Durban, the sea is 25 degrees and you are inside. Why?'),
  (null, null, 'harpreet.s', 9, null, 'Found: one left ballet shoe, Gautrain, Rosebank. It is at the coffee kiosk.'),
  (null, null, 'dumi.mahlangu', 12, null, 'Purple-crested turaco in the mall parking. Mbombela, never change.'),
  (null, null, 'pieter.steyn', 15, null, 'Clear skies over Bloem tonight. Look east after nine, the bright one is Jupiter, not a plane.'),
  (null, null, 'anathi.mb', 20, null, 'Looking for a drummer with a car. In that order.'),
  (null, null, 'lerato.molefe', 26, null, 'Free footwork class on Tuesday at Union Road. Left feet welcome, both of them.');

insert into echoes (id, event_id, user_id, body, parent_id, created_at)
select coalesce(demo.id('post ' || post), gen_random_uuid()), demo.event(event), demo.person(username), body,
  demo.id('post ' || answers), now() - hours * interval '1 hour'
from said order by answers is not null, hours desc;
insert into echo_likes (echo_id, user_id, created_at)
select e.id, demo.person(p.username), least(now(), e.created_at + interval '20 minutes')
from echoes e join demo.people p on p.gender is not null and demo.person(p.username) <> e.user_id
where demo.chance('clap' || e.body || p.username) < case when p.picture is null then 0.04 else 0.22 end
  and (p.role is null or e.created_at < now() - interval '4 hours');

-- Chat rooms of tonight's events.
insert into event_chat_messages (event_id, user_id, message, created_at)
select demo.event(event), demo.person(username), message, now() - minutes * interval '1 minute'
from (values
  ('piano-roof', 'sipho.live', 'Doors at six. Lift is working, stairs are faster.', 190), ('piano-roof', 'lerato.molefe', 'Is there a cloakroom?', 171),
  ('piano-roof', 'sipho.live', 'Left of the bar, free.', 168), ('piano-roof', 'harpreet.s', 'Can I bring a bicycle up?', 120), ('piano-roof', 'karabo.phiri', 'Harpreet, no.', 118),
  ('piano-roof', 'sofia.ferreira', 'I am bringing pastéis for whoever finds me first', 64), ('piano-roof', 'thandi.m', 'Found you already, don’t move', 61), ('piano-roof', 'katlego.red', 'What time is the secret act?', 22),
  ('kasi-market', 'kasi.market', 'Stall 31 moved next to the stage.', 150), ('kasi-market', 'gogo.dorothy', 'Are there chairs with backs?', 96), ('kasi-market', 'kasi.market', 'For you, Gogo, always.', 94), ('kasi-market', 'bra.joe', 'Soundcheck done. The street is singing.', 40),
  ('hack', 'hack.the.gap', 'Coffee is back. So is the WiFi.', 300), ('hack', 'ruan.botha', 'Who unplugged table four?', 210), ('hack', 'refilwe.mo', 'It was the cleaner and she was right', 205),
  ('cellar-jazz', 'cellar.jazz', 'Full tonight. Waiting list moves around nine.', 130), ('cellar-jazz', 'chloe.adams', 'Is the encore the one with the train?', 33),
  ('deep', 'deep.allnight', 'Entrance is the green door, not the blue one.', 80), ('deep', 'vuyo.h', 'It is ALWAYS the blue one in my heart', 75),
  ('derby', 'kasi.premier', 'Parking on Vincent Road, the school field is open too.', 200), ('derby', 'katlego.red', 'Warm-up now, see you at the fence', 70)) line (event, username, message, minutes)
order by minutes desc;
update event_chat_messages set pinned = true, pinned_by = user_id where message in ('Doors at six. Lift is working, stairs are faster.', 'Entrance is the green door, not the blue one.');

-- Organisers' updates.
insert into event_updates (event_id, author_id, message, update_type, is_pinned, created_at)
select demo.event(event), e.author_id, message, kind, pinned, now() - hours * interval '1 hour'
from (values
  ('piano-roof', 'The secret act unlocks at 100 people. We are that close.', 'hype', true, 5), ('piano-roof', 'Rain cover is up on the east side. We play either way.', 'info', false, 3),
  ('kasi-market', 'Card machines at every stall tonight, cash still welcome.', 'info', false, 6), ('hack', 'Demos move to 16:30 so that the judges can eat.', 'change', true, 4),
  ('cellar-jazz', 'Thank you for filling the room two weeks in a row.', 'shoutout', false, 8), ('soweto-stage', 'Two acts added: Makhaya Brass and somebody’s very talented uncle.', 'hype', false, 26),
  ('salt', 'Moon sets at 03:10, so bring a torch for the walk in.', 'info', false, 9), ('shweshwe', 'Front row is gone. Standing has the better dancing anyway.', 'info', false, 18),
  ('drone-talk', 'Dumisani has lost his voice, bird calls included. We are looking for a new date.', 'change', true, 20)) news (event, message, kind, pinned, hours)
join events e on e.id = demo.event(event)
order by hours desc;

-- Conversations of the demo member and the demo organiser.
create temp table talk (one text, other text, minutes numeric, body text, event text);
insert into talk values
  ('lerato.molefe', 'thandi.m', 1500, 'Are you coming to the roof or are you "maybe" again', null),
  ('thandi.m', 'lerato.molefe', 1490, 'GOING. I even paid.', null),
  ('lerato.molefe', 'thandi.m', 1488, 'Growth', null),
  ('lerato.molefe', 'thandi.m', 42, 'I am wearing the yellow trousers so you can find me from space', null),
  ('lerato.molefe', 'thandi.m', 41, 'Taxi from the rank at 17:15?', null),
  ('sipho.live', 'thandi.m', 2900, 'Heard the radio piece about township sound systems. That was you?', null),
  ('thandi.m', 'sipho.live', 2880, 'That was me and forty-one cups of tea', null),
  ('sipho.live', 'thandi.m', 2870, 'Come up early on the day, I will show you how we get a piano into a lift', null),
  ('thandi.m', 'sipho.live', 2860, 'I am bringing a microphone', null),
  ('sipho.live', 'thandi.m', 95, 'Piano is in the lift. Piano is stuck in the lift.', null),
  ('katlego.red', 'thandi.m', 620, 'Did you see the goal', null),
  ('thandi.m', 'katlego.red', 610, 'I have seen the goal. Your mother has shown me the goal.', null),
  ('katlego.red', 'thandi.m', 605, 'From the HALFWAY line', null),
  ('thandi.m', 'katlego.red', 600, 'See you at the braai, halfway line', null),
  ('karabo.phiri', 'thandi.m', 4400, 'I need someone who can read wall texts out loud without sounding like a museum', null),
  ('thandi.m', 'karabo.phiri', 4380, 'Payment?', null),
  ('karabo.phiri', 'thandi.m', 4375, 'Wine and gratitude', null),
  ('thandi.m', 'karabo.phiri', 4370, 'When do I start', null),
  ('chloe.adams', 'thandi.m', 9000, 'Joburg next month! Couch?', null),
  ('thandi.m', 'chloe.adams', 8900, 'The couch has been waiting for you since the last festival', null),
  ('sofia.ferreira', 'thandi.m', 300, 'Kept you the burnt one. I know you.', null),
  ('thandi.m', 'sofia.ferreira', 290, 'This is the nicest thing anyone has done for me this week', null),
  ('gogo.dorothy', 'thandi.m', 1300, 'Thandi my child, how do I send the heart', null),
  ('thandi.m', 'gogo.dorothy', 1295, 'Hold your finger on the message, Gogo', null),
  ('gogo.dorothy', 'thandi.m', 1290, 'I have sent it to the plumber', null),
  ('kabza.tau', 'sipho.live', 700, 'Bra Sipho, full moon set: two hours or three?', null),
  ('sipho.live', 'kabza.tau', 690, 'Three. Start deep, finish log drum.', null),
  ('kabza.tau', 'sipho.live', 60, 'My mother is taking a bus to see it. No pressure.', null),
  ('mandla.nkosi', 'sipho.live', 1800, 'The east railing holds 400 kg a metre. I checked twice.', null),
  ('sipho.live', 'mandla.nkosi', 1790, 'This is why you are on the guest list for life', null),
  ('bra.joe', 'sipho.live', 240, 'What time does the old man go on?', null),
  ('sipho.live', 'bra.joe', 230, 'When a hundred people are going. So, soon.', null),
  ('bra.joe', 'sipho.live', 25, 'Then I will warm the lip.', null);
insert into messages (sender_id, recipient_id, body, event_id, is_request, request_accepted, created_at, delivered_at, read_at)
select demo.person(t.one), demo.person(t.other), t.body, demo.event(t.event), false, true, at, at,
  case when t.minutes > 100 then at + interval '3 minutes' end
from talk t, lateral (select now() - t.minutes * interval '1 minute' as at) w
order by at;
update messages set reaction = '❤️' where body in ('This is the nicest thing anyone has done for me this week', 'Growth');
insert into messages (sender_id, recipient_id, body, is_request, created_at) values
  (demo.person('dineo.motaung'), demo.person('thandi.m'), 'Hi Thandi! We met at the night market, I am the one with the beetroot samoosas. Can I send you a sound clip for your show?', true, now() - interval '7 hours'),
  (demo.person('ashwin.perumal'), demo.person('sipho.live'), 'Good day, do you hire out the rooftop for a 60th? My father loves stairs.', true, now() - interval '10 hours');

-- Notifications of the three demo accounts.
insert into notifications (recipient_id, actor_id, event_id, type, subject_id, title, body, data, read, pushed_at, created_at)
select demo.person(recipient), demo.person(actor), demo.event(event), type,
  case type when 'message' then (select m.id from messages m where m.body = notice.body) end, title, body, '{}', minutes > 600, at, at
from (values
  ('thandi.m', 'lerato.molefe', null, 'message', 'New Message', 'Taxi from the rank at 17:15?', 41),
  ('thandi.m', 'sipho.live', 'piano-roof-2', 'event_invite', 'You''re invited 🎉', 'sipho.live invited you to "Piano on the Roof: Full Moon"', 180),
  ('thandi.m', 'priya.n', null, 'crew_invite', 'Crew invite', 'You were invited to join Bunny Chow Research Group.', 300),
  ('thandi.m', 'fatima.essop', null, 'follow', 'Someone locked in to your Zuzez', '', 520),
  ('thandi.m', 'refilwe.mo', 'yoga-jozi', 'rsvp', 'New RSVP on your Yolv', 'Someone locked in to "Slow Sunday"', 700),
  ('thandi.m', 'harpreet.s', 'yoga-jozi', 'vibe', 'New Voru on your Yolv 🔥', 'Someone Vibed "Slow Sunday"', 760),
  ('thandi.m', null, 'match-past', 'sport_result', '🏁 Full Time: Vilakazi Rovers win', 'Vilakazi Rovers 2 – 1 Tembisa Royals', 9800),
  ('thandi.m', null, 'drone-talk', 'event_cancelled', '🚫 Event Cancelled', '"What the Hornbill Said" has been cancelled by the organizer.', 1200),
  ('sipho.live', 'thandi.m', 'piano-roof', 'rsvp', 'New RSVP on your Yolv', 'Someone locked in to "Piano on the Roof"', 4200),
  ('sipho.live', 'sofia.ferreira', 'piano-roof', 'vibe', 'New Voru on your Yolv 🔥', 'Someone Vibed "Piano on the Roof"', 130),
  ('sipho.live', 'karabo.phiri', 'piano-roof', 'echo', 'karabo.phiri echoed your event', 'Three more people and the secret act is out. Call your cousins.', 180),
  ('sipho.live', 'bra.joe', null, 'message', 'New Message', 'Then I will warm the lip.', 25),
  ('sipho.live', 'fatima.essop', null, 'follow', 'Someone locked in to your Zuzez', '', 900),
  ('zuzez', 'katlego.red', null, 'follow', 'Someone locked in to your Zuzez', '', 400)) notice (recipient, actor, event, type, title, body, minutes)
cross join lateral (select now() - minutes * interval '1 minute' as at) w
order by at;
