/*
 * Bans, unbans or deletes one account in two steps: a button chooses the action, and a form asks
 * for the exact username before anything is sent. When the server wants a fresh sign-in, a
 * password dialog opens over the form and then runs the same action with the same input. Success
 * and failure of a submit are told in a status line, except for a deletion, whose message goes to
 * the parent because the account's record has no more to show. The parent owns the member and has
 * to refresh it after a ban or unban.
 */
import { type FormEvent, useRef, useState } from 'react';
import { ReauthenticateModal } from '@/account/password/ReauthenticateModal';
import { adminApi } from '@/admin/adminApi';
import { describeError, isApiError } from '@/api/errors';
import type { MemberDetailRecord, StaffRecord } from '@/contract/admin';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { TextArea } from '@/ui/forms/TextArea';
import { TextInput } from '@/ui/forms/TextInput';
import { BlockIcon, CheckIcon, TrashIcon } from '@/ui/icons';
import { LeaveQuestion } from '@/ui/overlays/LeaveQuestion';

/**
 * Longer text is cut as it is typed or pasted: of 510 characters the last 10 are dropped.
 */
const LONGEST_REASON = 500;

type Action = 'ban' | 'unban' | 'erase';

/**
 * Kept with the placeholder unfilled; the form translates the question and puts the username in
 * when it renders.
 */
const questions: Readonly<Record<Action, string>> = {
  ban: text('Ban @{0}?'),
  unban: text('Unban @{0}?'),
  erase: text('Permanently delete @{0}?'),
};

/** Gives how many files are left to remove. An account that is gone already was deleted by a request without answer. */
async function deleteAccount(userId: number, confirmUsername: string): Promise<number> {
  // An answer without a body or without a count gives 0. Every error but a 404 is passed on, among
  // them the demand for the password, which confirmAction has to see.
  try {
    return (await adminApi.deleteMember(userId, confirmUsername))?.pendingMediaFiles ?? 0;
  } catch (error) {
    if (isApiError(error) && error.status === 404) return 0;
    throw error;
  }
}

interface AccountControlsProps {
  member: MemberDetailRecord['member'];
  staff: StaffRecord;
  /**
   * Whether the button says ban or unban follows member.bannedAt, which comes from the parent, so
   * the parent must fetch the member again here.
   */
  onChanged: () => void;
  /** With what is to be said about it. */
  onDeleted: (message: string) => void;
}

