-- Tables of the local sign-in server. The hosted platform has its own.
create table auth.sessions (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references auth.users on delete cascade,
  created_at timestamptz not null default now(),
  generation integer not null default 0
);
create index on auth.sessions (user_id);

-- Links in emails: each works once, and only its hash is stored.
create table auth.one_time_tokens (
  token_hash text primary key,
  user_id uuid not null references auth.users on delete cascade,
  kind text not null check (kind in ('recovery', 'signup', 'magiclink')),
  created_at timestamptz not null default now()
);
create index on auth.one_time_tokens (user_id);
