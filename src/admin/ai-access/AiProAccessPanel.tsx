/*
 * Lets staff search for accounts and grant or withdraw the choice of Osmire AI Pro. The trimmed
 * search text is the key of the answer, which brings the candidates with their switches and the
 * grants that explain them. A switch sends its request and then has the list loaded again, so what
 * is on screen comes from the server and not from the click. Messages are held back if the session
 * that began a change has ended before the answer arrives.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { AccountLine, nameOf } from '@/admin/AccountLine';
import { adminApi } from '@/admin/adminApi';
import { NotLoaded } from '@/admin/NotLoaded';
import { useAnswer } from '@/admin/useAnswer';
import { aiStatusQueryKey } from '@/ai/aiStatus';
import { describeApiError } from '@/api/errors';
import type { AiAccessCandidate, AiAccessGrant } from '@/contract/admin';
import { formatRelativeTime } from '@/i18n/dates';
import { translate, useLanguage } from '@/i18n/translate';
import { currentSession } from '@/session/session';
import { Notice } from '@/ui/controls/Notice';
import { Spinner } from '@/ui/controls/Spinner';
import { useKeptFocus } from '@/ui/controls/useKeptFocus';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { Switch } from '@/ui/forms/Switch';
import { AlertIcon, InfoIcon } from '@/ui/icons';
import { toast } from '@/ui/overlays/toast';
import { SearchInput } from '@/ui/search/SearchInput';

/**
 * Waits for a pause in typing. An empty search, as on opening the panel, goes out without delay.
 */
const SEARCH_DELAY = 250;

/**
 * Three cases: no grant, a grant whose giver is not known by name (null), and a grant with both
 * time and giver.
 */
function describeGrant(grant: AiAccessGrant | undefined): string {
  if (grant === undefined) return translate('local model only');
  const { grantedAt, grantedByUsername } = grant;
  const time = formatRelativeTime(grantedAt);
  return grantedByUsername === null
    ? translate('granted {0}', [time])
    : translate('granted {0} by @{1}', [time, grantedByUsername]);
}

/**
 * Shown for enabled === false and not merely for a missing value, so it does not flash up while
 * the answer is still loading.
 */
function SwitchedOff() {
  return (
    <Notice tone="warning" icon={<AlertIcon />}>
      {translate(
        'Osmire AI Pro is switched off for this server, so grants below have no effect until an operator sets',
      )}{' '}
      <code>LEGACY_REMOTE_AI_ENABLED</code> {translate('and')} <code>AI_SUGGESTIONS_ENABLED</code>
      {translate('. Conversation export also needs')} <code>E2EE_AI_EXPORT_ENABLED</code>.
    </Notice>
  );
}

/** Who may choose the AI of the server instead of the one on their device. */
export function AiProAccessPanel() {
  useLanguage();
  const queryClient = useQueryClient();
  const [search, setSearch] = useState('');
  // The id of the account whose request is running. Its switch alone is disabled; the others stay
  // usable.
  const [changing, setChanging] = useState<number | null>(null);
  // The field keeps the text as typed, while key and request use the trimmed form: "ali" and "ali
  // " are one question, and a trailing space asks nothing new.
  const { data, error, isLoading, reload } = useAnswer(
    search.trim(),
    () => adminApi.listAiAccess(search),
    {
      delay: search.trim() === '' ? 0 : SEARCH_DELAY,
      onFailure: (failure) => toast.error(describeApiError(failure)),
    },
  );
  // The switch is disabled during its own request, which can cost it the keyboard focus; the hook
  // is told when that time begins and ends.
  useKeptFocus(changing !== null);

  async function decide({ id, username }: AiAccessCandidate, isGranted: boolean) {
    // Taken before the request, so that it can be asked afterwards whether the same session is
    // still running.
    const session = currentSession();
    if (session === null) return;
    setChanging(id);
    try {
      await (isGranted ? adminApi.grantAiAccess(id) : adminApi.revokeAiAccess(id));
      if (session.ended.aborted) return;
      // Staff can change their own access as well. The app's cached AI status is then out of date
      // and has to be fetched again; the message below does not wait for it.
      if (id === session.userId) void queryClient.invalidateQueries({ queryKey: aiStatusQueryKey });
      toast.success(
        isGranted
          ? translate('@{0} can now choose Osmire AI Pro.', [username])
          : translate('Osmire AI Pro access removed for @{0}.', [username]),
      );
    } catch (failure) {
      if (session.ended.aborted) return;
      toast.error(describeApiError(failure));
    }
    // Also after a failure: only its answer may have been lost.
    reload();
    // The switch shows candidate.granted, so it moves when the reloaded list arrives.
    setChanging(null);
  }

  // A failed search can leave an earlier list in place below the notice. The sentence about no
  // matches needs error to be null, since a failure says nothing about who exists.
  return (
    <SettingsSection
      className="admin-wide"
      title={translate('Osmire AI Pro access')}
      description={translate(
        'The local model is the default. A selected person may choose Osmire AI Pro themselves; granting access never switches their model automatically.',
      )}
    >
      {data?.enabled === false && <SwitchedOff />}
      <Notice icon={<InfoIcon />}>
        {translate(
          "Osmire AI Pro sends the text needed for an AI request to Google. The local model keeps it on the person's device.",
        )}
      </Notice>
      <SearchInput
        value={search}
        onType={setSearch}
        placeholder={translate('Find a person by name or username')}
        aria-label={translate('Search AI access accounts')}
        rightSlot={isLoading && <Spinner className="me-3" />}
      />
      {error !== null && <NotLoaded isLoading={isLoading} onRetry={reload} />}
      {data?.candidates.length === 0 && error === null && (
        <p>{translate('No accounts match that search.')}</p>
      )}
      {data !== null && data.candidates.length > 0 && (
        <ul className="account-list">
          {data.candidates.map((candidate) => (
            <li key={candidate.id} className="account-row">
              <AccountLine
                account={candidate}
                detail={describeGrant(data.members.find(({ userId }) => userId === candidate.id))}
              />
              <Switch
                ariaLabel={translate('Osmire AI Pro access for {0}', [nameOf(candidate)])}
                checked={candidate.granted}
                disabled={changing === candidate.id}
                onChange={(isGranted) => decide(candidate, isGranted)}
              />
            </li>
          ))}
        </ul>
      )}
    </SettingsSection>
  );
}
