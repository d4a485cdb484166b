/*
 * Takes a typed topic and hands it to the parent, while the busy flag and the progress line come
 * from the feed of the visit. The typed text is the one thing it keeps itself.
 */
import { type FormEvent, useState } from 'react';
import { useStore } from 'zustand';
import { useVisit } from '@/explore/visit';
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { ResearchIcon } from '@/ui/icons';

/** Asks the server to look for stories about anything. */
export function ResearchForm({ onSubmit }: { onSubmit: (topic: string) => void }) {
  const { feed } = useVisit();
  const { isBusy, progress } = useStore(feed);
  const [typed, setTyped] = useState('');

  function submit(event: FormEvent) {
    // Without this the browser would send the form itself and load the page anew.
    event.preventDefault();
    // Spaces at the ends are cut, so '  jazz ' goes out as 'jazz', and spaces alone go out as ''.
    if (!isBusy) onSubmit(typed.trim());
  }

  return (
    <form className="feed-research" onSubmit={submit}>
      <TextInput
        autoFocus={matchMedia('(pointer: fine)').matches}
        dir={writingDirection(typed)}
        aria-label={translate('What is happening')}
        placeholder={translate('What would you like to explore?')}
        maxLength={60}
        leftIcon={<ResearchIcon />}
        value={typed}
        onChange={({ target }) => setTyped(target.value)}
      />
      <Button type="submit" disabled={isBusy}>
        {translate('Discover')}
      </Button>
      <p role="status">{progress}</p>
    </form>
  );
}
