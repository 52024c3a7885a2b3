-- Businesses and their stores.
set search_path = public, extensions;

-- A user's business, and whether its store is open.
create table business_profiles (
  id text primary key default gen_random_uuid()::text,
  user_id uuid references profiles on delete cascade,  -- null on the reserved row only
  business_name text not null check (btrim(business_name) <> ''),
  business_type text not null default '',
  tagline text not null default '',
  description text not null default '',
  website text not null default '',
  phone text not null default '',
  logo_url text,
  store_enabled boolean not null default false,
  store_slug text check (case when store_slug !~ '^[a-z0-9-]+$' then app.refuse('the address of a store has lowercase letters, digits and hyphens') end),
  store_theme text not null default 'midnight',  -- colours of the store's page
  created_at timestamptz not null default now(),
  unique (user_id),
  unique (store_slug),
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);

-- A reserved row for the platform's own partner programmes, which businesses can ask to join.
insert into business_profiles (id, business_name) values ('ecosystem-partner', 'Partner programmes');

-- A block of a store's page.
create table business_page_blocks (
  id uuid primary key default gen_random_uuid(),  -- created by the client, so that a repeated insert creates one row
  business_id text not null references business_profiles on delete cascade,
  block_type text not null,
  position integer not null default 0,
  config jsonb not null default '{}',
  visible boolean not null default true,
  created_at timestamptz not null default now()
);
create index on business_page_blocks (business_id, position, created_at);

create table audience_segments (
  id uuid primary key default gen_random_uuid(),
  business_id text not null references business_profiles on delete cascade,
  name text not null,
  size integer not null default 0,
  estimated_reach integer not null default 0,
  created_at timestamptz not null default now()
);
create index on audience_segments (business_id, created_at desc);

-- A request by one business to cooperate with another.
create table business_partnerships (
  id uuid primary key default gen_random_uuid(),
  business_id text not null references business_profiles on delete cascade,
  partner_id text not null references business_profiles on delete cascade,
  status text not null default 'pending' check (status in ('pending','active','ended')),
  partnership_type text not null default 'collaboration',
  partner_name text,
  partner_type text,
  revenue_share numeric not null default 0,
  revenue_earned numeric not null default 0,
  created_at timestamptz not null default now()
);
create index on business_partnerships (business_id);
create index on business_partnerships (partner_id);

-- Read and write access

alter table business_profiles enable row level security;
alter table business_page_blocks enable row level security;
alter table audience_segments enable row level security;
alter table business_partnerships enable row level security;

-- No access, except what each table grants below.
revoke all on business_profiles, business_page_blocks, audience_segments, business_partnerships from public, anon, authenticated;
grant all on business_profiles, business_page_blocks, audience_segments, business_partnerships to service_role;
grant select on business_profiles, business_page_blocks to anon, authenticated;
grant select on audience_segments, business_partnerships to authenticated;
grant insert, update on business_profiles to authenticated;
grant insert, update, delete on business_page_blocks to authenticated;
grant insert on business_partnerships to authenticated;

-- Returns whether a store is open. Stores contain a phone number, so those of deleted accounts are closed until the owner returns.
create function app.is_store_open(p_owner uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.profiles p where p.id = p_owner and p.deleted_at is null);
end $$;

create policy "owners and partners read, open stores are public" on business_profiles for select
  using (user_id = (select auth.uid()) or not withheld
    and (store_enabled and app.is_store_open(user_id) or user_id is null or app.is_partner(id)));
create policy "users create their own business" on business_profiles for insert to authenticated
  with check (user_id = (select auth.uid()));
create policy "owners edit their business" on business_profiles for update to authenticated
  using (user_id = (select auth.uid()));
create policy "owners see all blocks, visitors those of an open store" on business_page_blocks for select using (
  (visible
    and exists (select from business_profiles b where b.id = business_id and b.store_enabled))
  or app.owns_business(business_id));
create policy "owners build their page" on business_page_blocks for insert to authenticated
  with check (app.owns_business(business_id));
create policy "owners edit their page" on business_page_blocks for update to authenticated
  using (app.owns_business(business_id));
create policy "owners clear their page" on business_page_blocks for delete to authenticated
  using (app.owns_business(business_id));
create policy "owners see their audiences" on audience_segments for select to authenticated
  using (app.owns_business(business_id));
create policy "both sides see a partnership" on business_partnerships for select to authenticated
  using (app.owns_business(business_id) or app.owns_business(partner_id));
create policy "owners ask for a partnership" on business_partnerships for insert to authenticated
  with check (app.owns_business(business_id));

-- Triggers

create trigger t70_check_name before insert or update of business_name, store_slug on business_profiles for each row
  execute function app.check_names('business_name', 'store_slug');
create trigger t50_guard before insert or update on business_profiles for each row when (app.is_client())
  execute function app.guard_columns('{"withheld": false}', 'user_id');
create trigger t30_refuse_foreign_pictures after insert or update of logo_url on business_profiles for each row
  execute function app.refuse_foreign_pictures();
create trigger t51_mark_public_author after insert or update of store_enabled on business_profiles
for each row execute function app.mark_public_author('user_id');
create trigger t50_guard before insert or update on business_page_blocks for each row when (app.is_client())
  execute function app.guard_columns('{}', 'business_id');
create trigger t50_guard before insert on business_partnerships for each row when (app.is_client())
  execute function app.guard_columns('{"status": "pending", "revenue_share": 0, "revenue_earned": 0}');

-- Fills in the partner's name, but not for a pending request to a business that isn't public.
create function app.set_partner_name() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  select b.business_name, b.business_type into new.partner_name, new.partner_type
  from public.business_profiles b
  where b.id = new.partner_id and (new.status = 'active' or b.store_enabled or b.user_id is null);
  return new;
end $$;
create trigger t90_set_partner_name before insert or update of status on business_partnerships
  for each row when (new.status <> 'ended') execute function app.set_partner_name();

-- Functions

create function app.update_links_to_profile(old public.profiles, new public.profiles) returns void
language plpgsql security definer set search_path = '' as $$
begin
  update public.ad_campaigns c set cta_url = left(c.cta_url, -length(old.username)) || new.username
  where c.owner_id = new.id and app.is_link_to_profile(c.cta_url, old.username);
end $$;

create function publish_store(p_biz_id text, p_slug text) returns business_profiles
language plpgsql security invoker set search_path = '' as $$
declare
  business public.business_profiles;
begin
  if coalesce(btrim(p_slug), '') = '' then
    raise exception 'invalid input: a store needs an address' using errcode = '22023';
  end if;
  update public.business_profiles b set store_enabled = true, store_slug = p_slug
  where b.id = p_biz_id returning b.* into business;
  if not found then
    raise exception 'permission denied: not your business' using errcode = '42501';
  end if;
  return business;
end $$;

-- Changes the order of a page's blocks, all of them or none.
create function reorder_page_blocks(p_ids uuid[]) returns boolean
language plpgsql security invoker set search_path = '' as $$
declare
  moved integer;
begin
  update public.business_page_blocks b set position = new_order.index - 1
  from unnest(p_ids) with ordinality new_order (id, index)
  where b.id = new_order.id;
  get diagnostics moved = row_count;
  if moved <> cardinality(p_ids) then
    raise exception 'permission denied: not your blocks' using errcode = '42501';
  end if;
  return true;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function publish_store, reorder_page_blocks from public, anon, authenticated;
grant execute on function publish_store, reorder_page_blocks to authenticated, service_role;
grant execute on function app.is_store_open to anon, authenticated;
