-- Returns the row with this key and the indexes of the callers who may read it, by running the query as each of them.
create function realtime.readers(p_table regclass, p_key jsonb, p_callers jsonb, out stored jsonb, out readers integer[])
language plpgsql as $$
declare
  condition text;
  caller jsonb;
  seen boolean;
begin
  select string_agg(format('%I = %L', key, value), ' and ') into condition from jsonb_each_text(p_key);
  execute format('select to_jsonb(t) from %s t where %s', p_table, condition) into stored;
  readers := '{}';
  if pg_column_size(stored) > 1000000 then stored := null; end if; -- too large for a live update
  if stored is null then return; end if;
  for i in 0 .. jsonb_array_length(p_callers) - 1 loop
    caller := p_callers -> i;
    perform set_config('request.jwt.claims', caller ->> 'claims', true), set_config('role', caller ->> 'role', true);
    begin
      execute format('select true from %s where %s', p_table, condition) into seen;
    exception when insufficient_privilege then
      seen := false; -- this caller can't read the table, but others may
    end;
    if seen then readers := readers || i; end if;
  end loop;
  perform set_config('role', 'none', true);
end $$;

-- Returns the caller's rights on a private topic, by the RLS policies of realtime.messages.
create function realtime.topic_rights(p_topic text, p_role text, p_claims text, out receives text[], out sends text[])
language plpgsql as $$
declare
  kind text;
begin
  receives := '{}';
  sends := '{}';
  perform set_config('realtime.topic', p_topic, true), set_config('request.jwt.claims', p_claims, true);
  begin
    insert into realtime.messages (topic, extension, private) values (p_topic, 'broadcast', true), (p_topic, 'presence', true);
    perform set_config('role', p_role, true);
    select coalesce(array_agg(distinct extension), '{}') into receives from realtime.messages where topic = p_topic;
    foreach kind in array array['broadcast', 'presence'] loop
      begin
        insert into realtime.messages (topic, extension, private) values (p_topic, kind, true);
        sends := sends || kind;
      exception when insufficient_privilege then null;
      end;
    end loop;
    raise exception using errcode = 'ZZ000';  -- rolls back the inserts
  exception when sqlstate 'ZZ000' then null;
  end;
  perform set_config('role', 'none', true);
end $$;
revoke all on all functions in schema realtime from public;
grant execute on function realtime.topic() to public;
