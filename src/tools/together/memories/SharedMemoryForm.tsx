/*
 * Collects a title, a text and a category for a new memory and hands them to `onCreate` as an
 * unsealed proposal. A seed, if there is one, supplies the starting text, the suggested category
 * and the id of the source message. The three fields are local state from then on, and
 * `memoryContent` tidies title and text only on submit.
 */
import { type FormEvent, useState } from 'react';
import type { MemoryCategoryId } from '@/contract/together';
import { translate, useLanguage } from '@/i18n/translate';
import type { CreationProps } from '@/tools/together/hub/creation';
import { PrivacyNote } from '@/tools/together/PrivacyNote';
import { Button } from '@/ui/controls/Button';
import { FormField } from '@/ui/forms/FormField';
import { TextArea } from '@/ui/forms/TextArea';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { detectMemoryCategory, memoryCategories } from './memoryCategories';
import { memoryContent } from './memoryContent';

/** The message that a memory is made of. */
export interface MemorySeed {
  /**
   * Travels with the proposal as `sourceMessageId`, which lets the detail view offer a way back to
   * the message.
   */
  messageId: number;
  text: string;
}

interface SharedMemoryFormProps extends CreationProps {
  /**
   * Null when the memory is written from scratch: the text then starts empty and `sourceMessageId`
   * is null.
   */
  seed: MemorySeed | null;
}

export function SharedMemoryForm({ seed, isBusy, onCreate }: SharedMemoryFormProps) {
  useLanguage();
  const [title, setTitle] = useState('');
  // The seed counts for the first render only. A different seed passed later does not replace what
  // is in the field.
  const [text, setText] = useState(seed?.text ?? '');
  const [category, setCategory] = useState<MemoryCategoryId>(
    () => detectMemoryCategory(seed?.text ?? '') ?? 'reminders',
  );

  function submit(event: FormEvent) {
    // Without this the browser would submit the form itself and load a page.
    event.preventDefault();
    // A blank title is allowed, since `memoryContent` then takes one from the text. A blank text
    // is held back by the disabled submit button, not here.
    onCreate({
      kind: 'memory',
      category,
      sourceMessageId: seed?.messageId ?? null,
      payloadInput: memoryContent(title, text),
    });
  }

  return (
    <form className="together-form" onSubmit={submit}>
      <PrivacyNote title={translate('Both people approve this memory')}>
        {translate(
          'Nothing is saved silently. You approve this proposal now; the other person must approve it too.',
        )}
      </PrivacyNote>
      <FormField label={translate('Memory title')}>
        <TextInput
          dir={writingDirection(title)}
          maxLength={100}
          placeholder={translate('A small thing worth remembering')}
          value={title}
          onChange={({ target }) => setTitle(target.value)}
        />
      </FormField>
      <FormField label={translate('What should we remember?')} required>
        <TextArea
          autoFocus
          dir={writingDirection(text)}
          rows={5}
          maxLength={4000}
          value={text}
          onChange={({ target }) => setText(target.value)}
        />
      </FormField>
      <fieldset className="together-categories">
        <legend className="sr-only">{translate('Kind of memory')}</legend>
        {memoryCategories.map(({ id, title: name, emoji }) => (
          <button
            key={id}
            type="button"
            className="chip"
            aria-pressed={id === category}
            onClick={() => setCategory(id)}
          >
            <span aria-hidden="true">{emoji}</span> {translate(name)}
          </button>
        ))}
      </fieldset>
      <Button type="submit" size="lg" loading={isBusy} disabled={text.trim() === ''}>
        {translate('Approve and propose this memory')}
      </Button>
    </form>
  );
}
