import { drawnApp } from './drawnApp';
import { missing, press, see, write } from './hand';

const app = drawnApp();

test('an owner opens a hub, publishes offers, pauses one, writes another and asks to join a programme', async () => {
  const [me] = await app.people('nomsa');
  await app.backend.sql('update profiles set vibe_coins = 60 where id = $1', [me.id]);
  const stored = app.row(
    `select (select concat_ws(' ', business_name, business_type) from business_profiles where user_id = $1) as business,
      (select string_agg(concat_ws(' ', status, name), ', ' order by name) from ad_campaigns where owner_id = $1) as missions,
      (select count(*)::int from ad_tokens where user_id = $1) as boosts,
      (select count(*)::int from business_partnerships p join business_profiles b on b.id = p.business_id
       where b.user_id = $1) as connects`,
    me.id,
  );
  await app.open(me);
  await press('Rera Vode > Business > LAUNCH MY BUSINESS PROFILE');
  await see('⚠️ Please enter a business name.');
  await write('Business Name *', 'Nomsa’s Fire');
  await missing('⚠️ Please enter a business name.');
  await press('Business type > Shisanyama');
  await app.pressEach(stored, [
    [
      'LAUNCH MY BUSINESS PROFILE',
      { business: 'Nomsa’s Fire Shisanyama' },
      'No Missions running',
      '⚠️ Could not create business profile.',
    ],
  ]);
  await press('Stage Playbook > POST YOLV > IN THE YOLV');
  await app.pressEach(stored, [
    [
      'Publish 1 stage offer',
      { missions: 'active BEFORE THE YOLV offer' },
      'Published 1 stage offer.',
      '⚠️ Could not publish.',
    ],
    [
      'Pause BEFORE THE YOLV offer',
      { missions: 'paused BEFORE THE YOLV offer' },
      'Nobody sees it now.',
      'Could not update mission status.',
    ],
  ]);

  await press('NEW > Start from scratch > NEXT > NEXT > NEXT > PRE-YOLV > LAUNCH');
  await see('⚠️ Campaign name is required.');
  await write('Mission Name *', 'Pap night');
  await press('NEXT');
  await write('Ad Headline', 'Pap for R60');
  await press('NEXT > NEXT');
  await app.pressEach(stored, [
    [
      'LAUNCH',
      { missions: 'paused BEFORE THE YOLV offer, draft Pap night' },
      'Nobody sees it yet.',
      '⚠️ Could not save campaign.',
    ],
    [
      'Resume Pap night',
      { missions: 'paused BEFORE THE YOLV offer, active Pap night' },
      'Shown to everybody',
      'Could not update mission status.',
    ],
  ]);

  await app.backend.sql(`update ad_campaigns set end_date = current_date - 2 where name = 'Pap night'`);
  await press('Back > Business > Missions & Promos');
  await see('It ran until');
  // A half-typed edit stays a draft: the date form publishes the days alone.
  await press('Edit Pap night');
  await write('Mission Name *', 'Half a na');
  await press('Back > Back > Resume Pap night > RESUME');
  await see('⚠️ Choose a last day that is still to come.');
  await app.pressEach(stored, [['Clear End Date > RESUME', {}]]);
  await missing('It ran until');
  await see('Pap night');

  await press('Boost reach with a gift > This venue / event');
  await app.pressEach(stored, [
    ['Redeem Spark for 50 coins', { boosts: 1 }, '✅ Boost unlocked!', '⚠️ Could not redeem gift. Try again.'],
  ]);
  await press('Close > Network');
  await app.pressEach(stored, [
    ['Join API Connects', { connects: 1 }, 'Request sent to join API Connects.', 'Could not send request.'],
  ]);
  await press('Playbook > Benefits');
  await see('Cost & Growth');
  await press('Back');
  await missing('Nomsa’s Fire');
});
