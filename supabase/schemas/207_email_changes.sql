-- Changes of the email address that a user signs in with.
set search_path = public, extensions;

-- Links about an email change that were opened, by the token that they contain.
create table app.opened_email_links (
  token_hash text primary key,
  opened_at timestamptz not null default now()
);

-- Refuses a new address until both addresses have confirmed it: a stranger with the user's phone could otherwise take over the account. The
-- hosted sign-in server accepts either link alone as long as new accounts needn't confirm their address (`enable_confirmations`).
create function app.require_both_addresses() returns trigger
language plpgsql set search_path = '' as $$
begin
  raise exception 'permission denied: both addresses have to confirm this' using errcode = '42501';
end $$;
create trigger t10_require_both_addresses before update of email on auth.users for each row
  when (old.email is distinct from new.email and old.email_change = new.email and old.email_change_confirm_status is distinct from 1)
  execute function app.require_both_addresses();

-- Stores that a link about an email change was opened. Returns whether both were, so that the sign-in server can change the address; null if
-- the link has expired or was replaced.
create function confirm_email_change(p_token_hash text) returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  account_id uuid;
  tokens text[];
begin
  select u.id, array[u.email_change_token_current, u.email_change_token_new] into account_id, tokens
  from auth.users u
  where p_token_hash <> '' and p_token_hash in (u.email_change_token_current, u.email_change_token_new)
    and u.email_change_sent_at > now() - interval '1 hour'
  for update;
  if not found then
    return null;
  end if;
  insert into app.opened_email_links (token_hash) values (p_token_hash) on conflict do nothing;
  if exists (
    select from unnest(tokens) token
    where token <> '' and not exists (select from app.opened_email_links l where l.token_hash = token)) then
    return false;
  end if;
  update auth.users u set email_change_confirm_status = 1 where u.id = account_id;
  return true;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function confirm_email_change from public, anon, authenticated;
grant execute on function confirm_email_change to anon, authenticated, service_role;
