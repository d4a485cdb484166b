/*
 * Shows a small button in a conversation where AI is switched on but not allowed, and opens the
 * question that can allow it. Whether to offer comes from the access hook and the dismissals in
 * the settings store; only the open flag is local.
 */
import { useState } from 'react';
import { translate, useLanguage } from '@/i18n/translate';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { Button } from '@/ui/controls/Button';
import { AiIcon } from '@/ui/icons';
import { DialogOnDemand } from '@/ui/overlays/DialogOnDemand';
import { lazyPart } from '@/ui/overlays/lazyPart';
import { useAiAccess } from './useAiAccess';

/**
 * The dynamic import loads the question on demand, with its named export passed on as the default
 * one.
 */
const ChatAiAccessQuestion = lazyPart(async () => ({
  default: (await import('./ChatAiAccessQuestion')).ChatAiAccessQuestion,
}));

/** Offers AI in a conversation that it may not read, until somebody says no. */
export function ChatAiAccessPrompt({ dialogId }: { dialogId: number }) {
  useLanguage();
  const { enabled, allowed, online } = useAiAccess(dialogId);
  const isDismissed = useAiSettingsStore((state) => state.dismissedPrompt[dialogId] === true);
  const [isOpen, setOpen] = useState(false);
  // Also gates the dialog: a grant or a dismissal hides button and question together, even if
  // isOpen is still true.
  const isOffered = enabled && !allowed && !isDismissed;

  return (
    <>
      {isOffered && (
        <Button
          variant="subtle"
          size="sm"
          leftIcon={<AiIcon />}
          className="mx-auto flex w-fit"
          onClick={() => setOpen(true)}
        >
          {translate('Allow AI in this chat')}
        </Button>
      )}
      <DialogOnDemand
        part={ChatAiAccessQuestion}
        open={isOpen && isOffered}
        onClose={() => setOpen(false)}
        dialogId={dialogId}
        online={online}
      />
    </>
  );
}
