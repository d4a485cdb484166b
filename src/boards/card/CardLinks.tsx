/*
 * Shows the links attached to a card and lets editors add or remove them. Each of these changes
 * goes to the board at once through run, not with the card's save. The name and address being
 * typed live in the dialog's words, and NewLink sits in a fold that stays drawn as long as either
 * holds text. One test, isWebAddress, decides both what may be attached and what becomes a working
 * link.
 */
import { withoutSent } from '@/boards/parts/sentWords';
import type { BoardCard } from '@/contract/boards';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import type { RunBoardOperation } from '@/tools/boards/useBoardOperations';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { ExternalLinkIcon, LinkIcon, XIcon } from '@/ui/icons';
import { CardFold } from './CardFold';
import { CardPart } from './CardPart';
import { focusNextRow, type WordsProps } from './cardFields';

interface CardLinksProps extends WordsProps {
  card: BoardCard;
  editable: boolean;
  busy: boolean;
  run: RunBoardOperation;
}

/** Where a link leads, in a word. */
const hostOf = (address: string): string =>
  URL.canParse(address) ? new URL(address).hostname.replace(/^www\./, '') : address;

const isWebAddress = (address: string) => /^https?:\/\//i.test(address);

function NewLink({ card, busy, run, words, changeWords }: CardLinksProps) {
  const { linkName, address } = words;
  // Both fields are needed, and a name of spaces counts as none.
  const canAttach = !busy && isWebAddress(address) && linkName.trim() !== '';

  async function attach() {
    // Submitting the form is a second way in besides the button, so the condition is checked
    // again.
    if (!canAttach) return;
    const board = await run({
      type: 'addAttachment',
      id: card.id,
      title: linkName,
      url: address,
    });
    // No board means the link was not attached: both fields keep their words for another try.
    if (board === undefined) return;
    // Each field gives up just what was sent, so letters added while the answer was on its way are
    // kept. When nothing was added, both end up empty.
    changeWords((typed) => ({
      linkName: withoutSent(typed.linkName, linkName),
      address: withoutSent(typed.address, address),
    }));
  }

  return (
    <form
      className="card-new-link"
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        void attach();
      }}
    >
      <TextInput
        maxLength={200}
        dir={writingDirection(linkName)}
        aria-label={translate('Attachment name')}
        placeholder={translate('Link name (e.g. Design Specs)')}
        data-unsent={linkName.trim() !== '' || undefined}
        value={linkName}
        onChange={({ target }) => changeWords(() => ({ linkName: target.value }))}
      />
      <TextInput
        type="url"
        dir="ltr"
        maxLength={2000}
        autoComplete="off"
        aria-label={translate('Attachment URL')}
        placeholder="https://…"
        data-unsent={address.trim() !== '' || undefined}
        value={address}
        onChange={({ target }) => changeWords(() => ({ address: target.value }))}
      />
      <Button type="submit" variant="secondary" disabled={!canAttach}>
        {translate('Attach link')}
      </Button>
    </form>
  );
}

export function CardLinks(props: CardLinksProps) {
  // The words are read here for the fold. Joined, the two fields are empty only if both are, so
  // one letter in either keeps NewLink on the page, where the dialog looks for unsent inputs
  // before it closes.
  const { card, editable, busy, run, words } = props;
  useLanguage();
  const { attachments } = card;
  return (
    <CardPart
      title={translate('Attachments')}
      aside={attachments.length > 0 && <small>{formatNumber(attachments.length)}</small>}
    >
      {attachments.length === 0 && (
        <p className="card-hint">
          {translate('Keep relevant docs, links, and resources in one place.')}
        </p>
      )}
      <ul>
        {attachments.map(({ id, title, url }) => {
          // The server should refuse all others; a link that runs code must not depend on that.
          const address = isWebAddress(url) ? url : undefined;
          // With address undefined both anchors have no href and lead nowhere, while the name and
          // the host are still shown.
          return (
            <li key={id} className="card-link">
              <LinkIcon size={19} />
              <a href={address} target="_blank" rel="noopener noreferrer">
                <b dir="auto">{title}</b>
                <bdi>{hostOf(url)}</bdi>
              </a>
              <a
                href={address}
                target="_blank"
                rel="noopener noreferrer"
                className="icon-button icon-button-ghost icon-button-lg"
                aria-label={translate('Open {0}', [title])}
                title={url}
              >
                <ExternalLinkIcon size={17} />
              </a>
              {editable && (
                <IconButton
                  label={translate('Remove {0}', [title])}
                  size="lg"
                  disabled={busy}
                  onClick={({ currentTarget }) => {
                    // Comes before the change is sent: once the board is busy this button is
                    // disabled, and after that its row goes, and either would lose the focus.
                    focusNextRow(currentTarget);
                    void run({ type: 'removeAttachment', id: card.id, attachmentId: id });
                  }}
                >
                  <XIcon size={17} />
                </IconButton>
              )}
            </li>
          );
        })}
      </ul>
      {editable && (
        <CardFold
          title={translate('Add a link attachment')}
          holdsWords={words.linkName + words.address !== ''}
        >
          <NewLink {...props} />
        </CardFold>
      )}
    </CardPart>
  );
}
