-- Users: the demo accounts, well-known people and venues, and ordinary users.
insert into demo.accounts values
  ('member', 'thandi@zuzez.example', 'city-lights-24'),
  ('organiser', 'sipho@zuzez.example', 'rooftop-piano-8'),
  ('admin', 'admin@zuzez.example', 'keys-of-the-city-1');

create table demo.people (
  username text primary key,
  role text, -- of a demo account
  name text not null,
  gender text,
  born date,
  city text not null,
  picture text,
  interests text[] not null,
  looks text, -- hair, build, skin, outfit
  work text,
  bio text
);

insert into demo.people (username, role, name, gender, born, city, picture, interests, looks, work, bio) values
  ('thandi.m', 'member', 'Thandi Mokoena', 'Woman', '1998-04-17', 'Johannesburg', 'faces/01', '{Music,Food,Art,amapiano,jazz,market}', 'Natural/Afro|Average|dark|Festival', 'Radio producer', 'Producer by day, front row by night. If there is a log drum within 20 km I have probably heard it.'),
  ('sipho.live', 'organiser', 'Sipho Khumalo', 'Man', '1990-09-02', 'Johannesburg', 'faces/02', '{Music,Business,Nightlife,amapiano,djset,rooftop}', 'Faded|Athletic|deep|Party/Glam', 'Event producer', 'I put pianos on roofs. Founder of Kopanong Sessions, father of two, always looking for the next sunset.'),
  ('lerato.molefe', null, 'Lerato Molefe', 'Woman', '1996-01-28', 'Soweto', 'faces/03', '{Dance,Music,Fashion,amapiano_dance,streetdance}', 'Braids|Slim|dark|Streetwear', 'Choreographer', 'Orlando West. I teach amapiano footwork on Tuesdays and lose my voice on Saturdays.'),
  ('katlego.red', null, 'Katlego Mabena', 'Man', '2003-06-11', 'Soweto', 'faces/04', '{Sports,Gaming,Music,football,hiphop}', 'Short|Slim|dark|Streetwear', 'Student', 'Left back for Vilakazi Rovers, goalkeeper when nobody else wants to. Second year mech eng.'),
  ('aaliyah.d', null, 'Aaliyah Davids', 'Woman', '1994-11-05', 'Cape Town', 'faces/05', '{Art,Food,Film,gallery,ceramics,halaal}', null, 'Ceramicist', 'Clay under my nails, koesisters on Sundays. Studio in Woodstock, door usually open.'),
  ('ruan.botha', null, 'Ruan Botha', 'Man', '1991-03-20', 'Pretoria', 'faces/06', '{Tech,Sports,Food,coding,rugby,braai}', 'Short|Athletic|light|Casual', 'Backend developer', 'I write code until it rains, then I move the braai under the roof.'),
  ('priya.n', null, 'Priya Naidoo', 'Woman', '1995-08-14', 'Durban', 'faces/07', '{Food,Dance,Travel,indian_food,bollywood_dance,yoga}', 'Long|Slim|brown|Festival', 'Food writer', 'Looking for the best bunny chow in the city. 61 down. Yes, I keep a spreadsheet.'),
  ('themba.locs', null, 'Themba Zulu', 'Man', '1988-12-01', 'Durban', 'faces/08', '{Music,Art,Nature,jazz,soul,poetry}', 'Locs/Dreads|Average|deep|Casual', 'Bassist', 'Double bass, single dad, triple espresso. Harbour Arts Shed on most Thursdays.'),
  ('nomsa.d', null, 'Nomsa Dlamini', 'Woman', '1985-05-30', 'Mbombela', 'faces/09', '{Food,Business,Fashion,african_food,womeninbiz}', 'Natural/Afro|Curvy|dark|Traditional', 'Restaurant owner', 'My kitchen feeds half of Mbombela. The other half just hasn’t tasted it yet.'),
  ('mandla.nkosi', null, 'Mandla Nkosi', 'Man', '1979-07-07', 'Johannesburg', 'faces/10', '{Business,Music,Travel,jazz,leadership}', 'Bald|Muscular|deep|Smart Casual', 'Architect', 'I draw buildings and collect Blue Note pressings. Ask me about the old Colosseum.'),
  ('megan.fourie', null, 'Megan Fourie', 'Woman', '1997-02-09', 'Cape Town', 'faces/11', '{Nature,Fitness,Travel,hiking,trailrunning,surfing}', 'Straight|Athletic|very_light|Sporty', 'Marine biologist', 'Up the mountain before work, in the water after. SPF 50 is a personality.'),
  ('gogo.dorothy', null, 'Dorothy Maseko', 'Woman', '1961-10-19', 'Soweto', 'faces/12', '{Music,Food,Art,gospel,choir,knitting}', 'Short|Average|dark|Formal', 'Retired teacher', 'Thirty-four years in the classroom, forty in the choir. Yes, I do know how to use this app.'),
  ('zinhle.nd', null, 'Zinhle Ndlovu', 'Woman', '2001-04-03', 'Durban', 'faces/13', '{Fashion,Music,Dance,afrohouse,thriftstore}', 'Natural/Afro|Slim|dark|Vintage', 'Stylist', 'Dressing Durban one second-hand find at a time.'),
  ('yusuf.cassim', null, 'Yusuf Cassim', 'Man', '1992-06-25', 'Durban', 'faces/14', '{Sports,Food,Tech,cricket,coffee}', 'Short|Average|tan|Casual', 'Pharmacist', 'Off-spin, flat whites and terrible puns. North Beach most mornings.'),
  ('palesa.mo', null, 'Palesa Mofokeng', 'Woman', '2004-09-09', 'Bloemfontein', 'faces/15', '{Film,Art,Dance,theatre,spoken_word}', 'Natural/Afro|Slim|dark|Casual', 'Drama student', 'Understudy with main character energy.'),
  ('kabza.tau', null, 'Kabelo Tau', 'Man', '2000-02-22', 'Polokwane', 'faces/16', '{Music,Tech,Nightlife,deephouse,djset}', 'Faded|Slim|dark|Streetwear', 'DJ', 'Deep house from Limpopo. My neighbours know every transition by heart.'),
  ('anathi.mb', null, 'Anathi Mbekeni', 'Woman', '1993-12-12', 'Gqeberha', 'faces/17', '{Art,Fashion,Food,craft,heritage}', 'Natural/Afro|Average|deep|Traditional', 'Bead artist', 'Every necklace says something. Ask me what yours says.'),
  ('busi.cele', null, 'Busisiwe Cele', 'Woman', '1987-09-24', 'Durban', 'faces/18', '{Art,Dance,Travel,heritage,traditional}', null, 'Museum guide', 'I tell old stories to young people. Isicholo by my grandmother, attitude my own.'),
  ('oom.ismail', null, 'Ismail Petersen', 'Man', '1968-03-03', 'Cape Town', 'faces/19', '{Food,Music,Art,cooking,history}', null, 'Tour guide', 'Bo-Kaap born. I’ll show you the view first and the samoosas second.'),
  ('harpreet.s', null, 'Harpreet Singh', 'Man', '1989-11-30', 'Johannesburg', 'faces/20', '{Tech,Food,Travel,ai,cycling}', null, 'Data scientist', 'I count things for a living and lose count of my bicycles.'),
  ('anneke.vw', null, 'Anneke van Wyk', 'Woman', '1986-01-15', 'Pretoria', 'faces/21', '{Food,Art,Nature,bookclub,wine_tasting}', 'Straight|Average|very_light|Casual', 'Bookseller', 'Will recommend you a book whether you asked or not.'),
  ('chloe.adams', null, 'Chloe Adams', 'Woman', '1999-07-18', 'Cape Town', 'faces/22', '{Music,Film,Nightlife,house,photography}', 'Curly|Average|brown|Vintage', 'Photographer', 'I shoot crowds, kitchens and the odd sunrise. Say hi if you see the camera.'),
  ('luthando.q', null, 'Luthando Qwabe', 'Man', '2002-10-02', 'Cape Town', 'faces/23', '{Gaming,Music,Sports,esports,skateboarding}', 'Short|Slim|brown|Streetwear', 'Game design student', 'Khayelitsha. Building a taxi-rank racing game, one bug at a time.'),
  ('dumi.mahlangu', null, 'Dumisani Mahlangu', 'Man', '1984-08-08', 'Mbombela', 'faces/24', '{Nature,Music,Travel,birdwatching,reggae}', 'Short|Average|brown|Streetwear', 'Field guide', '312 birds, one bucket hat. Lowveld through and through.'),
  ('bra.joe', null, 'Joseph Sekgobela', 'Man', '1958-05-26', 'Soweto', 'faces/25', '{Music,Film,Food,jazz,storytelling}', 'Short|Slim|deep|Vintage', 'Trumpeter', 'Played Dorkay House, played Ronnie’s, still practising. Jazz is a conversation.'),
  ('refilwe.mo', null, 'Refilwe Modise', 'Woman', '1999-03-08', 'Pretoria', 'faces/26', '{Tech,Fitness,Fashion,hackathon,startup}', 'Braids|Athletic|dark|Streetwear', 'Product designer', 'Making forms shorter since 2019. Hackathon regular, sleep amateur.'),
  ('sofia.ferreira', null, 'Sofia Ferreira', 'Woman', '1993-06-06', 'Johannesburg', 'faces/27', '{Food,Dance,Art,baking,salsa}', 'Long|Slim|light|Party/Glam', 'Pastry chef', 'Pastéis at six, salsa at eight.'),
  ('pieter.steyn', null, 'Pieter Steyn', 'Man', '1967-04-12', 'Bloemfontein', 'faces/28', '{Film,Nature,Music,stargazing,classical}', 'Short|Average|light|Sporty', 'Astronomer', 'I point at things that are very far away and get excited.'),
  ('rudzani.m', null, 'Rudzani Mudau', 'Woman', '1982-02-27', 'Polokwane', 'faces/29', '{Fashion,Business,Art,fashionshow,womeninbiz}', 'Natural/Afro|Curvy|deep|Traditional', 'Fashion designer', 'Venda cloth, city cuts. Atelier on Landdros Maré.'),
  ('ayabonga.mf', null, 'Ayabonga Mfeketo', 'Woman', '1996-09-21', 'Gqeberha', 'faces/30', '{Sports,Nature,Travel,netball,beachtrip}', 'Long|Athletic|brown|Beach', 'Physiotherapist', 'Centre for the Algoa Dolphins. I will tape your ankle and then beat you to the ball.'),
  ('tshepo.let', null, 'Tshepo Letsoalo', 'Man', '2002-01-19', 'Pretoria', 'faces/31', '{Music,Dance,Gaming,hiphop,breakdance}', 'Natural/Afro|Slim|brown|Streetwear', 'Student', 'Freestyles in the taxi, essays at midnight.'),
  ('fatima.essop', null, 'Fatima Essop', 'Woman', '1990-10-10', 'Johannesburg', 'faces/32', '{Art,Food,Business,poetry,entrepreneurship}', null, 'Lawyer and poet', 'Contracts by day, couplets by night.'),
  ('kiran.pillay', null, 'Kiran Pillay', 'Man', '1983-12-20', 'Durban', 'faces/33', '{Food,Music,Sports,braai,cricket}', 'Short|Average|tan|Smart Casual', 'Spice merchant', 'Third generation at Victoria Street Market. The secret is toasting it yourself.'),
  ('karabo.phiri', null, 'Karabo Phiri', 'Woman', '1988-07-29', 'Johannesburg', 'faces/34', '{Art,Fashion,Film,exhibition,pride}', 'Short|Average|dark|Formal', 'Curator', 'I hang pictures and hold opinions. Lorentz Works, upstairs.'),
  ('vuyo.h', null, 'Vuyo Hlatshwayo', 'Non-binary', '2000-06-27', 'Cape Town', 'faces/35', '{Dance,Nightlife,Fashion,dancebattle,pride}', 'Natural/Afro|Slim|dark|Party/Glam', 'Dancer', 'They/them. If the circle opens, I’m in it.'),
  ('solly.a', null, 'Solly Abrahams', 'Man', '1960-08-16', 'Gqeberha', 'faces/36', '{Nature,Food,Sports,fishing,bowls}', 'Bald|Average|brown|Smart Casual', 'Retired harbour pilot', 'I brought the ships in for thirty years. Now I bring the snoek.'),

  ('zuzez', 'admin', 'Zuzez', null, null, 'Johannesburg', 'marks/zuzez', '{Music,Food,Art}', null, null, 'The people behind the app. Tell us what your city needs.'),
  ('kopanong.sessions', null, 'Kopanong Sessions', null, null, 'Johannesburg', 'marks/kopanong', '{Music,Nightlife,amapiano,rooftop}', null, null, 'Amapiano above the city since 2019. Sunset first, then the drums.'),
  ('long.table', null, 'The Long Table', null, null, 'Cape Town', 'marks/long-table', '{Food,supper,dinner}', null, null, 'One table, forty strangers, five courses. You arrive with a plus one and leave with twelve.'),
  ('run.the.ridge', null, 'Run the Ridge', null, null, 'Johannesburg', 'marks/run-the-ridge', '{Fitness,Sports,trailrunning,fun_run}', null, null, 'A sunrise running club for people who say they don’t run. All paces, coffee after.'),
  ('kasi.market', null, 'Kasi Market Co', null, null, 'Soweto', 'marks/kasi-market', '{Food,Music,foodmarket,streetfood}', null, null, 'Night markets for township makers. Want a stall? Send us a message.'),
  ('haha.comedy', null, 'HaHa Comedy', null, null, 'Johannesburg', 'marks/haha', '{Film,comedy,standup}', null, null, 'Stand-up in small rooms. We are not responsible for the front row.'),
  ('cellar.jazz', null, 'The Cellar', null, null, 'Cape Town', 'marks/cellar', '{Music,jazz,jazz_bar}', null, null, 'Live jazz four nights a week, down fourteen steps on Long Street.'),
  ('salt.collective', null, 'Salt Collective', null, null, 'Durban', 'marks/salt', '{Music,Dance,rave,beach_party}', null, null, 'We dance the sun up and take our rubbish home.'),
  ('deep.allnight', null, 'Deep', null, null, 'Cape Town', 'marks/deep', '{Music,Nightlife,deephouse,house}', null, null, 'One basement, four DJs, no phones on the floor.'),
  ('hack.the.gap', null, 'Hack the Gap', null, null, 'Pretoria', 'marks/hack-the-gap', '{Tech,hackathon,coding,startup}', null, null, 'Code for problems you can see from your window.'),
  ('salt.house', null, 'Salt House Gallery', null, null, 'Cape Town', 'marks/salt-house', '{Art,gallery,exhibition}', null, null, 'New work by people who live here. Always free to look.'),
  ('grace.hatfield', null, 'Grace Community', null, null, 'Pretoria', 'marks/grace', '{Music,christianity,gospel}', null, null, 'A church with the doors open. Everyone welcome, tea included.'),
  ('kasi.premier', null, 'Kasi Premier League', null, null, 'Soweto', 'marks/kasi-league', '{Sports,football}', null, null, 'Eight clubs, dusty boots, serious bragging rights.'),
  ('algoa.netball', null, 'Algoa Netball', null, null, 'Gqeberha', 'marks/bay-netball', '{Sports,netball}', null, null, 'Home of the Dolphins. Trials in February, wors rolls all season.'),
  ('love.out.loud', null, 'Love Out Loud', null, null, 'Cape Town', 'marks/love-out-loud', '{Nightlife,Dance,pride,lgbtq}', null, null, 'Queer joy, loud music, safe rides home.'),
  ('page.turners', null, 'Page Turners', null, null, 'Johannesburg', 'marks/page-turners', '{Art,books,bookfair}', null, null, 'Street book fairs and a cat called Biko.'),
  ('low.and.slow', null, 'Low & Slow', null, null, 'Bloemfontein', 'marks/low-and-slow', '{Travel,carshow,classic_cars}', null, null, 'Old steel, fresh paint, no racing.'),
  ('big.little.day', null, 'Big Little Day', null, null, 'Durban', 'marks/big-little-day', '{Nature,kids,familydayout}', null, null, 'Days out for small people and the tired ones who love them.'),
  ('press.start', null, 'Press Start', null, null, 'Pretoria', 'marks/press-start', '{Gaming,gaming_tourney,esports}', null, null, 'Tournaments, old consoles and the occasional broken controller.'),
  ('observatory.stage', null, 'Observatory Playhouse', null, null, 'Bloemfontein', 'marks/playhouse', '{Film,Art,theatre}', null, null, 'Ninety seats under the stars on Naval Hill.'),
  ('lowveld.trails', null, 'Lowveld Trails', null, null, 'Mbombela', 'marks/lowveld-trails', '{Nature,Travel,hiking,sunrise_hike}', null, null, 'Guided walks where the escarpment falls away. Bring water, leave the speaker.'),
  ('marula.live', null, 'Marula Live', null, null, 'Polokwane', 'marks/marula', '{Music,Food,liveband,braai}', null, null, 'Polokwane’s back yard: fire, bands and cold drinks.'),
  ('women.who.build', null, 'Women Who Build', null, null, 'Johannesburg', 'marks/women-who-build', '{Business,Tech,womeninbiz,networking}', null, null, 'Breakfasts for founders, welders, coders and everyone building something.'),
  ('algoa.surf', null, 'Algoa Surf Club', null, null, 'Gqeberha', 'marks/algoa-surf', '{Sports,Nature,surfing}', null, null, 'Right-handers, beginners’ mornings and one very spoilt club dog.'),
  ('jacaranda.poets', null, 'Jacaranda Poets', null, null, 'Pretoria', 'marks/jacaranda', '{Art,poetry,open_mic}', null, null, 'Eleven languages, one microphone. Bring a verse.');

