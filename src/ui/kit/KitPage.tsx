/*
 * Puts buttons in their various kinds, a toast, a question and a sheet on one scrolling page, so
 * that they can be tried by hand. Toast and question are opened by calls, while the sheet is
 * controlled by state on this page. The answer to the question is not used, so it changes nothing
 * here.
 */
import { useState } from 'react';
import { ScrollView, View } from 'react-native';
import { useRoles } from '../../theme';
import { Button } from '../Button';
import { confirm } from '../overlay/ask';
import { Sheet } from '../overlay/Sheet';
import { Text } from '../Text';
import { useToast } from '../toast/ToastProvider';

export default function KitPage() {
  const roles = useRoles();
  const toast = useToast();
  // Passed to the sheet as `visible`. `onClose` has to set it back to false; the button in the
  // sheet's footer has no handler and leaves it as it is.
  const [open, setOpen] = useState(false);
  return (
    <ScrollView
      style={{ backgroundColor: roles.background }}
      contentContainerStyle={{ padding: 16, gap: 12 }}
    >
      <Text variant="title">Kit</Text>
      <Button label="Toast" onPress={() => toast.show('Story posted! Visible for 24 hours', 'success')} />
      <Button label="Sheet" kind="secondary" onPress={() => setOpen(true)} />
      <Button
        label="Question"
        kind="soft"
        onPress={() =>
          confirm({
            title: 'Disappear now?',
            message: "You'll instantly go invisible.",
            action: 'Disappear',
            danger: true,
          })
        }
      />
      <View style={{ flexDirection: 'row', gap: 8 }}>
        <Button label="Follow" kind="small" icon="user-plus" />
        <Button label="Lock In" kind="smallOutline" />
        <Button label="Following" kind="smallDone" />
        <Button label="Busy" kind="small" busy />
      </View>
      <Sheet
        visible={open}
        onClose={() => setOpen(false)}
        title="A sheet"
        footer={<Button label="Confirm RSVP" />}
      >
        <Text>Its content.</Text>
      </Sheet>
    </ScrollView>
  );
}
