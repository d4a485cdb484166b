/*
 * Collects name, color and template for a new board and passes them to `onCreate`. It neither
 * waits for the result nor shows a failure; it hands over a callback that empties the name, and
 * the parent decides when to run it. Until then the typed name stays.
 */
import { useState } from 'react';
import { boardTemplates } from '@/contract/boards';
import { translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { FormField } from '@/ui/forms/FormField';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { BoardColorPicker } from './BoardColorPicker';
import { boardTemplateNames } from './boardWording';
import type { NewBoard } from './useChatBoards';

/**
 * Limits the raw text in the field, so spaces at either end use up room although they are cut off
 * before sending.
 */
const LONGEST_NAME = 100;

interface NewBoardFormProps {
  isBusy: boolean;
  onCreate: (board: NewBoard, onCreated: () => void) => void;
}

export function NewBoardForm({ isBusy, onCreate }: NewBoardFormProps) {
  useLanguage();
  const [title, setTitle] = useState('');
  const [color, setColor] = useState<NewBoard['color']>('violet');
  const [template, setTemplate] = useState<NewBoard['template']>('simple');
  // A name of three spaces satisfies `required` but trims to an empty string, so it is stopped
  // here.
  const isReady = title.trim() !== '' && !isBusy;

  return (
    <form
      className="new-board"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load a page.
        event.preventDefault();
        if (isReady) onCreate({ title: title.trim(), color, template }, () => setTitle(''));
      }}
    >
      <FormField label={translate('Board name')}>
        <TextInput
          autoFocus
          required
          maxLength={LONGEST_NAME}
          dir={writingDirection(title)}
          placeholder={translate('e.g. Launch plan')}
          value={title}
          onChange={({ target }) => setTitle(target.value)}
        />
      </FormField>
      <FormField label={translate('Start with')}>
        <select
          className="field"
          value={template}
          onChange={({ target }) => setTemplate(target.value as NewBoard['template'])}
        >
          {boardTemplates.map((each) => (
            <option key={each} value={each}>
              {translate(boardTemplateNames[each])}
            </option>
          ))}
        </select>
      </FormField>
      <BoardColorPicker legend={translate('Color')} value={color} onChange={setColor} />
      <Button type="submit" size="lg" fullWidth disabled={!isReady}>
        {isBusy ? translate('Creating…') : translate('Create and share')}
      </Button>
    </form>
  );
}
