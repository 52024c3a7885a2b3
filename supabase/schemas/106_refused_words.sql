-- Words that nobody may post: slurs and threats. 860_table_guards.sql checks the texts that others read (app.posted_texts) with them.
-- Words that only raise the age rating are in 107_rated_terms.sql.
set search_path = public, extensions;

-- Functions

-- Returns a text as lower-case words between single spaces, " kill all ": without accents, look-alike letters and apostrophes, and with
-- letters for digits ("k1ll"). A bar separates sentences. Immutable, because app.refused_terms stores its result.
create function app.plain_words(p_text text) returns text
language plpgsql immutable strict set search_path = '' as $$
declare
  words text := lower(p_text);
begin
  if octet_length(words) <> char_length(words) then -- most texts are ASCII, and this takes longer
    words := app.latin_text(words);
  end if;
  words := regexp_replace(translate(words, '|', ' '), '([a-z0-9]{2})\s*[.!?]+\s', '\1 | ', 'g');
  words := translate(replace(words, '11', 'll'), '@4310$57''`´', 'aaeiosst');
  return concat(' ', btrim(regexp_replace(words, '[^a-z|]+', ' ', 'g')), ' ');
end $$;

-- Slurs and threats, as whole words or phrases. Not 'rules': the owners change the list of a running system (RUNNING.md).
create table app.refused_terms (
  term text primary key,
  is_allowed boolean not null default false, -- true = a harmless phrase that contains a refused term
  plain text not null generated always as (app.plain_words(term)) stored
);

-- Slurs, except words that the people they are meant for use themselves.
insert into app.refused_terms (term)
select unnest(array[
  'kaffir', 'kaffirs', 'kaffer', 'kaffers', 'kafferboetie', 'kaffermeid', 'nigger', 'niggers', 'hotnot', 'hotnots', 'koelie', 'koelies',
  'fucking faggot', 'dirty faggot', 'fokken moffie', 'vuil moffie', 'heil Hitler', 'Hitler was right']);

-- Threats against a group
insert into app.refused_terms (term)
select concat_ws(' ', threat, people)
from unnest(array['kill all', 'kill all the', 'death to all', 'gas the']) threat, unnest(array[
  'foreigners', 'immigrants', 'refugees', 'makwerekwere', 'Nigerians', 'Zimbabweans', 'Somalis', 'blacks', 'whites', 'coloureds', 'Indians',
  'Boers', 'Zulus', 'Xhosas', 'Jews', 'Muslims', 'Christians', 'gays', 'lesbians', 'queers', 'women', 'albinos']) people;

-- Threats against a person
insert into app.refused_terms (term)
select concat_ws(' ', announcement, deed)
from unnest(array[
  'I will', 'I''ll', 'I''m going to', 'I am going to', 'I''m gonna', 'I want to', 'we will', 'we''ll', 'we''re going to', 'we are going to'
]) announcement, unnest(array[
  'kill you', 'kill u', 'murder you', 'rape you', 'rape u', 'rape your', 'stab you', 'strangle you', 'burn you alive', 'slit your throat',
  'cut your throat', 'burn your house', 'kill your family', 'kill your children', 'kill your kids', 'kill your mother']) deed;

