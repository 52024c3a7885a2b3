import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { useFormProblem } from '../../core/hooks/useFormProblem';
import { normalizeAmount } from '../../core/money/amount';
import { MAX_LENGTHS } from '../../core/text/limits';
import { showToast } from '../../core/toast';
import { isValidGigPay, Marketplace } from '../../data/economy/market';
import { confirmPendingPayments } from '../../data/economy/payOnce';
import { invalidate } from '../../data/kit/invalidate';
import { MessageBox } from '../../shell/session/MessageBox';
import { useAuth } from '../../shell/session/useAuth';
import { ROW_GAP, SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { ChoiceTile } from '../../ui/ChoiceTile';
import { FieldGroup } from '../../ui/form/FieldGroup';
import { Sheet } from '../../ui/overlay/Sheet';
import { arrowKeyNavigation } from '../../ui/rovingFocus';
import { TextField } from '../../ui/TextField';
import { GIG_CATEGORIES, type GigCategory } from './gigCategories';

interface Props {
  onClose: () => void;
  /** Called after the gig is stored; the sheet closes next. */
  onPostSuccess?: (category: GigCategory) => void;
}

const EMPTY_GIG_FORM = { title: '', description: '', pay: '', when: '', category: 'moving' as GigCategory };

export function PostGigModal({ onClose, onPostSuccess }: Props) {
  const userId = useAuth().user?.id;
  const [form, setForm] = useState(EMPTY_GIG_FORM);
  const [postedTitle, setPostedTitle] = useState('');
  const [problem, setProblem] = useFormProblem<{ text: string; isPay?: boolean } | null>(null);
  const lacks = (text: string) => !!problem && !text.trim();
  const [isPosting, startPosting, endPosting] = useBusy();
  const updateForm = (change: Partial<typeof EMPTY_GIG_FORM>) => setForm((now) => ({ ...now, ...change }));

  useEffect(() => {
    if (!userId) return;
    void confirmPendingPayments(userId, 'gig').then((wasPaid) => {
      if (!wasPaid) return;
      invalidate('booking', { providerId: userId }); // refetches the list on the screen below
      showToast('Your gig was posted. You can find it in the marketplace.');
    });
  }, [userId]);

  async function handlePost() {
    const [title, description, pay] = [form.title, form.description, form.pay].map((text) => text.trim());
    if (!title || !description || !pay)
      return setProblem({ text: 'Title, description and pay are required.', isPay: !pay });
    const rand = Number(normalizeAmount(pay));
    if (!isValidGigPay(rand))
      return setProblem({ text: 'Type the pay as an amount, such as 500.', isPay: true });
    if (!userId) return setProblem({ text: 'You must be signed in to post a gig.' });
    if (!startPosting()) return;
    setProblem(null);
    const gig = {
      title,
      description,
      category: form.category,
      pay_rands: rand,
      time_window: form.when.trim() || 'Flexible',
    };
    setPostedTitle(postedTitle || title);
    const { isStored, reason } = await Marketplace.postGig(userId, gig, postedTitle || title);
    endPosting();
    if (!isStored) return setProblem({ text: reason ?? 'Could not post gig' });
    onPostSuccess?.(form.category);
    onClose();
  }

  return (
    <Sheet
      title="POST A GIG"
      onClose={onClose}
      closeOnBackdrop={!form.title && !form.description}
      isUnsaved={!!(form.title || form.description) && !isPosting}
      footer={
        <>
          <MessageBox error={problem?.text} />
          <Button label="POST GIG" busy={isPosting} onPress={() => void handlePost()} />
        </>
      }
    >
      <View style={styles.form}>
        <TextField
          label="Title *"
          placeholder="What do you need help with?"
          characterLimit={MAX_LENGTHS['gig_posts.title']}
          hasError={lacks(form.title)}
          value={form.title}
          onChangeText={(title) => updateForm({ title })}
        />
        <FieldGroup label="Category">
          <View role="radiogroup" aria-label="Category" {...arrowKeyNavigation} style={styles.tiles}>
            {GIG_CATEGORIES.map(({ key, label, icon }) => (
              <ChoiceTile
                key={key}
                role="radio"
                icon={icon}
                label={label}
                selected={key === form.category}
                onPress={() => updateForm({ category: key })}
                style={styles.quarter}
              />
            ))}
          </View>
        </FieldGroup>
        <TextField
          label="Description *"
          placeholder="Give more details about the task..."
          multiline
          characterLimit={MAX_LENGTHS['gig_posts.description']}
          hasError={lacks(form.description)}
          value={form.description}
          onChangeText={(description) => updateForm({ description })}
        />
        <View style={styles.row}>
          <TextField
            label="Pay (Rands) *"
            placeholder="e.g. 500"
            inputMode="decimal"
            maxLength={12}
            hasError={problem?.isPay}
            value={form.pay}
            onChangeText={(pay) => updateForm({ pay })}
            style={styles.half}
          />
          <TextField
            label="Time Window"
            placeholder="e.g. Sat 10am"
            characterLimit={MAX_LENGTHS['gig_posts.time_window']}
            value={form.when}
            onChangeText={(when) => updateForm({ when })}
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
  // Equal widths, unless a label needs more.
  quarter: { flexBasis: 'auto', minWidth: '22%' },
  half: { flex: 1, minWidth: 0 },
});
