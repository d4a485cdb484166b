/*
 * Shows a modal in which a copy of the advisor's preferences is edited in three sections. Each
 * section reports partial fields to `change`, which merges them into one shared draft, so
 * switching sections loses nothing. Saving hands over the whole draft, while erasing takes effect
 * at once and then empties the matching draft fields. Both go through `run`, which locks the form
 * while it waits and turns a failure into a message.
 */
import './preferences.css';
import { useState } from 'react';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { SegmentedControl } from '@/ui/forms/SegmentedControl';
import { LeaveQuestion } from '@/ui/overlays/LeaveQuestion';
import { Modal } from '@/ui/overlays/Modal';
import type { AdvisorPreferences } from './advisorPreferences';
import { MemorySection } from './MemorySection';
import { SourceSection } from './SourceSection';
import { StyleSection } from './StyleSection';

const sections = [
  { key: 'source', label: text('Conversations') },
  { key: 'memory', label: text('Memory') },
  { key: 'style', label: text('Writing style') },
] as const;
/**
 * Derived from the list, so a new entry widens the type; `as const` keeps the keys literal instead
 * of plain strings.
 */
type Section = (typeof sections)[number]['key'];

interface AdvisorPreferencesDialogProps {
  open: boolean;
  onClose: () => void;
  /** Those in force: the dialog edits a copy of them. */
  preferences: AdvisorPreferences;
  /** Names where context goes. */
  providerLabel: string;
  /** Closes the dialog once it is done. */
  onSave: (preferences: AdvisorPreferences) => Promise<void>;
  onErase: () => Promise<void>;
}

export function AdvisorPreferencesDialog(props: AdvisorPreferencesDialogProps) {
  const { open, onClose, preferences, providerLabel, onSave, onErase } = props;
  useLanguage();
  const [section, setSection] = useState<Section>('source');
  const [draft, setDraft] = useState(preferences);
  const [isSaving, setSaving] = useState(false);
  const [hasFailed, setFailed] = useState(false);
  const [wasOpen, setWasOpen] = useState(open);
  // Compared while rendering, so React renders again with the fresh draft before the old one is
  // painted. Only opening copies `preferences`; a change to them while the dialog is open does not
  // overwrite what is being edited.
  if (open !== wasOpen) {
    setWasOpen(open);
    setFailed(false);
    if (open) setDraft(preferences);
  }
  // The updater form matters for `erase`, which calls this after an await: the fields join the
  // draft as it is then.
  const change = (fields: Partial<AdvisorPreferences>) =>
    setDraft((now) => ({ ...now, ...fields }));

  /** Gives whether it is done. */
  async function run(work: () => Promise<void>): Promise<boolean> {
    setSaving(true);
    setFailed(false);
    try {
      await work();
      return true;
    } catch {
      // The error ends here, so callers get false instead of a rejection and the draft stays for
      // another try.
      setFailed(true);
      return false;
    } finally {
      setSaving(false);
    }
  }

  async function erase(): Promise<boolean> {
    const isErased = await run(onErase);
    // Otherwise a later save would write the erased notes and names back from the draft. Other
    // unsaved edits stay.
    if (isErased) change({ facts: '', entities: '' });
    return isErased;
  }

  // Unsaved changes are found by comparing serialized text, which depends on key order; `change`
  // keeps it by spreading over the existing draft. The `key` made from `open` mounts the source
  // and memory sections afresh, which clears their search text and erase question.
  return (
    <Modal
      open={open}
      onClose={onClose}
      dismissable={!isSaving}
      initialFocus="panel"
      title={translate('Personalize Osmire AI')}
      description={translate('Choose its context, what it remembers, and how it writes.')}
      footer={
        <>
          {hasFailed && (
            <p role="alert" className="w-full text-danger text-sm">
              {translate('Changes could not be saved. Please try again.')}
            </p>
          )}
          <Button variant="ghost" disabled={isSaving} onClick={onClose}>
            {translate('Cancel')}
          </Button>
          <Button loading={isSaving} onClick={() => run(() => onSave(draft))}>
            {translate('Save preferences')}
          </Button>
        </>
      }
    >
      <LeaveQuestion hasUnsaved={JSON.stringify(draft) !== JSON.stringify(preferences)} />
      <fieldset disabled={isSaving} className="advisor-preferences">
        <SegmentedControl
          label={translate('Settings sections')}
          options={sections}
          value={section}
          onChange={setSection}
        />
        {section === 'source' && (
          <SourceSection
            key={String(open)}
            draft={draft}
            onChange={change}
            providerLabel={providerLabel}
          />
        )}
        {section === 'memory' && (
          <MemorySection key={String(open)} draft={draft} onChange={change} onErase={erase} />
        )}
        {section === 'style' && <StyleSection draft={draft} onChange={change} />}
      </fieldset>
    </Modal>
  );
}
