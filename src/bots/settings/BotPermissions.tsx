/*
 * Lets the owner choose which actions, service hosts and boards a bot may use; for others the
 * boxes are locked. Ticking a box alters a local copy of the grants, and the save button sends
 * that whole copy through change. useEditedGrants keeps the copy in step with the grants from the
 * props. Comparing the two drives the unsaved notice and the question on leaving. The catalog
 * decides whether Python can be ticked, and the boards query which boards are offered.
 */
import { useQuery } from '@tanstack/react-query';
import { type ReactNode, useId, useState } from 'react';
import { botKeys, botsApi } from '@/bots/botsApi';
import type { BotGrants } from '@/contract/botWorkflow';
import { translate, useLanguage } from '@/i18n/translate';
import { toggled } from '@/lib/toggled';
import { useAuthStore } from '@/session/authStore';
import { boardsQuery } from '@/tools/boards/boardQueries';
import { canEdit } from '@/tools/boards/boardRecords';
import { Awaited } from '@/ui/controls/Awaited';
import { Button } from '@/ui/controls/Button';
import { Checkbox } from '@/ui/forms/Checkbox';
import { LeaveQuestion } from '@/ui/overlays/LeaveQuestion';
import type { BotSectionProps } from './useBotChange';

/**
 * Compares the serialized text, so the order of keys and of list entries counts: hosts ["a","b"]
 * and ["b","a"] are unequal. Spreading an object keeps its key order, so ticking web and unticking
 * it again gives equal grants.
 */
const same = (a: BotGrants, b: BotGrants) => JSON.stringify(a) === JSON.stringify(b);

/** The grants as somebody edits them. Untouched, they follow those of the server. */
function useEditedGrants(grants: BotGrants) {
  // The grants last seen in the props, kept to notice when new ones arrive and to tell whether the
  // copy was touched.
  const [known, setKnown] = useState(grants);
  const [edited, setEdited] = useState(grants);
  // Setting state during rendering makes React render again at once, before anything stale is
  // shown. The condition ends the loop, as known equals grants the next time. Comparing contents
  // means that a new object with the same grants changes nothing.
  if (!same(known, grants)) {
    setKnown(grants);
    // Both names still hold the values of this render, so this asks whether the copy matched the
    // old grants. If web was off in both and now arrives as on, the copy turns on too. If somebody
    // had ticked ai in the meantime, their copy stays whole and the new web value is not merged
    // into it.
    if (same(edited, known)) setEdited(grants);
  }
  return [edited, setEdited] as const;
}

/**
 * The label is a node because hosts and board titles come wrapped in a bdi element, which keeps
 * their writing direction apart from the text around them.
 */
interface GrantBoxProps {
  label: ReactNode;
  detail?: string;
  checked: boolean;
  disabled: boolean;
  onToggle: () => void;
}

/**
 * The bold text alone names the checkbox and the small text describes it, so a screen reader can
 * tell the two apart. useId keeps these ids unique among the many boxes on the page. Without a
 * detail no description is referenced.
 */
function GrantBox({ label, detail, checked, disabled, onToggle }: GrantBoxProps) {
  const id = useId();
  return (
    <Checkbox
      aria-labelledby={id}
      aria-describedby={detail && `${id}-detail`}
      checked={checked}
      disabled={disabled}
      onChange={onToggle}
    >
      <span>
        <b id={id}>{label}</b>
        {detail && <small id={`${id}-detail`}>{detail}</small>}
      </span>
    </Checkbox>
  );
}

