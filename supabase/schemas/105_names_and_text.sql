-- Checks and search keys for names, cities and texts.
set search_path = public, extensions;

-- Triggers

-- Refuses empty names, and usernames and addresses that are taken.
-- Usage: `before insert or update of name … execute function app.check_names('name')`.
create function app.check_names() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  names jsonb := '{}';
begin
  for index in 0 .. tg_nargs - 1 loop
    names := names || jsonb_build_object(tg_argv[index], app.clean_name(to_jsonb(new) ->> tg_argv[index]));
    if auth.uid() is not null
      and (tg_op = 'INSERT' or names -> tg_argv[index] is distinct from to_jsonb(old) -> tg_argv[index]) then
      perform app.refuse_official_name(names ->> tg_argv[index], case
        when tg_argv[index] in ('username', 'store_slug') then '23505' else '22023' end);
    end if;
  end loop;
  return jsonb_populate_record(new, names);
end $$;

-- Functions

-- Returns the ILIKE pattern for a search text; null if it is blank. One or two letters match only the beginning of names, because the
-- trigram index needs three. Any apostrophe matches any other.
create function app.search_pattern(p_text text) returns text
language sql immutable
return case when length(btrim(p_text)) > 2 then '%' else '' end
  || translate(regexp_replace(nullif(btrim(left(p_text, 200)), ''), '([\\%_])', '\\\1', 'g'), '''‘’`´', '_____') || '%';

-- Returns the ILIKE pattern for usernames, where a space may be a sign or nothing: "Bongani Mthembu" is bongani.mthembu or bonganimthembu.
-- - p_between: the last separator. Other spaces match any sign, so that anna.van_wyk is found too.
-- - Two letters stay unchanged, because the trigram index needs three.
create function app.username_pattern(p_text text, p_between text) returns text
language sql immutable
return case when p_text ~ '\w{3}' then replace(regexp_replace(app.search_pattern(regexp_replace(p_text, '\s+', ' ', 'g')),
    ' (?=.* )', left('_', length(p_between)), 'g'), ' ', p_between)
  else app.search_pattern(p_text) end;

-- Returns whether a username matches a typed name: "Bongani Mthembu" is bongani.mthembu.
create function app.matches_username(p_username text, p_typed text) returns boolean
language sql immutable
return strpos(lower(p_username), lower(p_typed)) > 0
  or strpos(translate(lower(p_username), '._', ''), nullif(translate(lower(p_typed), '._ ', ''), '')) > 0;

-- Normalises a name: one line, no invisible or direction-changing characters, at most two accents on a letter. Joiners inside emojis are
-- kept. Null if nothing is left.
create function app.clean_name(p_name text) returns text
language plpgsql immutable set search_path = '' as $$
declare
  marks constant text := '[\u0300-\u036F\u0483-\u0489\u0610-\u061A\u064B-\u065F\u0E31\u0E34-\u0E3A\u0E47-\u0E4E\u1AB0-\u1AFF\u1DC0-\u1DFF\u20D0-\u20FF\uFE20-\uFE2F]';
  emoji constant text := '[\u00A9\u00AE\u203C-\u3299\uFE0F\U0001F000-\U0001FAFF]';
  name text := p_name;
begin
  if char_length(name) > 1000 then -- too long: left to the size limit
    return name;
  end if;
  name := regexp_replace(name, '\s+', ' ', 'g');
  name := regexp_replace(name, '[\u0001-\u001F\u007F-\u009F\u00AD\u034F\u061C\u115F\u1160\u17B4\u17B5\u180B-\u180F\u200B\u200C\u200E\u200F\u2028-\u202E\u2060-\u206F\u2800\u3164\uFE00-\uFE0E\uFEFF\uFFA0\uFFF0-\uFFFB\U000E0000-\U000E0FFF]', '', 'g');
  name := regexp_replace(name, '(?<!' || emoji || ')\u200D|\u200D(?!' || emoji || ')', '', 'g');
  name := regexp_replace(name, '(?<!' || emoji || ')\uFE0F(?!\u20E3)', '', 'g');
  name := regexp_replace(name, '(' || marks || '{2})' || marks || '+', '\1', 'g');
  return nullif(btrim(name), '');
end $$;

-- Returns a text in lowercase Latin letters. Converts Cyrillic, Greek, Armenian and other letters that look like Latin ones, capitals too:
-- `lower` may know only the Latin ones.
create function app.latin_text(p_text text) returns text
language sql stable set search_path = '' as $$
  select lower(extensions.unaccent(translate(lower(normalize(p_text, nfkd)),
    'АВЕЅІЈКМНОРСТУХԀԚԜҺѴЗΑΒΕΖΗΙΚΜΝΟΡΤΥΧ' ||
    'авеѕіјкмнорстухԁԛԝһѵзαβεζηικνορτυχωօսոցᴀᴄᴅᴇᴊᴋᴍɴᴏᴘʀꜱᴛᴜᴠᴡʏᴢɪʟʐʑɀⱬʋ' ||
    'ꓜᏃⲌⲍꓴᑌ∪ՍꓰᎬ℮єЄԑⴹꓓᎠꓮᎪꓦᏙ∨ꓳՕꓣᎡᏒʒƷӡӠəәӘʊμцЦгГ🆉🅩🆄🅤🅴🅔🅳🅓🅰🅐🆅🅥🅾🅞🆁🅡',
    'abesijkmhopctyxdqwhvzabezhikmnoptyx' ||
    'abesijkmhopctyxdqwhvzabezhikvoptuxwoungacdejkmnoprstuvwyzilzzzzv' ||
    'zzzzuuuueeeeeeeddaavvvoorrrzzzzeeeuuuurrzzuueeddaavvoorr')))
$$;

-- Returns a name as lowercase Latin letters and digits.
create function app.latin_letters(p_name text) returns text
language sql stable set search_path = '' as $$
  select regexp_replace(app.latin_text(p_name), '[^a-z0-9]', '', 'g')
$$;

-- Returns whether a name looks like the app's own, such as "Zuzez Refunds", which could ask users for codes or money.
-- - Digits that look like letters count as those: "2uze2", "Dav 0r0z0".
-- - "zuzez" may be spaced out or span whole words: "Z u z e z" and "Zuze zRefunds" match, "Zuze Zulu" doesn't.
create function app.is_official_name(p_name text) returns boolean
language sql stable set search_path = '' as $$
  select bool_or(app.latin_letters(name) in ('admin', 'support', 'official')
    or replace(words, ' ', '') ~ 'davorozo' or words ~ 'zuzez|\mz *u *z *e *z\M|z +u +z +e +z')
  from left(p_name, 1000) name -- longer ones are refused by the size limit
  -- "zRefunds" reads as two words.
  cross join lateral unnest(array[name, regexp_replace(name, '([a-z])([A-Z])|([A-Z])(?=[A-Z][a-z])', '\1\3 \2', 'g')]) spelled
  cross join lateral (
    select translate(string_agg(app.latin_letters(part), ' ' order by index), '0234', 'ozea') as words
    from regexp_split_to_table(spelled, '[\s._-]+') with ordinality as split (part, index)) look
$$;

create function app.refuse_official_name(p_name text, p_code text default '22023') returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  if app.is_official_name(p_name) and not app.is_admin() then
    raise exception 'invalid input: "%" is taken', p_name using errcode = p_code;
  end if;
end $$;

-- Rounds a birth year to five years.
create function app.round_birth_year(p_year integer) returns integer language sql immutable
return (round(p_year / 5.0) * 5)::integer;

-- Returns the key of the age group that descriptions of people use, from the birth year rounded to five years; null if the year is unknown.
create function app.age_group(p_birth_year integer) returns text language sql stable
return case
  when p_birth_year is null then null
  else coalesce((array['teens', 'twenties', 'thirties', 'forties'])[
    greatest(floor((extract(year from now()) - app.round_birth_year(p_birth_year)) / 10)::integer, 1)], 'fifty_plus') end;

-- Returns the first 200 interests of a JSON list.
create function app.clean_interests(p_list jsonb) returns text[] language sql immutable
return array(select word from jsonb_array_elements_text(p_list) word limit 200);

-- Returns a city's main name: Port Elizabeth is Gqeberha, Soweto belongs to Johannesburg. The app has the same list (`canonicalCity`); a
-- test compares them.
create function app.city_key(p_city text) returns text
language plpgsql immutable as $$
declare
  name text := lower(btrim(p_city));
begin
  return case
    when name in ('joburg', 'jozi', 'jhb', 'egoli', 'soweto', 'sandton', 'rosebank', 'braamfontein', 'maboneng', 'melville',
      'parktown', 'newtown', 'randburg', 'fourways', 'alexandra', 'kempton park', 'germiston', 'roodepoort', 'orlando',
      'hillbrow', 'yeoville', 'kensington', 'houghton', 'parkhurst') then 'johannesburg'
    when name in ('kaapstad', 'capetown', 'cpt', 'woodstock', 'observatory', 'sea point', 'camps bay', 'green point',
      'claremont', 'khayelitsha', 'gugulethu', 'langa', 'mitchells plain', 'bellville', 'muizenberg', 'hout bay',
      'durbanville', 'somerset west', 'milnerton', 'gardens') then 'cape town'
    when name in ('ethekwini', 'dbn', 'durbs', 'umlazi', 'kwamashu', 'morningside', 'glenwood', 'pinetown', 'westville',
      'umhlanga') then 'durban'
    when name in ('tshwane', 'pta', 'hatfield', 'centurion', 'mamelodi', 'menlyn', 'soshanguve', 'arcadia') then 'pretoria'
    when name in ('port elizabeth', 'pe', 'nelson mandela bay') then 'gqeberha'
    when name = 'nelspruit' then 'mbombela'
    when name = 'mangaung' then 'bloemfontein'
    when name = 'buffalo city' then 'east london'
    when name = 'pietersburg' then 'polokwane'
    when name = 'grahamstown' then 'makhanda'
    when name = 'witbank' then 'emalahleni'
    when name = 'queenstown' then 'komani'
    when name = 'umtata' then 'mthatha'
    when name = 'mafikeng' then 'mahikeng'
    else name end;
end $$;

-- Returns a city with its other names, for searching. "Pretoria East" and "Northcliff, Johannesburg" belong to the city they contain.
create function app.city_search_text(p_city text) returns text
language plpgsql immutable as $$
declare
  words text := ' ' || replace(lower(p_city), ',', ' ') || ' ';
  key text := case
    when words like any ('{% johannesburg %,% joburg %,% jozi %,% jhb %}') then 'johannesburg'
    when words like any ('{% cape town %,% cpt %}') then 'cape town'
    when words like any ('{% durban %,% ethekwini %,% dbn %}') then 'durban'
    when words like any ('{% pretoria %,% tshwane %,% pta %}') then 'pretoria'
    when words like any ('{% gqeberha %,% port elizabeth %,% pe %,% nelson mandela bay %}') then 'gqeberha'
    when words like any ('{% mbombela %,% nelspruit %}') then 'mbombela'
    when words like any ('{% bloemfontein %,% mangaung %}') then 'bloemfontein'
    when words like any ('{% east london %,% buffalo city %}') then 'east london'
    else app.city_key(split_part(p_city, ',', 1)) end;
begin
  return p_city || case key
    when 'johannesburg' then ' Johannesburg Joburg Jozi JHB eGoli'
    when 'cape town' then ' Cape Town Capetown Kaapstad CPT'
    when 'durban' then ' Durban eThekwini DBN Durbs'
    when 'pretoria' then ' Pretoria Tshwane PTA'
    when 'gqeberha' then ' Gqeberha Port Elizabeth Nelson Mandela Bay'
    when 'mbombela' then ' Mbombela Nelspruit'
    when 'bloemfontein' then ' Bloemfontein Mangaung'
    when 'east london' then ' East London Buffalo City'
    when 'polokwane' then ' Polokwane Pietersburg'
    when 'makhanda' then ' Makhanda Grahamstown'
    when 'emalahleni' then ' Emalahleni Witbank'
    when 'komani' then ' Komani Queenstown'
    when 'mthatha' then ' Mthatha Umtata'
    when 'mahikeng' then ' Mahikeng Mafikeng'
    else '' end;
end $$;

-- Removes accents and apostrophes, which phones write in several ways: "new years" finds "New Year’s". PL/pgSQL, because it runs for each
-- event when the search text is too short for the index, and is faster there than an SQL expression.
create function app.strip_accents(p_text text) returns text
language plpgsql immutable as $$
begin
  return replace(replace(replace(extensions.unaccent(p_text), '''', ''), '`', ''), '´', '');
end $$;

-- Returns search words for an event's categories, including common synonyms: a match is "football", and most users search for soccer.
-- - The app has the same list (`CATEGORY_SYNONYMS`); a test compares them.
-- - Categories that a host made up ("custom_rooftop_yoga") lose their prefix, so that a search for custom bikes doesn't find them.
create function app.category_search_text(p_category text, p_categories text[]) returns text
language plpgsql immutable as $$
declare
  words text := replace(replace(concat_ws(' ', '', p_category, array_to_string(p_categories, ' ')), ' custom_', ' '), '_', ' ');
  key text;
  called text;
begin
  foreach key in array p_categories || p_category loop
    called := '{
      "football": "soccer footie diski sokker", "rugby": "rugga", "braai": "shisa nyama shisanyama bbq barbecue",
      "amapiano": "yanos", "christianity": "church kerk", "gospel_praise": "worship church kerk", "religion": "faith",
      "kids": "family children kinders", "party": "jol parties", "club_night": "jol nightclub", "nightlife": "jol",
      "film": "movie bioscope", "cinema": "movie bioscope", "theatre": "theater", "lgbtq": "gay queer", "christmas": "xmas",
      "standup": "comedy", "esports": "e-sports", "dnb": "drum bass", "rnb": "r&b", "edu": "education", "biz": "business", "tech": "technology",
      "womeninbiz": "business", "youthbiz": "business", "safaari": "safari", "mountainbike": "biking", "scuba": "diving",
      "snorkeling": "snorkelling", "spa": "relaxation", "beer": "brewing", "gaming_tourney": "tournament",
      "streetphotog": "photography", "portraitphotog": "photography", "film_photog": "photography",
      "naturalhai": "hair", "ai": "machine learning", "thriftstore": "swap", "dancesocial": "dancing"
    }'::jsonb ->> key;
    if called is not null then words := words || ' ' || called; end if;
  end loop;
  return words;
end $$;

-- Returns all searchable text of an event: its title, description, place and categories. "PE" in a title also counts as the city (see
-- `app.normalize_search_text`), and "NYE" as "New Year's Eve".
create function app.event_search_text(
  p_title text, p_venue_name text, p_address text, p_city text, p_category text, p_categories text[], p_description text
) returns text
language sql immutable
return app.strip_accents(coalesce(p_title, '') || case when p_title ~* '\mp\.?e\M' then ' Gqeberha ' else ' ' end
  || case when p_title ~* '\mnye(?![a-z])|new year\S{0,2} eve' then 'NYE New Years Eve ' else '' end
  || coalesce(p_venue_name, '') || ' ' || coalesce(p_address, '') || ' ' || coalesce(app.city_search_text(p_city), '') || ' '
  || app.category_search_text(p_category, p_categories) || ' ' || coalesce(p_description, ''));

-- Replaces sequences of seven or more digits with "…": they are telephone or account numbers.
create function app.mask_phone_numbers(p_text text) returns text
language sql immutable
return regexp_replace(p_text, '\d(?:[\s().+/-]*\d){6,}', '…', 'g');

create function app.distance_km(
  p_lat_a double precision, p_lon_a double precision, p_lat_b double precision, p_lon_b double precision
) returns double precision
language sql immutable
return 12742 * asin(sqrt(least(1, sin(radians(p_lat_b - p_lat_a) / 2) ^ 2
  + cos(radians(p_lat_a)) * cos(radians(p_lat_b)) * sin(radians(p_lon_b - p_lon_a) / 2) ^ 2)));

-- Returns whether two positions are within the distance that people travel for an event; false if one is unknown. Comparing the latitudes
-- first rules out most events cheaply.
create function app.is_nearby(
  p_lat double precision, p_lon double precision, p_event_lat double precision, p_event_lon double precision
) returns boolean
language sql immutable
return coalesce(abs(p_event_lat - p_lat) < 1 and app.distance_km(p_lat, p_lon, p_event_lat, p_event_lon) <= 100, false);

-- Normalises typed search words. "PE" becomes Gqeberha, since two letters match too many words. "Stand-up" is split, because its category
-- is "standup"; "5-a-side" and "25/12" stay whole.
create function app.normalize_search_text(p_text text) returns text
language sql immutable
return regexp_replace(regexp_replace(left(p_text, 200), '\mp\.?e\M\.?', 'Gqeberha', 'gi'),
  '([^\s\d/-]{2})[/-](?=[^\s\d/-]{2})', '\1 ', 'g');

create function app.trimmed_lower(p_text text) returns text
language sql immutable
return lower(btrim(p_text));

-- Returns named prices as text, "general 50 · VIP 150", and other prices unchanged.
create function app.price_text(p_price text) returns text
language plpgsql immutable set search_path = '' as $$
begin
  return (select string_agg(concat_ws(' ', p.key, p.value), ' · ') from jsonb_each_text(p_price::jsonb) p);
exception when others then
  return p_price;
end $$;

-- Normalises spaces, capitals and commas, to compare places.
create function app.normalize_place_text(p_text text) returns text
language sql immutable
return btrim(regexp_replace(lower(p_text), '[^[:alnum:]]+', ' ', 'g'));

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
grant execute on function
  app.clean_name, app.city_key, app.city_search_text, app.strip_accents, app.category_search_text, app.event_search_text, app.distance_km,
  app.is_nearby
to anon, authenticated;
