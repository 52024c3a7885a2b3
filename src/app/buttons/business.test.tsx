import { renderApp } from './renderApp';
import { expectHidden, expectVisible, tapThrough, write } from './userActions';

const app = renderApp();

test('creates a business hub, manages offers and joins a programme', async () => {
  const [me] = await app.people('nomsa');
  await app.backend.sql('update profiles set vibe_coins = 60 where id = $1', [me.id]);
  const storedState = app.row(
    `select (select concat_ws(' ', business_name, business_type) from business_profiles where user_id = $1) as business,
      (select string_agg(concat_ws(' ', status, name), ', ' order by name) from ad_campaigns where owner_id = $1) as missions,
      (select count(*)::int from ad_tokens where user_id = $1) as boosts,
      (select count(*)::int from business_partnerships p join business_profiles b on b.id = p.business_id
       where b.user_id = $1) as connects`,
    me.id,
  );
  await app.open(me);
  await tapThrough('Rera Vode > Business > LAUNCH MY BUSINESS PROFILE');
  await expectVisible('⚠️ Please enter a business name.');
  await write('Business Name *', 'Nomsa’s Fire');
  await expectHidden('⚠️ Please enter a business name.');
  await tapThrough('Business type > Shisanyama');
  await app.pressEach(storedState, [
    [
      'LAUNCH MY BUSINESS PROFILE',
      { business: 'Nomsa’s Fire Shisanyama' },
      'No Missions running',
      '⚠️ Could not create business profile.',
    ],
  ]);
  await tapThrough('Stage Playbook > POST YOLV > IN THE YOLV');
  await app.pressEach(storedState, [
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

  await tapThrough('NEW > Start from scratch > NEXT > NEXT > NEXT > PRE-YOLV > LAUNCH');
  await expectVisible('⚠️ Campaign name is required.');
  await write('Mission Name *', 'Pap night');
  await tapThrough('NEXT');
  await write('Ad Headline', 'Pap for R60');
  await tapThrough('NEXT > NEXT');
  await app.pressEach(storedState, [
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
  await tapThrough('Back > Business > Missions & Promos');
  await expectVisible('It ran until');
  // The unfinished edit stays a draft, because the date form stores only the dates.
  await tapThrough('Edit Pap night');
  await write('Mission Name *', 'Half a na');
  await tapThrough('Back > Back > Resume Pap night > RESUME');
  await expectVisible('⚠️ Choose a last day that is still to come.');
  await app.pressEach(storedState, [['Clear End Date > RESUME', {}]]);
  await expectHidden('It ran until');
  await expectVisible('Pap night');

  await tapThrough('Boost reach with a gift > This venue / event');
  await app.pressEach(storedState, [
    ['Redeem Spark for 50 coins', { boosts: 1 }, '✅ Boost unlocked!', '⚠️ Could not redeem gift. Try again.'],
  ]);
  await tapThrough('Close > Network');
  await app.pressEach(storedState, [
    ['Join API Connects', { connects: 1 }, 'Request sent to join API Connects.', 'Could not send request.'],
  ]);
  await tapThrough('Playbook > Benefits');
  await expectVisible('Cost & Growth');
  await tapThrough('Back');
  await expectHidden('Nomsa’s Fire');
});