export function BotPermissions({ bot, isOwner, isBusy, change }: BotSectionProps) {
  useLanguage();
  const userId = useAuthStore(({ user }) => user?.id ?? 0);
  const [edited, setEdited] = useEditedGrants(bot.grants);
  const catalog = useQuery({
    queryKey: botKeys.catalog(userId),
    // Passes on the signal of the query, so that cancelling the query can abort the request.
    queryFn: ({ signal }) => botsApi.catalog(signal),
  });
  // The boards are fetched only for the owner. The waiting state and the empty notice below check
  // isOwner as well, or others could wait for boards that nobody requests.
  const boards = useQuery({ ...boardsQuery(userId), enabled: isOwner });
  // False while the catalog loads and after it fails, so the Python box stays locked until the
  // server confirms it. The text that calls Python unavailable waits for the catalog itself.
  const hasPython = catalog.data?.pythonAvailable === true;
  const isFixed = !isOwner || isBusy;
  // Flips one of the yes-or-no grants in the local copy. Hosts and boards are lists and go through
  // toggled instead.
  const toggle = (key: 'web' | 'ai' | 'records' | 'python') =>
    setEdited({ ...edited, [key]: !edited[key] });
  // Also empty while the boards are loading, which is why the notice about having none checks for
  // data first.
  const offered = isOwner ? (boards.data?.boards ?? []).filter(canEdit) : [];

  return (
    <>
      <div className="bot-grants">
        <GrantBox
          label={translate('Search and read public websites')}
          detail={translate(
            'Share search queries and read public pages. AI answers require Osmire AI Pro.',
          )}
          checked={edited.web}
          disabled={isFixed}
          onToggle={() => toggle('web')}
        />
        <GrantBox
          label={translate('Use Osmire AI')}
          detail={translate('Send the configured prompt to the server’s AI provider.')}
          checked={edited.ai}
          disabled={isFixed}
          onToggle={() => toggle('ai')}
        />
        <GrantBox
          label={translate('Collect records')}
          detail={translate('Share collected fields with the bot team.')}
          checked={edited.records}
          disabled={isFixed}
          onToggle={() => toggle('records')}
        />
        <GrantBox
          label={translate('Run isolated Python')}
          detail={
            catalog.data === undefined || hasPython
              ? translate('Pure computation with strict time and memory limits.')
              : translate('Python isolation is unavailable on this server.')
          }
          checked={edited.python}
          disabled={isFixed || !hasPython}
          onToggle={() => toggle('python')}
        />
      </div>
      <div className="bot-grants">
        <h3>{translate('Allowed service hosts')}</h3>
        {bot.approvedHosts.map((host) => (
          <GrantBox
            key={host}
            label={<bdi dir="ltr">{host}</bdi>}
            checked={edited.hosts.includes(host)}
            disabled={isFixed}
            onToggle={() => setEdited({ ...edited, hosts: toggled(edited.hosts, host) })}
          />
        ))}
        {bot.approvedHosts.length === 0 && (
          <p className="set-detail">{translate('No external service hosts are configured.')}</p>
        )}
      </div>
      <div className="bot-grants">
        <h3>{translate('Allowed boards')}</h3>
        {isOwner && boards.data === undefined && <Awaited {...boards} />}
        {offered.map(({ id, title }) => (
          <GrantBox
            key={id}
            label={<bdi>{title}</bdi>}
            checked={edited.boards.includes(id)}
            disabled={isFixed}
            onToggle={() => setEdited({ ...edited, boards: toggled(edited.boards, id) })}
          />
        ))}
        {isOwner && boards.data !== undefined && offered.length === 0 && (
          <p className="set-detail">{translate('You have no boards that this bot could use.')}</p>
        )}
      </div>
      {isOwner && (
        <div className="grant-actions">
          <LeaveQuestion
            hasUnsaved={!same(edited, bot.grants)}
            description={translate('Permission changes are not saved yet.')}
          />
          <p role="status" className="set-detail">
            {!same(edited, bot.grants) && translate('Permission changes are not saved yet.')}
          </p>
          <Button
            variant="secondary"
            disabled={isBusy}
            onClick={() => void change(() => botsApi.grant(bot.id, edited))}
          >
            {translate('Save permissions')}
          </Button>
        </div>
      )}
    </>
  );
}