-- Ordinary users have only a name and a home town, but go to events too.
insert into demo.people (username, name, gender, born, city, interests, bio)
select translate(lower(first || '.' || last), 'é', 'e'), first || ' ' || last, gender,
  date '1972-01-01' + (demo.chance('born' || n) * 12200)::integer,
  (array['Johannesburg', 'Johannesburg', 'Johannesburg', 'Johannesburg', 'Soweto', 'Soweto', 'Pretoria', 'Pretoria', 'Pretoria',
    'Cape Town', 'Cape Town', 'Cape Town', 'Cape Town', 'Durban', 'Durban', 'Durban', 'Gqeberha', 'Gqeberha', 'Bloemfontein',
    'Bloemfontein', 'Polokwane', 'Polokwane', 'Mbombela', 'Mbombela'])[1 + (n / 12 * 5 + n) % 24],
  array[
    (array['Music', 'Food', 'Sports', 'Art', 'Tech', 'Fashion', 'Dance', 'Film', 'Gaming', 'Travel', 'Fitness', 'Nature'])[1 + (n + n / 12) * 5 % 12],
    (array['amapiano', 'braai', 'football', 'gallery', 'coding', 'thriftstore', 'streetdance', 'comedy', 'esports', 'hiking',
      'yoga', 'market', 'jazz'])[1 + (n + n / 12) * 7 % 13]],
  (array['Here for the food.', 'New in town, say hi.', null, 'Weekends only.', 'Always early, somehow.', null, 'I bring the cooler box.',
    'Plays five-a-side on Wednesdays.', null, 'Sings in the car.', 'Two kids, one dog, no time.', null, 'Looking for people to hike with.',
    'I know a place.', null, 'Will dance if asked.', 'Learning isiZulu, be kind.', null, 'Night shift, day dreams.'])[1 + n % 19]
