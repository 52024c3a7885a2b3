-- Content that moderators removed is evidence for 90 days: child abuse has to be reported to the police. Its files are in the closed bucket
-- 'held', its texts here. Neither is deleted with the author's account.
set search_path = public, extensions;

create table app.removed_content (
  kind text,
  id uuid,
  author_id uuid, -- no foreign key: the row outlasts the account
  author_name text,
  author_email text,
  words text,
  pictures text[] not null,
  removed_at timestamptz not null default now(),
  primary key (kind, id)
);

-- Functions

-- Stores content as it was at its reports, and as it is now. Called before it is deleted. Removed users keep their rows instead (see
-- erase_account).
create function app.store_removed_content(p_kind text, p_id uuid) returns void
language sql volatile security definer set search_path = '' as $$
  insert into app.removed_content (kind, id, author_id, author_name, author_email, words, pictures)
  select p_kind, p_id, p.id, p.username, u.email, content.words, content.pictures
  from (
    select (array_agg(version.author) filter (where version.author is not null))[1] as author,
      string_agg(distinct version.words, chr(10)) as words,
      array(
        select distinct url from app.reported_content_snapshots w, unnest(w.pictures) url where w.kind = p_kind and w.id = p_id
        union
        select url from app.reportable_content r, unnest(r.pictures) url where r.kind = p_kind and r.id = p_id) as pictures
    from (
      select w.author, w.words from app.reported_content_snapshots w where w.kind = p_kind and w.id = p_id
      union all
      select r.author_id, r.text from app.reportable_content r where r.kind = p_kind and r.id = p_id) version
    having count(*) > 0) content
  left join public.profiles p on p.id = content.author left join auth.users u on u.id = content.author
  where p_kind <> 'user'
  on conflict (kind, id) do update
  set words = concat_ws(chr(10), removed_content.words, excluded.words), pictures = removed_content.pictures || excluded.pictures,
    removed_at = now()
$$;

-- Returns removed content, latest first, with the files by bucket and name. For the service key only: it contains email addresses.
create function removed_content(p_limit integer default 100)
returns table (
  kind text, id uuid, author_id uuid, author_name text, author_email text, words text, files text[], removed_at timestamptz
)
language plpgsql stable security definer set search_path = '' as $$
begin
  return query
  select r.kind, r.id, r.author_id, r.author_name, r.author_email, r.words,
    array(select distinct app.reported_file(url) from unnest(r.pictures) url where app.reported_file(url) is not null), r.removed_at
  from app.removed_content r
  order by r.removed_at desc
  limit least(greatest(p_limit, 0), 1000);
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function removed_content from public, anon, authenticated;
grant execute on function removed_content to service_role;
