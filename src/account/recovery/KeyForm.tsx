/*
 * Draws the form that either restores the account's keys from a recovery key or asks for new ones
 * after a typed confirmation. `startOver` picks between the two halves; the caller owns it,
 * together with the recovery key, the busy state and the error, and hears of changes through
 * callbacks. Each half checks its input first, then calls `onSubmit` with 'restore' or 'reset' if
 * it passes and `onError` if it does not. The work on the keys happens in the caller.
 */
import { type FormEvent, type ReactNode, useRef, useState } from 'react';
import { useBeginAtTop } from '@/account/entrance/useBeginAtTop';
import { translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { Notice } from '@/ui/controls/Notice';
import { FormField } from '@/ui/forms/FormField';
import { TextArea } from '@/ui/forms/TextArea';
import { TextInput } from '@/ui/forms/TextInput';
import { AlertIcon, KeyIcon, LaptopIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';

interface KeyFormProps {
  open: boolean;
  /** The way out for whoever has no recovery key here, and wants no new keys. */
  wayOut: ReactNode;
  /**
   * While this is true, the submit button shows loading and the links to sign out, start over or
   * go back are taken away, so running work cannot be left halfway.
   */
  busy: boolean;
  /**
   * Shown at the field of whichever half is open, so the caller has to clear it when it switches
   * halves.
   */
  error: string | null;
  /** The account has a recovery backup that this device can read. */
  canRestore: boolean;
  /** The person wants new keys instead. */
  startOver: boolean;
  onStartOver: (startOver: boolean) => void;
  /**
   * Held by the caller, so a typed key survives a detour to the other half and back.
   */
  recoveryKey: string;
  onRecoveryKey: (recoveryKey: string) => void;
  /**
   * Takes the message for input that fails a check in here. It shows only once the caller hands it
   * back as `error`.
   */
  onError: (error: string) => void;
  onSubmit: (action: 'restore' | 'reset') => void;
}

/**
 * Shared by the recovery key field and the RESET field. `autoCapitalize` is just a hint to
 * on-screen keyboards, so small letters can still arrive. `dir` keeps the text running left to
 * right in a right-to-left language, and `as const` keeps the literal types that these attributes
 * need.
 */
const capitalLetters = {
  dir: 'ltr',
  autoCapitalize: 'characters',
  autoComplete: 'off',
  spellCheck: false,
} as const;

/**
 * Brings the account's keys to this device, or makes new ones. Whatever the server says, another device may still hold
 * keys that new ones would break: the recovery key is always asked for first, and new keys take a typed word.
 */
export function KeyForm(props: KeyFormProps) {
  useLanguage();
  const isCreating = props.startOver;
  return (
    <Modal
      open={props.open}
      onClose={() => undefined}
      dismissable={false}
      // One word that stands beside its field.
      keepsWords={isCreating}
      title={
        isCreating
          ? translate('Set up encryption on this device')
          : translate('Restore your encryption')
      }
      description={
        isCreating
          ? translate(
              'Generate a new encryption identity. Content tied only to the previous identity may no longer be readable.',
            )
          : translate(
              'Enter the recovery key you saved when you set up encryption. It brings your keys to this device, and with them your messages.',
            )
      }
    >
      {isCreating ? <CreateKeys {...props} /> : <RestoreKeys {...props} />}
      {!props.busy && props.wayOut}
    </Modal>
  );
}

/**
 * Turns a check into a submit handler. Without `preventDefault` the browser would send the form
 * itself and load the page anew, losing what was typed.
 */
function onSubmitOf(submit: () => void) {
  return (event: FormEvent) => {
    event.preventDefault();
    submit();
  };
}

/**
 * The explicit button type matters: inside a form, a button without one would submit it.
 */
export function LinkButton({ onClick, children }: { onClick: () => void; children: ReactNode }) {
  return (
    <button
      type="button"
      onClick={onClick}
      className="min-h-11 w-full text-center text-muted text-sm underline underline-offset-4"
    >
      {children}
    </button>
  );
}

/**
 * The key does not travel with the submit: `onSubmit('restore')` names only the action, and the
 * caller uses the text it already has from `onRecoveryKey`.
 */
function RestoreKeys({
  busy,
  error,
  onStartOver,
  recoveryKey,
  onRecoveryKey,
  onError,
  onSubmit,
}: KeyFormProps) {
  const submit = () => {
    // Trimmed for this check only. Spaces or line breaks alone count as empty, but a real key is
    // left as it was typed.
    if (recoveryKey.trim() === '') onError(translate('Enter your recovery key.'));
    else onSubmit('restore');
  };
  return (
    <form className="space-y-4" onSubmit={onSubmitOf(submit)} noValidate>
      <FormField label={translate('Recovery key')} error={error}>
        <TextArea
          autoFocus
          rows={3}
          {...capitalLetters}
          className="min-h-18 font-mono"
          placeholder="XXXX-XXXX-XXXX-…"
          value={recoveryKey}
          onChange={(event) => onRecoveryKey(event.target.value)}
          onKeyDown={(event) => {
            // A key has no lines: who presses Enter is done.
            if (event.key !== 'Enter') return;
            // Keeps the line break out of the key.
            event.preventDefault();
            // `requestSubmit` fires the submit event, so Enter passes through the same check as
            // the button. The form's plain `submit()` would skip that handler.
            event.currentTarget.form?.requestSubmit();
          }}
        />
      </FormField>
      <Button type="submit" fullWidth loading={busy}>
        {translate('Restore encryption')}
      </Button>
      <Notice icon={<KeyIcon />}>
        {translate(
          'Your recovery key is not your password. The server never has it, so only you can restore access.',
        )}
      </Notice>
      <Notice tone="accent" icon={<LaptopIcon />}>
        {translate(
          'Already using Osmire at the other address? Osmire stores your key in the browser, separately for each address, so this one needs your recovery key once. Enter it here and both stay in sync.',
        )}
        <br />
        <em className="font-semibold not-italic">
          {translate(
            'Don’t have it to hand? On the device where Osmire still works, open Settings → Security → “Use Osmire at your other address” and paste the key it shows here. That keeps every chat working — creating new keys instead is what breaks them.',
          )}
        </em>
      </Notice>
      {!busy && (
        <LinkButton onClick={() => onStartOver(true)}>
          {translate('Lost your recovery key for good? Start over (breaks every chat)')}
        </LinkButton>
      )}
    </form>
  );
}

/**
 * `canRestore` only adds a line to the warning and blocks nothing. The typed word is state of this
 * half alone, so whoever goes back and returns has to type it again.
 */
function CreateKeys({ busy, error, canRestore, onStartOver, onError, onSubmit }: KeyFormProps) {
  const form = useRef<HTMLFormElement>(null);
  const [confirmation, setConfirmation] = useState('');
  useBeginAtTop(form);
  // Case and outer spaces do not count: " reset " becomes RESET and passes, "reset it" does not.
  // The same value enables the button.
  const isConfirmed = confirmation.trim().toUpperCase() === 'RESET';
  const submit = () => {
    // Checked here as well, so the reset does not depend on the button being disabled.
    if (isConfirmed) onSubmit('reset');
    else onError(translate('Type RESET to confirm.'));
  };
  return (
    <form ref={form} className="space-y-4" onSubmit={onSubmitOf(submit)} noValidate>
      <Notice icon={<AlertIcon />}>
        {translate(
          'Your private key never left your devices, so it can only be recreated — not recovered — without the recovery key.',
        )}
      </Notice>
      <Notice
        tone="danger"
        icon={<AlertIcon />}
        title={translate('This cannot be undone, and it is almost never the right choice.')}
      >
        <ul className="list-disc space-y-1 ps-4">
          <li>
            {translate('Every existing chat stops working for you')}{' '}
            <em className="font-semibold not-italic">{translate('and')}</em>{' '}
            {translate('for the people you talk to.')}
          </li>
          <li>{translate('Messages already sent to your current key can never be read again.')}</li>
          <li>
            {translate('Everyone you talk to sees your security code change and has to accept it.')}
          </li>
          {canRestore && (
            <li>
              {translate('You still have a recovery backup — restoring keeps all of this working.')}
            </li>
          )}
        </ul>
      </Notice>
      <FormField label={translate('Type RESET to confirm')} error={error}>
        <TextInput
          {...capitalLetters}
          className="font-mono"
          placeholder="RESET"
          value={confirmation}
          onChange={(event) => setConfirmation(event.target.value)}
        />
      </FormField>
      <div className="space-y-2">
        <Button type="submit" fullWidth variant="danger" loading={busy} disabled={!isConfirmed}>
          {translate('Create new keys')}
        </Button>
        {!isConfirmed && (
          <p className="text-center text-muted text-sm">
            {translate('Type RESET above to enable this button.')}
          </p>
        )}
      </div>
      {!busy && (
        <LinkButton onClick={() => onStartOver(false)}>
          {translate('Go back — I have my recovery key')}
        </LinkButton>
      )}
    </form>
  );
}