from (
  select n, names.gender, names.first[1 + n / 12 % 10] as first, names.last[1 + (n / 12 * 3 + n / 120) % 10] as last
  from generate_series(0, 239) n
  join (values
    (0, 'Woman', '{Nokuthula,Ayanda,Nompumelelo,Thobile,Sibongile,Lindiwe,Buhle,Hlengiwe,Khanyi,Nonhlanhla}'::text[], '{Mkhize,Zungu,Shabalala,Ngcobo,Buthelezi,Sithole,Gumede,Mabaso,Hadebe,Xulu}'::text[]),
    (1, 'Man', '{Bongani,Sandile,Lwazi,Nhlanhla,Siyabonga,Mthokozisi,Jabu,Musa,Wandile,Sbusiso}', '{Mthembu,Cele,Majola,Nxumalo,Mhlongo,Vilakazi,Ntuli,Masondo,Phakathi,Zwane}'),
    (2, 'Woman', '{Boitumelo,Dineo,Keabetswe,Lesego,Masego,Naledi,Omphile,Pontsho,Tebogo,Tshegofatso}', '{Moloi,Sebola,Kgomo,Motaung,Mashaba,Ledwaba,Maluleke,Moeketsi,Sello,Mokoena}'),
    (3, 'Man', '{Kagiso,Thabo,Lebogang,Neo,Ofentse,Pule,Tumelo,Karabelo,Mpho,Itumeleng}', '{Mokgadi,Rapulana,Tlou,Mothapo,Nkoana,Seabi,Maake,Lekota,Matlala,Mokoena}'),
    (4, 'Woman', '{Akhona,Bulelwa,Noluthando,Siphokazi,Vuyokazi,Yonela,Zikhona,Lelethu,Nomonde,Asanda}', '{Mabandla,Ngxola,Sigcau,Jantjie,Mqhayi,Nyathi,Bhengu,Tshaka,Dyantyi,Gqoba}'),
    (5, 'Man', '{Lonwabo,Mzwandile,Odwa,Sinethemba,Thembelani,Unathi,Xola,Zukile,Ayakha,Bonginkosi}', '{Mfenyana,Tyhali,Sobekwa,Matiwane,Ntlokwana,Siyo,Makalima,Qunta,Mdaka,Ncube}'),
    (6, 'Woman', '{Elsabe,Marlize,Ilse,Danielle,Liezl,Carli,Mia,Suné,Tanya,Zelda}', '{Pretorius,Venter,Coetzee,Kruger,Nel,Swanepoel,Viljoen,Erasmus,Joubert,Marais}'),
    (7, 'Man', '{Jaco,Hendrik,Francois,Dewald,Stefan,Werner,Gerhard,Wian,Christo,Andre}', '{Smit,Olivier,Bezuidenhout,Visser,Roux,Potgieter,Lombard,Malan,Engelbrecht,Nortje}'),
    (8, 'Woman', '{Kavitha,Nisha,Shreya,Leila,Zainab,Tasneem,Anjali,Meera,Rabia,Saarah}', '{Govender,Moodley,Reddy,Chetty,Maharaj,Khan,Patel,Vawda,Ebrahim,Singh}'),
    (9, 'Man', '{Ashwin,Imraan,Keshav,Riaz,Suren,Vikash,Zaid,Dhiren,Junaid,Prashan}', '{Perumal,Padayachee,Omar,Bhana,Hoosen,Ramdass,Desai,Jadwat,Nair,Sewpersad}'),
    (10, 'Woman', '{Bronwyn,Chantal,Jade,Kim,Lauren,Nicole,Robyn,Shannon,Tamlyn,Waseema}', '{Jacobs,September,Williams,Hendricks,Arendse,Daniels,Isaacs,Solomons,Fortuin,Jansen}'),
    (11, 'Man', '{Ashton,Brandon,Dean,Garth,Jason,Kyle,Marlon,Ricardo,Shaun,Tyrone}', '{Adonis,Julies,Samuels,Booysen,Lakay,Maart,Pienaar,Philander,Thomas,Cupido}')
) names (kind, gender, first, last) on kind = n % 12
) neighbours;

