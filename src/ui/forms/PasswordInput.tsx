/*
 * A text field for passwords with a button that shows or hides what is typed. The button is left
 * out of the Tab order, so the keyboard goes straight on to the next field.
 */
import { useState } from 'react';
import { translate, useLanguage } from '@/i18n/translate';
import { IconButton } from '@/ui/controls/IconButton';
import { EyeIcon, EyeOffIcon } from '@/ui/icons';
import { TextInput, type TextInputProps } from './TextInput';

type PasswordInputProps = Omit<TextInputProps, 'type' | 'rightSlot'>;

export function PasswordInput(props: PasswordInputProps) {
  useLanguage();
  // Starts hidden each time the field is mounted.
  const [shown, setShown] = useState(false);
  return (
    <TextInput
      autoCapitalize="none"
      spellCheck={false}
      {...props}
      type={shown ? 'text' : 'password'}
      rightSlot={
        <IconButton
          tabIndex={-1}
          label={shown ? translate('Hide password') : translate('Show password')}
          disabled={props.disabled}
          onClick={() => setShown(!shown)}
        >
          {shown ? <EyeOffIcon /> : <EyeIcon />}
        </IconButton>
      }
    />
  );
}
