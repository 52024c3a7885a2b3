-- Public content such as events and clubs names its author. So the author's profile is readable even if they hide from search
-- (profiles.has_works in the read policy of profiles). A new table of public content needs a line in the view and a trigger.
set search_path = public, extensions;

create view app.public_works (author_id) as
  select e.author_id from public.events e where e.deleted_at is null and not e.auto_hidden
  union all select r.user_id from public.reels r
    where not r.is_deleted and not r.auto_hidden and coalesce(r.visibility, 'public') = 'public' and coalesce(r.identity_mode, 'public') = 'public'
  union all select r.user_id from public.routes r where r.active
  union all select c.owner_id from public.clubs c
  union all select c.organizer_id from public.competitions c
  union all select p.user_id from public.players p where not p.is_young
  union all select b.user_id from public.business_profiles b where b.store_enabled;

-- Marks the author of new or restored public content. The argument is the author's column.
create function app.show_author() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  author constant uuid := to_jsonb(new) ->> tg_argv[0];
begin
  update public.profiles p set has_works = true
  where p.id = author and not p.has_works and exists (select from app.public_works w where w.author_id = author);
  return null;
end $$;
create trigger show_author after insert or update of status, deleted_at, auto_hidden on events
for each row execute function app.show_author('author_id');
create trigger show_author after insert or update of is_deleted, auto_hidden, visibility on reels
for each row execute function app.show_author('user_id');
create trigger show_author after insert or update of active on routes for each row execute function app.show_author('user_id');
create trigger show_author after insert or update of owner_id on clubs for each row execute function app.show_author('owner_id');
create trigger show_author after insert or update of organizer_id on competitions for each row execute function app.show_author('organizer_id');
create trigger show_author after insert or update of user_id, is_young on players for each row execute function app.show_author('user_id');
create trigger show_author after insert or update of store_enabled on business_profiles
for each row execute function app.show_author('user_id');

-- Runs daily: hides authors again whose last public content is gone, and shows authors who turned 18.
create function app.review_works() returns void
language sql volatile security definer set search_path = '' as $$
  update public.profiles p set has_works = false
  where p.has_works and not exists (select from app.public_works w where w.author_id = p.id);
  update public.profiles p set has_works = true
  where not p.has_works and p.deleted_at is null and coalesce(app.years(p.birth_date, p.age, p.birth_year) >= 18, true)
    and p.id in (select w.author_id from app.public_works w);
$$;
revoke execute on function app.show_author, app.review_works from public;
