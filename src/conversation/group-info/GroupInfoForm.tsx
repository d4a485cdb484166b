/*
 * Shows the editable facts of a group as controlled inputs and holds no state of its own. Values
 * come in through `fields`, and each keystroke or switch goes out through `onEdit` as a change to
 * a single field, which the parent merges and passes back in. Submitting hands over to `onSave`
 * without any values, because the parent already has them.
 */
import type { FormEvent } from 'react';
import { translate } from '@/i18n/translate';
import { FormField } from '@/ui/forms/FormField';
import { Switch } from '@/ui/forms/Switch';
import { TextArea } from '@/ui/forms/TextArea';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { AtSignIcon } from '@/ui/icons';
import { type GroupInfoFields, typedHandle } from './groupInfoFields';

interface GroupInfoFormProps {
  /**
   * Must match the `form` attribute of the submit button, which the modal renders in its footer,
   * outside this form element.
   */
  id: string;
  nameLabel: string;
  fields: GroupInfoFields;
  /** Owners and admins also decide how the group is found. */
  isManager: boolean;
  disabled: boolean;
  /**
   * Receives just the field that was touched, so the parent can tell edited fields from untouched
   * ones when it saves.
   */
  onEdit: (change: Partial<GroupInfoFields>) => void;
  onSave: () => void;
}

export function GroupInfoForm(props: GroupInfoFormProps) {
  const { id, nameLabel, fields, isManager, disabled, onEdit, onSave } = props;
  const { name, description, handle, isListed } = fields;
  return (
    <form
      id={id}
      className="grid grid-cols-1 gap-4"
      onSubmit={(event: FormEvent) => {
        // Without this the browser would submit the form itself and reload the page, losing the
        // edits before `onSave` could send them.
        event.preventDefault();
        onSave();
      }}
    >
      <FormField label={nameLabel}>
        <TextInput
          dir={writingDirection(name)}
          value={name}
          maxLength={100}
          disabled={disabled}
          onChange={({ target }) => onEdit({ name: target.value })}
        />
      </FormField>
      <FormField
        label={translate('Description')}
        hint={translate('Shown to anyone who opens the room.')}
      >
        <TextArea
          dir={writingDirection(description)}
          rows={3}
          value={description}
          maxLength={500}
          disabled={disabled}
          onChange={({ target }) => onEdit({ description: target.value })}
        />
      </FormField>
      {isManager && (
        <>
          <FormField
            label={translate('Public handle')}
            hint={translate(
              'Lets people find and mention this room as @handle. Leave empty for none.',
            )}
          >
            <TextInput
              dir="ltr"
              leftIcon={<AtSignIcon />}
              value={handle}
              maxLength={32}
              autoCapitalize="none"
              autoComplete="off"
              spellCheck={false}
              disabled={disabled}
              onChange={({ target }) => onEdit({ handle: typedHandle(target.value) })}
            />
          </FormField>
          <Switch
            label={translate('List in the public directory')}
            description={translate('Anyone can find and join it.')}
            checked={isListed}
            disabled={disabled}
            onChange={(isOn) => onEdit({ isListed: isOn })}
          />
        </>
      )}
    </form>
  );
}
