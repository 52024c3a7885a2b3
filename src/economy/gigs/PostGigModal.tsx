import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { useFault } from '../../core/hooks/useFault';
import { plainAmount } from '../../core/money/amount';
import { tell } from '../../core/tell';
import { MOST } from '../../core/text/limits';
import { isPay, Market } from '../../data/economy/market';
import { settlePayments } from '../../data/economy/payOnce';
import { outdated } from '../../data/kit/outdated';
import { MessageBox } from '../../shell/session/MessageBox';
import { useAuth } from '../../shell/session/useAuth';
import { ROW_GAP, SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { ChoiceTile } from '../../ui/ChoiceTile';
import { choiceKeys } from '../../ui/choiceKeys';
import { Group } from '../../ui/form/Group';
import { Sheet } from '../../ui/overlay/Sheet';
import { TextField } from '../../ui/TextField';
import { GIG_CATEGORIES, type GigCategory } from './gigCategories';

interface Props {
  onClose: () => void;
  /** It is stored; the sheet closes next. */
  onPostSuccess?: (category: GigCategory) => void;
}

const EMPTY = { title: '', description: '', pay: '', when: '', category: 'moving' as GigCategory };

/** Offers a small paid job to others. */
export function PostGigModal({ onClose, onPostSuccess }: Props) {
  const userId = useAuth().user?.id;
  const [typed, setTyped] = useState(EMPTY);
  const [called, setCalled] = useState('');
  const [fault, setFault] = useFault<{ text: string; isPay?: boolean } | null>(null);
  const lacks = (text: string) => !!fault && !text.trim();
  const [isPosting, startPosting, endPosting] = useBusy();
  const put = (change: Partial<typeof EMPTY>) => setTyped((now) => ({ ...now, ...change }));

  useEffect(() => {
    if (!userId) return;
    void settlePayments(userId, 'gig').then((wasMade) => {
      if (!wasMade) return;
      outdated('booking', { providerId: userId }); // the list below shows it
      tell('Your last gig did arrive: it stands in the marketplace.');
    });
  }, [userId]);

  async function handlePost() {
    const [title, description, pay] = [typed.title, typed.description, typed.pay].map((text) => text.trim());
    if (!title || !description || !pay)
      return setFault({ text: 'Title, description and pay are required.', isPay: !pay });
    const rand = Number(plainAmount(pay));
    if (!isPay(rand)) return setFault({ text: 'Type the pay as an amount, such as 500.', isPay: true });
    if (!userId) return setFault({ text: 'You must be signed in to post a gig.' });
    if (!startPosting()) return;
    setFault(null);
    const gig = {
      title,
      description,
      category: typed.category,
      pay_rands: rand,
      time_window: typed.when.trim() || 'Flexible',
    };
    setCalled(called || title);
    const { isStored, reason } = await Market.postGig(userId, gig, called || title);
    endPosting();
    if (!isStored) return setFault({ text: reason ?? 'Could not post gig' });
    onPostSuccess?.(typed.category);
    onClose();
  }

  return (
    <Sheet
      title="POST A GIG"
      onClose={onClose}
      closeOnVeil={!typed.title && !typed.description}
      isUnsaved={!!(typed.title || typed.description) && !isPosting}
      footer={
        <>
          <MessageBox error={fault?.text} />
          <Button label="POST GIG" busy={isPosting} onPress={() => void handlePost()} />
        </>
      }
    >
      <View style={styles.form}>
        <TextField
          label="Title *"
          placeholder="What do you need help with?"
          most={MOST['gig_posts.title']}
          fault={lacks(typed.title)}
          value={typed.title}
          onChangeText={(title) => put({ title })}
        />
        <Group label="Category">
          <View role="radiogroup" aria-label="Category" {...choiceKeys} style={styles.tiles}>
            {GIG_CATEGORIES.map(({ key, label, icon }) => (
              <ChoiceTile
                key={key}
                role="radio"
                icon={icon}
                label={label}
                selected={key === typed.category}
                onPress={() => put({ category: key })}
                style={styles.quarter}
              />
            ))}
          </View>
        </Group>
        <TextField
          label="Description *"
          placeholder="Give more details about the task..."
          multiline
          most={MOST['gig_posts.description']}
          fault={lacks(typed.description)}
          value={typed.description}
          onChangeText={(description) => put({ description })}
        />
        <View style={styles.row}>
          <TextField
            label="Pay (Rands) *"
            placeholder="e.g. 500"
            inputMode="decimal"
            maxLength={12}
            fault={fault?.isPay}
            value={typed.pay}
            onChangeText={(pay) => put({ pay })}
            style={styles.half}
          />
          <TextField
            label="Time Window"
            placeholder="e.g. Sat 10am"
            most={MOST['gig_posts.time_window']}
            value={typed.when}
            onChangeText={(when) => put({ when })}
            style={styles.half}
          />
        </View>
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  form: { gap: 16 },
  row: { flexDirection: 'row', gap: ROW_GAP },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
  // Equal parts of the row, unless a word needs more.
  quarter: { flexBasis: 'auto', minWidth: '22%' },
  half: { flex: 1, minWidth: 0 },
});