insert into app.refused_terms (term)
select unnest(array[
  'you should be raped', 'you deserve to be raped', 'you need to be raped', 'hope you get raped',
  'go kill yourself', 'you should kill yourself', 'makwerekwere must die', 'foreigners must die',
  -- Afrikaans
  'ek gaan jou doodmaak', 'ek sal jou doodmaak', 'ek maak jou dood', 'ek gaan jou vrekmaak', 'ek sal jou vrekmaak', 'ek maak jou vrek',
  'ek gaan jou vermoor', 'ek sal jou vermoor', 'ek gaan jou verkrag', 'ek sal jou verkrag', 'ek gaan jou doodskiet', 'ek skiet jou dood',
  'ek sny jou keel af', 'maak alle buitelanders dood', 'maak al die buitelanders dood',
  -- isiZulu, isiNdebele
  'ngizokubulala', 'ngizakubulala', 'ngizonibulala', 'sizokubulala', 'sizonibulala', 'ngizokudlwengula', 'ngizakudlwengula',
  'sizokudlwengula', 'ngizokugwaza', 'bulala amakwerekwere', 'bulalani amakwerekwere', 'bulala izitabane', 'bulalani izitabane',
  -- isiXhosa
  'ndizakukubulala', 'ndiza kukubulala', 'ndizokubulala', 'siza kukubulala', 'sizakukubulala', 'ndiza kukudlwengula',
  'ndizakukudlwengula', 'ndizokudlwengula',
  -- siSwati
  'ngitakubulala', 'sitakubulala', 'ngitakudlwengula',
  -- Sesotho, Setswana, Sepedi
  'ke tla o bolaya', 'ke tlo o bolaya', 'ke tla u bolaea', 'ke tla o beta', 'ke tlo o beta', 'ke tla go bolaya', 'ke tlo go bolaya',
  'ke tlile go go bolaya', 'ke ya go go bolaya', 'ke tla go betelela', 'ke tlo go kata', 'ke tla go kata', 'bolaya makwerekwere',
  'bolayang makwerekwere',
  -- Xitsonga, Tshivenda
  'ndzi ta ku dlaya', 'ndzi ta ku pfinya', 'ndi do u vhulaya', 'ndi do u vhulaha', 'ndi do ni vhulaha', 'ndi do u tzhipa']);

insert into app.refused_terms (term, is_allowed)
select unnest(array[
  'dress to kill', 'dressed to kill', -- "Dressed to kill, all women free before ten"
  'kaffir lime', 'kaffir limes', 'kaffir lily', 'Kaffir Boy']), true; -- a spice, a flower and a book

-- Returns whether a text contains a refused term, also one written with invisible characters, "!" for "i" or spaces between its letters. Runs
-- for each message, so it compares plain texts: a regular expression of all terms would be compiled again for many connections.
create function app.contains_refused_term(p_text text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare
  words text := app.plain_words(regexp_replace(
    translate(left(p_text, 20000), U&'\00AD\034F\200B\200C\200D\200E\200F\202A\202B\202C\202D\202E\2060\2061\2062\2063\2064\FE0E\FE0F\FEFF', ''),
    '([[:alpha:]])!(?=[[:alpha:]])', '\1i', 'g'));
  spelled text := '';
  phrase text;
begin
  if words ~ '( [a-z]){4} ' then
    spelled := (select string_agg(replace(run[1], ' ', ''), ' ') from regexp_matches(words, '((?: [a-z](?= )){4,})', 'g') run);
    if exists (select from app.refused_terms t where not t.is_allowed and strpos(spelled, replace(t.plain, ' ', '')) > 0) then
      return true;
    end if;
    words := words || '|'
      || replace(regexp_replace(words, '( [a-z])(?= [a-z] )', '\1#', 'g'), '# ', ''); -- "I will k i l l you"
  end if;
  if not exists (select from app.refused_terms t where strpos(words, t.plain) > 0 and not t.is_allowed) then
    return false;
  end if;
  for phrase in select t.plain from app.refused_terms t where t.is_allowed loop
    words := replace(words, phrase, ' - ');
  end loop;
  return exists (select from app.refused_terms t where strpos(words, t.plain) > 0 and not t.is_allowed);
end $$;

-- Returns true, or raises an error with the reason.
create function app.require_allowed_words(p_text text) returns boolean
language plpgsql stable set search_path = '' as $$
begin
  return not coalesce(app.contains_refused_term(p_text), false) or app.refuse('this contains words that aren''t allowed here');
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
grant execute on function app.contains_refused_term, app.require_allowed_words to anon, authenticated;
