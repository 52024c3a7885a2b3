-- What people make for everybody to see stands under their name, so its author is in sight, however they hide from searches
-- (see the row rule of profiles). A later table of that kind adds its line here.
set search_path = public, extensions;

create table app.works (
  name text,
  author text, -- the column of who made it; what others put on somebody is none of their works
  stands text not null, -- which rows of the table, called w, everybody sees
  primary key (name, author)
);
insert into app.works values
  ('events', 'author_id', 'w.deleted_at is null and not w.auto_hidden'),
  ('reels', 'user_id', 'not w.is_deleted and not w.auto_hidden and coalesce(w.visibility, ''public'') = ''public''
    and coalesce(w.identity_mode, ''public'') = ''public'''),
  ('routes', 'user_id', 'w.active'),
  ('clubs', 'owner_id', 'true'),
  ('competitions', 'organizer_id', 'true'),
  ('players', 'user_id', 'not w.is_young'),
  ('business_profiles', 'user_id', 'w.store_enabled');

create function app.show_author() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.profiles p set has_works = true
  where p.id = (to_jsonb(new) ->> tg_argv[0])::uuid and not p.has_works;
  return null;
end $$;

do $$
declare
  work app.works;
begin
  for work in select * from app.works loop
    execute format('
      create trigger show_author after insert on public.%2$I for each row when (%3$s) execute function app.show_author(%1$L);
      create trigger show_author_again after update on public.%2$I for each row
      when ((%3$s) and ((%4$s) is not true or new.%1$I is distinct from old.%1$I)) execute function app.show_author(%1$L)',
      work.author, work.name, regexp_replace(work.stands, '\mw\.', 'new.', 'g'), regexp_replace(work.stands, '\mw\.', 'old.', 'g'));
  end loop;
end $$;

-- Each morning: whoever has taken back the last of their works is as hidden as they wish, and whoever is no child any more stands
-- beside what they made before.
create function app.review_works() returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  execute (
    select 'update public.profiles p set has_works = false where p.has_works' || string_agg(
      format(' and not exists (select from public.%I w where w.%I = p.id and %s)', w.name, w.author, w.stands), '')
    from app.works w);
  execute (
    select 'update public.profiles p set has_works = true
      where not p.has_works and p.deleted_at is null and coalesce(app.years(p.birth_date, p.age, p.birth_year) >= 18, true) and p.id in ('
      || string_agg(format('select w.%I from public.%I w where %s', w.author, w.name, w.stands), ' union all ') || ')'
    from app.works w);
end $$;
revoke execute on function app.show_author, app.review_works from public;
