/*
 * Edits the two lists a step can hold: the buttons of a reply and the fields of a record. Both go
 * through one hook, which reads the list from the step's config and hands a whole new list to
 * change for every addition, removal or edit. Entries have no id, so their place in the list is
 * what identifies them, in the hook as well as in the React keys.
 */
import { translate } from '@/i18n/translate';
import { IconButton } from '@/ui/controls/IconButton';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { PlusIcon, XIcon } from '@/ui/icons';
import { useLatest } from '@/ui/useLatest';
import { ValuePicker } from './fields';
import { useStepFields } from './stepFieldContext';

/**
 * Buttons use label and value, record fields use key and value. All are optional because a stored
 * entry may lack them.
 */
type Entry = Partial<Record<'label' | 'key' | 'value', string>>;

/** The list that a step keeps under this name. */
function useEntries(name: 'buttons' | 'fields') {
  const { config, change, ...rest } = useStepFields();
  // A step without the list counts as one with an empty list. The cast checks nothing at run time.
  const entries = (config[name] ?? []) as Entry[];
  // Each operation builds a new array and leaves the stored one untouched. Removing place 1 from
  // a, b, c gives a, c; editing place 0 with { label: 'Yes' } keeps that entry's value.
  return {
    ...rest,
    entries,
    add: (entry: Entry) => change({ [name]: [...entries, entry] }),
    remove: (place: number) => change({ [name]: entries.filter((_, other) => other !== place) }),
    edit: (place: number, part: Entry) =>
      change({
        [name]: entries.map((entry, other) => (other === place ? { ...entry, ...part } : entry)),
      }),
  };
}

interface EntryInputProps {
  label: string;
  placeholder?: string;
  value: string | undefined;
  maxLength: number;
  disabled: boolean;
  onChange: (value: string) => void;
}

/**
 * The default keeps the input controlled when the entry lacks this part. There is no visible
 * label, so the words go into aria-label.
 */
function EntryInput({ label, value = '', onChange, ...rest }: EntryInputProps) {
  return (
    <TextInput
      {...rest}
      aria-label={label}
      dir={writingDirection(value)}
      value={value}
      onChange={({ target }) => onChange(target.value)}
    />
  );
}

function AddButton({ label, ...rest }: { label: string; disabled: boolean; onClick: () => void }) {
  return (
    <button type="button" className="add-entry" {...rest}>
      <PlusIcon size={17} />
      {label}
    </button>
  );
}

/**
 * With seven buttons one more can be added, with eight the add button is gone. A longer list that
 * is already stored is still drawn in full.
 */
const MOST_BUTTONS = 8;

/**
 * Keys by place work because the inputs are controlled: after a removal each row simply shows the
 * entry that moved into its place. Unlike record fields, buttons can all be removed.
 */
export function ReplyButtons() {
  const { entries, add, remove, edit, readOnly } = useEntries('buttons');
  return (
    <fieldset className="entries">
      <legend className="form-label">{translate('Buttons')}</legend>
      {entries.map(({ label, value }, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they have nothing else to tell them apart
        <div key={place} className="entry">
          <EntryInput
            label={translate('Button label')}
            placeholder={translate('Button label')}
            value={label}
            maxLength={60}
            disabled={readOnly}
            onChange={(next) => edit(place, { label: next })}
          />
          <EntryInput
            label={translate('Button response')}
            placeholder="/help"
            value={value}
            maxLength={200}
            disabled={readOnly}
            onChange={(next) => edit(place, { value: next })}
          />
          <IconButton
            data-once
            label={translate('Remove button')}
            disabled={readOnly}
            onClick={() => remove(place)}
          >
            <XIcon />
          </IconButton>
        </div>
      ))}
      {entries.length < MOST_BUTTONS && (
        <AddButton
          label={translate('Add button')}
          disabled={readOnly}
          onClick={() => add({ label: '', value: '' })}
        />
      )}
    </fieldset>
  );
}

/**
 * The add button disappears once there are twelve fields.
 */
const MOST_FIELDS = 12;

interface RecordFieldProps {
  entry: Entry;
  /**
   * True when this is the only entry left, not when it stands at the end. It locks the remove
   * button, so a record keeps at least one field.
   */
  isLast: boolean;
  onChange: (part: Entry) => void;
  onRemove: () => void;
}

function RecordField({ entry, isLast, onChange, onRemove }: RecordFieldProps) {
  const { variables, readOnly } = useStepFields();
  // The value needs its default here, because insert joins text to it and would otherwise write
  // the word undefined.
  const { key, value = '' } = entry;
  // Adds the placeholder at the end: 'Name: ' becomes 'Name: {{steps.a.value}}'. useLatest keeps
  // one function while value changes, so the memoised picker is not drawn again with each letter.
  const insert = useLatest((placeholder: string) => onChange({ value: value + placeholder }));
  return (
    <div className="record-field">
      <div className="entry">
        <EntryInput
          label={translate('Field name')}
          placeholder={translate('Field name')}
          value={key}
          maxLength={40}
          disabled={readOnly}
          onChange={(next) => onChange({ key: next })}
        />
        <IconButton
          data-once
          label={translate('Remove field')}
          disabled={readOnly || isLast}
          onClick={onRemove}
        >
          <XIcon />
        </IconButton>
      </div>
      <EntryInput
        label={translate('Field value')}
        value={value}
        maxLength={2000}
        disabled={readOnly}
        onChange={(next) => onChange({ value: next })}
      />
      <ValuePicker
        label={translate('Insert record value')}
        variables={variables}
        disabled={readOnly}
        onPick={insert}
      />
    </div>
  );
}

/**
 * The suggested name counts the entries: with two present the next is field3. It is only a start
 * and can be overwritten.
 */
export function RecordFields() {
  const { entries, add, remove, edit, readOnly } = useEntries('fields');
  return (
    <fieldset className="entries">
      <legend className="form-label">{translate('Record fields')}</legend>
      {entries.map((entry, place) => (
        <RecordField
          // biome-ignore lint/suspicious/noArrayIndexKey: names can be the same, and change while they are typed
          key={place}
          entry={entry}
          isLast={entries.length === 1}
          onChange={(part) => edit(place, part)}
          onRemove={() => remove(place)}
        />
      ))}
      {entries.length < MOST_FIELDS && (
        <AddButton
          label={translate('Add field')}
          disabled={readOnly}
          onClick={() => add({ key: `field${entries.length + 1}`, value: '' })}
        />
      )}
    </fieldset>
  );
}