insert into auth.users (id, email, encrypted_password, email_confirmed_at, raw_app_meta_data, raw_user_meta_data, created_at)
select demo.id('person ' || p.username), a.email, extensions.crypt(a.password, extensions.gen_salt('bf')), now() - interval '380 days',
  '{"provider": "email", "providers": ["email"]}',
  jsonb_strip_nulls(jsonb_build_object('username', p.username, 'display_name', p.name, 'city', p.city, 'gender', p.gender,
    'birth_date', p.born, 'birth_year', coalesce(extract(year from p.born), 1990), 'interests', to_jsonb(p.interests))),
  now() - (30 + demo.chance('joined' || p.username) * 400) * interval '1 day'
from demo.people p left join demo.accounts a on a.role = p.role;

update profiles p
set role = case who.role when 'admin' then 'admin' end,
  username = who.username, -- the app's own name is reserved at sign-up
  display_name = who.name,
  avatar_url = demo.picture(who.picture),
  is_verified = coalesce(who.picture like 'marks/%', false) or who.role is not null,
  bio = who.bio,
  career_title = who.work,
  location = who.city,
  country = 'South Africa',
  hair_style = nullif(split_part(who.looks, '|', 1), ''),
  body_type = nullif(split_part(who.looks, '|', 2), ''),
  skin_tone = nullif(split_part(who.looks, '|', 3), ''),
  outfit_vibe = nullif(split_part(who.looks, '|', 4), ''),
  first_name = case when who.gender is not null then split_part(who.name, ' ', 1) end,
  surname = case when who.gender is not null then substr(who.name, position(' ' in who.name) + 1) end,
  created_at = account.created_at,
  updated_at = now() - demo.chance('edited' || who.username) * interval '30 days',
  lat = home.lat + (demo.chance('lat' || who.username) - 0.5) * 0.08,
  lon = home.lon + (demo.chance('lon' || who.username) - 0.5) * 0.08,
  vibe_score = round((case when who.picture is null then 5 + demo.chance('score' || who.username) * 90
    when who.picture like 'marks/%' then 700 + demo.chance('score' || who.username) * 900
    else 180 + demo.chance('score' || who.username) * 700 end)::numeric),
  social_integrity_score = round((55 + demo.chance('trust' || who.username) * 40)::numeric),
  xp = (demo.chance('xp' || who.username) * case when who.picture is null then 400 else 4200 end)::integer,
  vibe_coins = (demo.chance('coins' || who.username) * 240)::integer,
  reputation_status = app.reputation_for_coins((demo.chance('coins' || who.username) * 240)::integer),
  current_streak = (demo.chance('streak' || who.username) * 12)::integer,
  last_active = app.today() - 1,
  last_active_at = now() - power(demo.chance('here' || who.username), 2) * interval '45 days'
from demo.people who
join auth.users account on account.id = demo.id('person ' || who.username)
join (values
  ('Johannesburg', -26.19, 28.04), ('Soweto', -26.25, 27.89), ('Pretoria', -25.75, 28.22), ('Cape Town', -33.94, 18.45),
  ('Durban', -29.85, 31.00), ('Gqeberha', -33.96, 25.61), ('Bloemfontein', -29.12, 26.21), ('Polokwane', -23.90, 29.45),
  ('Mbombela', -25.47, 30.97)) home (city, lat, lon) on home.city = who.city
where p.id = account.id;
update profiles set clan_name = 'Bakoena' where surname in ('Mokoena', 'Moloi');
