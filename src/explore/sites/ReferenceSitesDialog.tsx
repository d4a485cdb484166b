/*
 * Lets a user edit the list of reference sites by typing one, toggling presets, removing entries
 * or clearing everything. The list itself lives in the consent store, and the dialog keeps only
 * the text being typed. Each edit builds a complete new list and passes it through `change` to
 * `changeReferenceSites`, which updates the store and queues the save. The store subscription then
 * redraws the presets and the active list, so neither needs state of its own.
 */
import '@/explore/interests/exploreConsent.css';
import './sites.css';
import { type FormEvent, useState } from 'react';
import { MOST_REFERENCE_SITES, normalizeReferenceSite } from '@/explore/interests/exploreConsent';
import { useExploreConsent } from '@/explore/interests/exploreConsentStore';
import { useExploreLabels } from '@/explore/labels';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { TextInput } from '@/ui/forms/TextInput';
import { CheckIcon, PlusIcon, XIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';
import { toast } from '@/ui/overlays/toast';
import { referenceSitePresets } from './referenceSitePresets';
import { changeReferenceSites } from './siteSaves';

const EXAMPLE = 'reuters.com';
/**
 * The 30 is written out here and in the heading of the active list, so both texts have to agree
 * with `MOST_REFERENCE_SITES`, which is what the checks go by.
 */
const tooMany = text('Maximum 30 sites');

interface ReferenceSitesDialogProps {
  /**
   * The account that the save is queued for. It must still be signed in when the save runs, or
   * nothing is sent.
   */
  userId: number;
  open: boolean;
  onClose: () => void;
}

/** Where people name the sites that their stories are to come from. Every change is kept at once. */
export function ReferenceSitesDialog({ userId, open, onClose }: ReferenceSitesDialogProps) {
  const { labels } = useExploreLabels();
  // Selects just the array, so changes to other consent fields that keep the same array do not
  // render the dialog again.
  const sites = useExploreConsent(({ value }) => value.referenceSites);
  const [typed, setTyped] = useState('');
  const change = (next: readonly string[]) => changeReferenceSites(userId, next);
  // A list above the limit counts as full too. Being full blocks only additions; removing and
  // clearing still work.
  const isFull = sites.length >= MOST_REFERENCE_SITES;

  // The order of the checks decides what happens to the typed text. An entry that cannot be
  // normalized, or a new site when the list is full, leaves the text there to be corrected or
  // tried again. A site that is already listed clears the field and is reported as a duplicate,
  // even when the list is full.
  function add(event: FormEvent) {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    const site = normalizeReferenceSite(typed);
    if (site === undefined) {
      toast.error(
        'Invalid domain or URL',
        translate('Please enter a valid domain like {0}.', [EXAMPLE]),
      );
      return;
    }
    if (!sites.includes(site) && isFull) {
      toast.error(tooMany, 'Please remove an existing site first.');
      return;
    }
    setTyped('');
    if (sites.includes(site)) {
      toast.error(
        'Site already added',
        translate('{0} is already in your reference sites.', [site]),
      );
      return;
    }
    change([...sites, site]);
    toast.success('Reference site added', site);
  }

  // Removal is tested first, so a chosen preset can be switched off even when the list is full.
  // With reuters.com and bbc.com listed, pressing bbc.com leaves reuters.com alone; pressing it
  // again puts bbc.com at the end.
  function togglePreset(site: string) {
    if (sites.includes(site)) change(sites.filter((other) => other !== site));
    else if (isFull) toast.error(tooMany);
    else change([...sites, site]);
  }

  return (
    <Modal
      open={open}
      onClose={onClose}
      title={labels.referenceSites}
      initialFocus="panel"
      footer={<Button onClick={onClose}>{labels.save}</Button>}
    >
      <div className="interests">
        <form className="add-interest" onSubmit={add}>
          <TextInput
            dir="ltr"
            inputMode="url"
            autoCapitalize="none"
            autoComplete="off"
            spellCheck={false}
            aria-label={labels.referenceSites}
            placeholder={EXAMPLE}
            value={typed}
            onChange={({ target }) => setTyped(target.value)}
          />
          <Button
            type="submit"
            variant="secondary"
            leftIcon={<PlusIcon />}
            disabled={typed.trim() === ''}
          >
            {labels.add}
          </Button>
        </form>
        <section>
          <header className="interests-head">
            <h3>{labels.trustedPresets}</h3>
          </header>
          <div className="interest-list">
            {referenceSitePresets.map(({ site, name }) => (
              <button
                key={site}
                type="button"
                className="interest"
                aria-pressed={sites.includes(site)}
                onClick={() => togglePreset(site)}
              >
                {sites.includes(site) && <CheckIcon size={16} />}
                <bdi>{name}</bdi>
                <small dir="ltr">({site})</small>
              </button>
            ))}
          </div>
        </section>
        <section>
          <header className="interests-head">
            <h3>{translate('Your active reference sites ({0}/30)', [String(sites.length)])}</h3>
            {sites.length > 0 && (
              <Button
                variant="ghost"
                onClick={() => {
                  // An empty list is saved like any other. Its unsent mark keeps the next visit
                  // from filling the device again with the server's older list.
                  change([]);
                  toast.success('All reference sites cleared');
                }}
              >
                {labels.clearAll}
              </Button>
            )}
          </header>
          {sites.length === 0 ? (
            <p className="text-muted">{translate('No sources selected')}</p>
          ) : (
            <ul className="site-list">
              {sites.map((site) => (
                <li key={site}>
                  <span dir="ltr">{site}</span>
                  <IconButton
                    size="lg"
                    label={translate('Remove {0}', [site])}
                    onClick={() => change(sites.filter((other) => other !== site))}
                  >
                    <XIcon />
                  </IconButton>
                </li>
              ))}
            </ul>
          )}
        </section>
      </div>
    </Modal>
  );
}
