/*
 * Shares a look as text: one button copies the current theme as a code, the other opens a dialog
 * where such a code is pasted and applied. Both work on the theme store at the moment of the click
 * and report through notices. The dialog's text is held here, outside the modal, and passes
 * through submit to importTheme.
 */
import { type FormEvent, useState } from 'react';
import { useThemeStore } from '@/appearance/themeStore';
import { translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { FormField } from '@/ui/forms/FormField';
import { TextArea } from '@/ui/forms/TextArea';
import { Modal } from '@/ui/overlays/Modal';
import { toast } from '@/ui/overlays/toast';
import { applyThemeCode, writeThemeCode } from './themeCode';

/**
 * Reads the store directly because nothing on screen depends on the theme here, so no subscription
 * is needed.
 */
async function copyThemeCode(): Promise<void> {
  try {
    // The browser may refuse the clipboard, for instance without permission, and a page outside a
    // secure context has no clipboard object at all. Both cases end in the catch below.
    await navigator.clipboard.writeText(writeThemeCode(useThemeStore.getState()));
    toast.success(
      'Theme code copied',
      'Send it to a friend — they can paste it with “Import theme”.',
    );
  } catch {
    toast.error('Could not copy the theme code');
  }
}

/**
 * An empty text does nothing and shows no notice. Otherwise applyThemeCode gets the state with its
 * setters and changes the theme itself; its result only decides which notice appears.
 */
function importTheme(code: string): void {
  if (!code) return;
  if (applyThemeCode(code, useThemeStore.getState())) toast.success('Theme imported ✨');
  else toast.error('That doesn’t look like a valid theme code');
}

export function ThemeCodeButtons() {
  useLanguage();
  const [isAsking, setIsAsking] = useState(false);
  // Closing the dialog without submitting leaves this text alone, so it is there again when the
  // dialog is reopened.
  const [code, setCode] = useState('');

  function submit(event: FormEvent) {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    setIsAsking(false);
    importTheme(code);
    // Cleared after a rejected code as well, so the next import starts with an empty field.
    setCode('');
  }

  return (
    <>
      <Button variant="secondary" onClick={copyThemeCode}>
        {translate('Copy theme code')}
      </Button>
      <Button variant="secondary" onClick={() => setIsAsking(true)}>
        {translate('Import theme')}
      </Button>
      {/* The prompt of the browser does not open in every shell that the app runs in. */}
      <Modal
        open={isAsking}
        onClose={() => setIsAsking(false)}
        title={translate('Import theme')}
        size="sm"
        initialFocus="input"
        keepsWords
      >
        <form className="grid gap-4" onSubmit={submit}>
          <FormField label={translate('Paste a Osmire theme code:')}>
            <TextArea
              dir="ltr"
              autoComplete="off"
              spellCheck={false}
              value={code}
              onChange={({ target }) => setCode(target.value)}
            />
          </FormField>
          <Button type="submit" disabled={!code.trim()}>
            {translate('Import theme')}
          </Button>
        </form>
      </Modal>
    </>
  );
}
