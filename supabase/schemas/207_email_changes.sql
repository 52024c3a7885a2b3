-- Changes of the email address that a user signs in with. The database makes them, because the hosted sign-in server has two gaps:
-- - It accepts the link from one of the two mailboxes, as long as new accounts needn't confirm their address (`enable_confirmations`). A
--   stranger with the user's phone could take over the account.
-- - Its links also sign in. A stranger who reads the user's old mailbox would keep access.
set search_path = public, extensions;

-- Links about an email change that were opened, by the token that they contain.
create table app.opened_email_links (
  token_hash text primary key,
  opened_at timestamptz not null default now()
);

-- Refuses changes by the links of the sign-in server. Admins can still enter another address in its console.
create function app.refuse_email_link() returns trigger
language plpgsql set search_path = '' as $$
begin
  raise exception 'permission denied: both addresses have to confirm this' using errcode = '42501';
end $$;
create trigger t10_refuse_email_link before update of email on auth.users for each row
  when (old.email is distinct from new.email and coalesce(new.email, '') in ('', old.email_change))
  execute function app.refuse_email_link();

-- Stores that a link about an email change was opened, and changes the address once both were. Returns whether it was changed, or null if
-- the link has expired or the address was taken meanwhile.
create function confirm_email_change(p_token_hash text) returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  account_id uuid;
  new_email text;
  tokens text[];
begin
  select u.id, u.email_change, array[u.email_change_token_current, u.email_change_token_new] into account_id, new_email, tokens
  from auth.users u
  where p_token_hash <> '' and p_token_hash in (u.email_change_token_current, u.email_change_token_new)
    and u.email_change_sent_at > now() - interval '1 hour'
  for update;
  if not found then
    return null;
  elsif new_email = '' then
    return true; -- the link was opened again
  end if;
  insert into app.opened_email_links (token_hash) values (p_token_hash) on conflict do nothing;
  if exists (
    select from unnest(tokens) token
    where token <> '' and not exists (select from app.opened_email_links l where l.token_hash = token)) then
    return false;
  end if;
  update auth.users u set email_change = '' where u.id = account_id;
  update auth.users u set email = new_email, email_confirmed_at = coalesce(u.email_confirmed_at, now()), updated_at = now()
  where u.id = account_id;
  update auth.identities i set identity_data = i.identity_data || jsonb_build_object('email', new_email, 'email_verified', true),
    updated_at = now()
  where i.user_id = account_id and i.provider = 'email';
  -- The old mailbox may contain a link that resets the password.
  delete from auth.one_time_tokens t where t.user_id = account_id;
  return true;
exception when unique_violation then
  return null;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function confirm_email_change from public, anon, authenticated;
grant execute on function confirm_email_change to anon, authenticated, service_role;
