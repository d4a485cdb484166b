/*
 * Draws the AI settings in two sections, one for Pro access and one for AI in general and Explore.
 * Both read and write useAiSettingsStore, so a switch in one moves its counterpart in the other.
 * Explore has its own state, the consent: a switch can decline it at once, but making it personal
 * goes through ExploreConsentModal. Easy mode shortens the visible labels, while the ariaLabels
 * stay the same.
 */
import { useState } from 'react';
import { useAiMode } from '@/ai/useAiMode';
import { describeError } from '@/api/errors';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { ExploreConsentModal } from '@/explore/interests/ExploreConsentModal';
import { isPersonalised } from '@/explore/interests/exploreConsent';
import { useExploreConsent } from '@/explore/interests/exploreConsentStore';
import { translate, useLanguage } from '@/i18n/translate';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { Badge } from '@/ui/controls/Badge';
import { Button } from '@/ui/controls/Button';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { Switch } from '@/ui/forms/Switch';
import { AiIcon } from '@/ui/icons';
import { StoredModel } from './StoredModel';

/** Pro access is given to accounts one by one. */
function AiProSettings() {
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  // With a failure, its description is shown and the badge is left out, so that no statement about
  // access stands beside the error.
  const { proGranted, online, failure } = useAiMode();
  const settings = useAiSettingsStore();
  // These are the stored choices, and each switch shows them only as far as they can work now.
  // With enabled true and proGranted false, the first switch is off and locked, yet the choice is
  // kept and shows again once access is granted. Text suggestions depend on enabled and online
  // instead of proGranted.
  const { enabled, smartActionDetection, inlineCompletion } = settings;
  return (
    <SettingsSection title={translate('Osmire AI Pro')}>
      <p className="flex flex-wrap items-center gap-3 rounded-lg border border-border p-3.5 font-semibold">
        <AiIcon size={20} className="text-accent-ink" aria-hidden="true" />
        <span className="grow">{translate('Osmire AI Pro')}</span>
        {!failure && (
          <Badge tone={proGranted ? 'success' : 'neutral'}>
            {proGranted ? translate('Active') : translate('Osmire AI Pro required')}
          </Badge>
        )}
      </p>
      {failure && <p className="text-muted">{describeError(failure)}</p>}
      <StoredModel />
      <Switch
        label={isSimple ? translate('Use AI') : translate('Use Osmire AI Pro features')}
        ariaLabel={translate('Use Osmire AI Pro features')}
        checked={enabled && proGranted}
        disabled={!proGranted}
        onChange={settings.setEnabled}
      />
      <Switch
        label={
          isSimple ? translate('Find tasks and reminders') : translate('Smart Action Detection')
        }
        ariaLabel={translate('Smart Action Detection')}
        checked={enabled && smartActionDetection}
        disabled={!enabled || !proGranted}
        onChange={settings.setSmartActionDetection}
      />
      <Switch
        label={translate('Text suggestions (Ctrl+Space)')}
        ariaLabel={translate('Continue what I am typing')}
        checked={inlineCompletion && enabled && online}
        disabled={!enabled || !online}
        onChange={settings.setInlineCompletion}
      />
    </SettingsSection>
  );
}

export function AiSettings() {
  useLanguage();
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  const { enabled, smartActionDetection, setEnabled, setSmartActionDetection } =
    useAiSettingsStore();
  const { value: exploreConsent, set: setExploreConsent } = useExploreConsent();
  // Derived from the consent at each render and never stored, so the switches follow whatever the
  // dialog or declineExplore sets.
  const isExplorePersonal = isPersonalised(exploreConsent);
  // Opening the dialog changes no consent. The Explore switch therefore stays off until a choice
  // is made there, and closing the dialog leaves everything as it was.
  const [isChoosingTopics, setChoosingTopics] = useState(false);
  // Clears the topics along with the refusal. Reference sites are not named here and are kept,
  // which the tests rely on.
  const declineExplore = () => setExploreConsent({ mode: 'declined', topics: [] });
  return (
    <>
      <h2 className="flex items-center gap-2.5 px-1 font-bold text-lg">
        <AiIcon size={22} className="text-accent-ink" aria-hidden="true" />
        {translate('Osmire AI')}
      </h2>
      <AiProSettings />
      <SettingsSection
        title={isSimple ? translate('AI tools') : translate('AI Features & Exploration')}
      >
        <Switch
          label={isSimple ? translate('Use AI') : translate('Enable AI Features')}
          ariaLabel={translate('Enable AI features')}
          checked={enabled || isExplorePersonal}
          onChange={(on) => {
            // The switch is on while either AI or personal Explore is on, so turning it off has to
            // end both. With only enabled set to false, a personal Explore would keep it on.
            // Turning it on sets enabled alone and leaves the consent as it is.
            if (!on) declineExplore();
            setEnabled(on);
          }}
        />
        <Switch
          label={
            isSimple
              ? translate('Personalize Explore')
              : translate('Personalized Explore Intelligence')
          }
          ariaLabel={translate('Personalized Explore')}
          checked={isExplorePersonal}
          onChange={(on) => (on ? setChoosingTopics(true) : declineExplore())}
        />
        <Switch
          label={
            isSimple
              ? translate('Find tasks and reminders')
              : translate('Smart Commitment Detection')
          }
          ariaLabel={translate('Smart commitment detection')}
          checked={enabled && smartActionDetection}
          onChange={(on) => {
            // Detection shows as on only together with enabled, so turning it on brings AI along;
            // otherwise the switch would stay off after the click. Turning it off leaves AI on.
            if (on && !enabled) setEnabled(true);
            setSmartActionDetection(on);
          }}
        />
        <Button variant="secondary" onClick={() => setChoosingTopics(true)}>
          {translate('Topics and privacy')}
        </Button>
      </SettingsSection>
      <ExploreConsentModal open={isChoosingTopics} onClose={() => setChoosingTopics(false)} />
    </>
  );
}
