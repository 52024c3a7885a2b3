-- What the hosted platform provides before any migration runs.
do $$ begin
  create role anon nologin noinherit;
  create role authenticated nologin noinherit;
  create role service_role nologin noinherit bypassrls;
exception when duplicate_object or unique_violation then null; end $$;

create schema extensions;
create schema auth;
create schema storage;
create schema realtime;
grant usage on schema public, extensions, auth, storage, realtime to anon, authenticated, service_role;
