/*
 * Lets the sender say where the recipient has to arrive: a name, coordinates and a radius. The
 * values live in the parent’s draft and change through fill; what is kept here concerns the
 * position request alone. Coordinates can be typed or taken from the device, and both ways write
 * the same two fields.
 */
import { useState } from 'react';
import { translate } from '@/i18n/translate';
import { getCurrentPosition } from '@/page/getCurrentPosition';
import { Button } from '@/ui/controls/Button';
import { FormField } from '@/ui/forms/FormField';
import { NumberInput } from '@/ui/forms/NumberInput';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { MapPinIcon } from '@/ui/icons';
import type { RuleDraft } from './ruleDraft';

interface RuleFieldsProps {
  draft: RuleDraft;
  /**
   * Takes just the fields that change; the parent keeps the rest.
   */
  fill: (fields: Partial<RuleDraft>) => void;
}

/** Where the recipient has to arrive. */
export function PlaceFields({ draft, fill }: RuleFieldsProps) {
  // Empty means that there is nothing to report.
  const [problem, setProblem] = useState('');
  const [isLocating, setLocating] = useState(false);

  async function takeOwnPlace() {
    // Removes the message of an earlier try, so that it does not stand beside a new one.
    setProblem('');
    // Leaves before the loading state is set, since the finally below would not run to end it.
    if (!('geolocation' in navigator)) return setProblem(translate('Location unavailable'));
    setLocating(true);
    try {
      const { lat, lng } = await getCurrentPosition(0);
      // Both coordinates go in one call, so the draft never pairs a new latitude with an old
      // longitude. The name and radius stay as typed.
      fill({ lat, lng });
    } catch {
      // Any failure ends up here, a refused permission or a position that could not be found, and
      // gets the same words. The draft is left as it was.
      setProblem(translate('Allow location access to choose this place.'));
    } finally {
      // Runs after success and failure alike; otherwise the button would go on loading after an
      // error.
      setLocating(false);
    }
  }

  return (
    <>
      <FormField label={translate('Place name')} required>
        <TextInput
          dir={writingDirection(draft.label)}
          maxLength={100}
          placeholder={translate('Home')}
          value={draft.label}
          onChange={({ target }) => fill({ label: target.value })}
        />
      </FormField>
      <Button
        variant="subtle"
        leftIcon={<MapPinIcon />}
        loading={isLocating}
        onClick={takeOwnPlace}
      >
        {translate('Use my current location as the place')}
      </Button>
      {problem && (
        <p role="alert" className="together-error">
          {problem}
        </p>
      )}
      <div className="together-columns">
        <FormField label={translate('Latitude')} required>
          <NumberInput value={draft.lat} min={-90} max={90} onChange={(lat) => fill({ lat })} />
        </FormField>
        <FormField label={translate('Longitude')} required>
          <NumberInput value={draft.lng} min={-180} max={180} onChange={(lng) => fill({ lng })} />
        </FormField>
      </div>
      <FormField
        label={translate('Arrival radius in meters')}
        hint={translate(
          'The recipient checks arrival with their device location. Exact coordinates are never posted into chat.',
        )}
        required
      >
        <NumberInput
          value={draft.radius}
          min={100}
          max={5000}
          onChange={(radius) => fill({ radius })}
        />
      </FormField>
    </>
  );
}