/** Stops an account or removes it, once its name has been typed and, if the server asks, the own password. */
export function AccountControls({ member, staff, onChanged, onDeleted }: AccountControlsProps) {
  const { id, username } = member;
  const [action, setAction] = useState<Action | null>(null);
  const [typed, setTyped] = useState('');
  const [reason, setReason] = useState('');
  const [status, setStatus] = useState('');
  const [isBusy, setBusy] = useState(false);
  // Kept apart from action, so that the form with its typed name and reason stays as it is behind
  // the dialog, also when the dialog is cancelled.
  const [asksPassword, setAsksPassword] = useState(false);
  const statusLine = useRef<HTMLParagraphElement>(null);
  // An exact comparison: for "bea" neither "Bea" nor "bea " will do.
  const isRight = typed === username;

  // Clears both fields, so that a name typed for a ban cannot confirm a deletion. The status is
  // left alone, because this also runs after a success, whose message must stay readable.
  function choose(next: Action | null) {
    setAction(next);
    setTyped('');
    setReason('');
  }

  /** The same again after the password: nothing that was typed may change it. */
  async function runMemberAction() {
    // Checked here as well, since the password dialog calls this directly and does not pass
    // through confirmAction.
    if (action === null || !isRight) return;
    if (action === 'erase') {
      // With 3 files left the message speaks of a retry for them; with 0 it says that everything
      // was deleted.
      const left = await deleteAccount(id, typed);
      onDeleted(
        left > 0
          ? translate('@{0} was deleted. {1} uploaded files are queued for retry.', [
              username,
              left,
            ])
          : translate('@{0} and their server content were deleted.', [username]),
      );
    } else if (action === 'ban') {
      await adminApi.banMember(id, typed, reason);
      setStatus(translate('@{0} is banned. Their active sessions have been revoked.', [username]));
      onChanged();
    } else {
      await adminApi.unbanMember(id, typed);
      setStatus(translate('@{0} can sign in again. Old sessions remain revoked.', [username]));
      onChanged();
    }
    // Reached on success alone. If a request throws, the form and what was typed stay for another
    // try.
    setAsksPassword(false);
    choose(null);
    // The button that had the focus is gone.
    statusLine.current?.focus();
  }

  async function confirmAction(event: FormEvent) {
    event.preventDefault();
    // Stops a second submit while the first request is running, and a submit before the name is
    // right.
    if (isBusy || !isRight) return;
    setBusy(true);
    // An old message must not stand beside a new attempt. Emptying the line also makes the same
    // error, should it come twice, a change that a screen reader can announce.
    setStatus('');
    try {
      await runMemberAction();
    } catch (error) {
      // Not a failure to report but a step in between: the dialog opens, and runMemberAction goes
      // again once the password is verified.
      if (isApiError(error) && error.serverCode === 'REAUTH_REQUIRED') setAsksPassword(true);
      else setStatus(describeError(error));
    }
    // Runs after success and failure alike, as the catch above lets nothing through. It also frees
    // the form while the password dialog is open.
    setBusy(false);
  }

  // The buttons follow the viewer's rights: members.moderate gives ban and unban, members.delete
  // gives the deletion, and someone with one of them sees one button. Leaving is questioned for an
  // unsent reason, not for a typed username.
  return (
    <section className="record-part">
      <h3>{translate('Account controls')}</h3>
      <p className="set-detail">
        {translate(
          'Ban revokes every session and blocks new sign-ins. Delete permanently removes this account, its messages, direct conversations, uploads and training data from Osmire servers. Security audit and signed verification records remain under their retention policies. Copies already held by other devices cannot be recalled.',
        )}
      </p>
      <p ref={statusLine} role="status" tabIndex={-1} className="record-status">
        {status}
      </p>
      {/* Whoever thinks better of it finds the focus on the same button again. */}
      <div className="record-buttons" hidden={action !== null}>
        {staff.permissions.includes('members.moderate') && (
          <Button
            variant="secondary"
            leftIcon={<BlockIcon />}
            onClick={() => choose(member.bannedAt === null ? 'ban' : 'unban')}
          >
            {member.bannedAt === null ? translate('Ban member') : translate('Unban member')}
          </Button>
        )}
        {staff.permissions.includes('members.delete') && (
          <Button
            variant="ghost"
            className="danger-word"
            leftIcon={<TrashIcon />}
            onClick={() => choose('erase')}
          >
            {translate('Delete account and content')}
          </Button>
        )}
      </div>
      {action !== null && (
        <form className="confirm-action" noValidate onSubmit={confirmAction}>
          <LeaveQuestion hasUnsaved={reason !== ''} />
          <h4>{translate(questions[action], [username])}</h4>
          <p className="set-detail">
            {translate(
              "Type @{0}'s exact username. Osmire will request your password if a fresh sign-in is needed.",
              [username],
            )}
          </p>
          <TextInput
            autoFocus
            dir="ltr"
            aria-label={translate('Confirm username')}
            placeholder={username}
            autoComplete="off"
            autoCapitalize="none"
            spellCheck={false}
            value={typed}
            onChange={(event) => setTyped(event.target.value)}
            rightSlot={
              isRight && (
                <CheckIcon className="confirm-mark" size={20} aria-label={translate('Correct')} />
              )
            }
          />
          {action === 'ban' && (
            <TextArea
              dir="auto"
              rows={2}
              aria-label={translate('Ban reason (optional)')}
              placeholder={translate('Reason for the audit log (optional)')}
              value={reason}
              onChange={(event) => setReason(event.target.value.slice(0, LONGEST_REASON))}
            />
          )}
          {action === 'erase' && (
            <p className="text-danger">
              {translate(
                "This also removes other participants' messages in direct conversations with this account. This cannot be undone.",
              )}
            </p>
          )}
          <div className="confirm-buttons">
            <Button type="submit" variant="danger" loading={isBusy} disabled={!isRight}>
              {translate('Confirm action')}
            </Button>
            <Button variant="secondary" disabled={isBusy} onClick={() => choose(null)}>
              {translate('Cancel')}
            </Button>
          </div>
        </form>
      )}
      <ReauthenticateModal
        open={asksPassword}
        title={translate('Confirm account action')}
        description={translate('Verify your password to authorize this action.')}
        onCancel={() => setAsksPassword(false)}
        onVerified={runMemberAction}
      />
    </section>
  );
}
