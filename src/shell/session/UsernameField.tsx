import { TextField } from '../../ui/TextField';
import { isValidUsername } from './accountRules';
import { FIELD_EXAMPLES } from './signUpOptions';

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
      valid={props.value ? isValidUsername(props.value) : undefined}
      placeholder={`e.g. ${FIELD_EXAMPLES.username}`}
      autoCapitalize="none"
      autoCorrect={false}
      // What signs in is the email: phones and browsers would keep this name with the password, and fill it in there.
      autoComplete="off"
      submitBehavior="submit"
    />
  );
}
