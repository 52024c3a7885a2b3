-- Terms that raise the minimum age of a text. `npm run db:types` copies them into the app, which rates texts while they are typed.
set search_path = public, extensions;

create table app.rated_terms (
  id integer generated always as identity primary key,
  min_age integer not null check (min_age in (13, 16, 18)), -- 13 = harmless phrases that contain a term
  category text not null,
  terms text[] not null
);
comment on table app.rated_terms is 'rules';

-- Events and reels with a term of 18 also go to the moderators (auto_flagged).
insert into app.rated_terms (min_age, category, terms) values
  (18, 'sexual', '{porn,pornhub,nsfw,nude,nudes,naked,sex tape,onlyfans,blowjob,handjob,cum,orgasm,masturbat,dildo,creampie,gangbang,escort,
    hookup for sex}'),
  (18, 'hard_drugs', '{cocaine,coke plug,heroin,meth,crystal meth,tik,nyaope,whoonga,crack,lsd,mdma,ecstasy pills,ketamine,fentanyl,
    plug for drugs,drug plug}'),
  (18, 'weapons_sale', '{gun for sale,guns for sale,buy a gun,selling guns,ammo for sale,silencer}'),
  (18, 'graphic_violence', '{gore,beheading,snuff,dead body,mutilat}'),
  (18, 'hate', '{kill all,gas the,lynch}'),
  (16, 'alcohol', '{vodka,whisky,whiskey,tequila,shots shots,getting drunk,wasted tonight,turn up drunk,booze,binge drink,hennessy,jagermeister,
    jager bomb}'),
  (16, 'soft_drugs', '{weed,zol,blunt,spliff,ganja,edibles,high af,stoned,vape,vaping,hookah,shisha,hubbly}'),
  (16, 'mild_sexual', '{twerk,thirst trap,lap dance,strip club,sugar daddy,sugar baby,lingerie}'),
  (16, 'gambling', '{betway,casino,place your bets,jackpot,gamble,betting odds}'),
  (16, 'strong_profanity', '{fuck,motherfucker,bitch,asshole,bullshit,dickhead,cunt,wanker}'),
  (13, 'harmless', '{tik tok,dress to kill,dressed to kill,crack of dawn,cum laude,police escort}');

-- Triggers

create function app.flag_for_review() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.auto_flagged := true;
  return new;
end $$;

-- Functions

-- Returns whether a text contains a term of 18, as a whole word with common endings. The app's `rateContent` has the same rule; a test
-- compares them.
create function app.has_adult_term(p_text text) returns boolean
language sql stable security definer set search_path = '' as $$
  select regexp_replace(regexp_replace(replace(app.plain_words(left(p_text, 20000)), '| ', ''), '(.)\1{2,}', '\1', 'g'), '\m(' || harmless || ')', '-', 'g')
    ~ ('\m(' || adult || ')(s|es|in|ing|ed|er|ers)?\M')
  from (
    select string_agg(array_to_string(t.terms, '|'), '|') filter (where t.min_age = 18) as adult,
      string_agg(array_to_string(t.terms, '|'), '|') filter (where t.min_age = 13) as harmless
    from app.rated_terms t) list
$$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
grant execute on function app.has_adult_term to anon, authenticated;
