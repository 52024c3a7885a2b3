insert into demo.accounts values
  ('member', 'thandi@zuzez.example', 'city-lights-24'),
  ('organiser', 'sipho@zuzez.example', 'roof-top-piano-8'),
  ('admin', 'admin@zuzez.example', 'keys-of-the-city-1');

insert into auth.users (id, email, encrypted_password, email_confirmed_at, raw_app_meta_data, raw_user_meta_data, created_at)
select demo.id(a.role), a.email, extensions.crypt(a.password, extensions.gen_salt('bf')), now() - interval '400 days',
  '{"provider": "email", "providers": ["email"]}', jsonb_build_object('username', n.username, 'display_name', n.display_name, 'city', n.city),
  now() - interval '400 days'
from demo.accounts a
join (values
  ('member', 'thandi.m', 'Thandi Mokoena', 'Johannesburg'),
  ('organiser', 'sipho.live', 'Sipho Khumalo', 'Johannesburg'),
  ('admin', 'zuzez', 'Zuzez Team', 'Johannesburg')) n (role, username, display_name, city) using (role);

update profiles set role = 'admin', is_verified = true where id = demo.id('admin');
update profiles set avatar_url = demo.picture('faces/01') where id = demo.id('member');
update profiles set avatar_url = demo.picture('faces/02') where id = demo.id('organiser');
