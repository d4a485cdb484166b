/*
 * Shows a card's checklist with its progress, and lets an editor tick, remove and add items. It
 * holds no state of its own: the items come from `fields`, and the half-typed item from `words`.
 * An edit builds a new checklist array and hands it to `change`, while typing goes through
 * `changeWords`. What comes back in the props is then drawn.
 */
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { Badge } from '@/ui/controls/Badge';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { ProgressBar } from '@/ui/controls/ProgressBar';
import { Checkbox } from '@/ui/forms/Checkbox';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { XIcon } from '@/ui/icons';
import { isolateNumbers } from '@/ui/isolateNumbers';
import { CardPart } from './CardPart';
import { type CardPartProps, focusNextRow, type WordsProps } from './cardFields';

const MOST_ITEMS = 100;
const LONGEST_ITEM = 300;

export function CardChecklist(props: CardPartProps & WordsProps) {
  const { fields, change, editable, words, changeWords } = props;
  useLanguage();
  const { checklist } = fields;
  const total = checklist.length;
  const done = checklist.filter((item) => item.done).length;
  // Whole percent, with an empty checklist kept away from the division: 1 done of 3 gives 33. The
  // badge divides by 100 again because the percent style multiplies by 100.
  const share = total === 0 ? 0 : Math.round((done * 100) / total);
  const title = words.item.trim();
  const canAdd = title !== '' && total < MOST_ITEMS;

  function add() {
    // Checked here as well as on the button, so that no way of submitting the form adds a blank
    // item or a 101st.
    if (!canAdd) return;
    change({ checklist: [...checklist, { id: crypto.randomUUID(), title, done: false }] });
    changeWords(() => ({ item: '' }));
  }

  return (
    <CardPart
      title={translate('Checklist')}
      aside={
        <>
          <small>{`${formatNumber(done)}/${formatNumber(total)}`}</small>
          {total > 0 && (
            <Badge tone={done === total ? 'success' : 'neutral'}>
              {formatNumber(share / 100, { style: 'percent' })}
            </Badge>
          )}
        </>
      }
    >
      {total > 0 && (
        <>
          <ProgressBar max={100} value={share} aria-label={translate('Checklist')} />
          <ul>
            {checklist.map((item) => (
              <li key={item.id} className="card-item">
                <Checkbox
                  disabled={!editable}
                  checked={item.done}
                  onChange={(done) =>
                    change({
                      checklist: checklist.map((each) =>
                        each === item ? { ...item, done } : each,
                      ),
                    })
                  }
                >
                  <span dir="auto">{isolateNumbers(item.title)}</span>
                </Checkbox>
                {editable && (
                  <IconButton
                    label={translate('Remove {0}', [item.title])}
                    size="lg"
                    onClick={({ currentTarget }) => {
                      // Called while the row is still in the page. After the change there might be
                      // no row left from which to look for the next one.
                      focusNextRow(currentTarget);
                      // Compares the objects and not their titles, so of two items with the same
                      // words only the pressed one goes.
                      change({ checklist: checklist.filter((each) => each !== item) });
                    }}
                  >
                    <XIcon size={17} />
                  </IconButton>
                )}
              </li>
            ))}
          </ul>
        </>
      )}
      {editable && (
        <form
          className="card-add"
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and load the page anew.
            event.preventDefault();
            add();
          }}
        >
          <TextInput
            maxLength={LONGEST_ITEM}
            dir={writingDirection(words.item)}
            enterKeyHint="done"
            aria-label={translate('Checklist item')}
            placeholder={translate('Add an item…')}
            data-unsent={title !== '' || undefined}
            value={words.item}
            onChange={({ target }) => changeWords(() => ({ item: target.value }))}
          />
          <Button type="submit" variant="secondary" disabled={!canAdd}>
            {translate('Add')}
          </Button>
        </form>
      )}
    </CardPart>
  );
}
