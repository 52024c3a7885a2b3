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
      // The email is used to sign in. Password managers would store this name instead and fill it in there.
      autoComplete="off"
      submitBehavior="submit"
    />
  );
}
