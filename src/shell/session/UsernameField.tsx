import { TextField } from '../../ui/TextField';
import { isUsername } from './accountRules';
import { EXAMPLES } from './choices';

export function UsernameField(props: {
  value: string;
  onChangeText: (text: string) => void;
  onSubmitEditing: () => void;
}) {
  return (
    <TextField
      {...props}
      label="Username *"
      hint="This is your @handle — how friends find and tag you"
      valid={props.value ? isUsername(props.value) : undefined}
      placeholder={`e.g. ${EXAMPLES.username}`}
      autoCapitalize="none"
      autoCorrect={false}
      // What signs in is the email: phones and browsers would keep this name with the password, and fill it in there.
      autoComplete="off"
      submitBehavior="submit"
    />
  );
}
