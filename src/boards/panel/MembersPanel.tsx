/*
 * Shows who can reach a board and lets its owner change, remove or add members. The selects in the
 * rows and the form at the end both go through `give`, which allows one request at a time and
 * refreshes the board afterwards. The list is drawn from `board.members` and never edited here, so
 * a change is seen when the caller passes the new board.
 */
import { useRef, useState } from 'react';
import { explainOwnUsername } from '@/account/ownUsername';
import { BoardAvatar } from '@/boards/parts/BoardAvatar';
import { withoutSent } from '@/boards/parts/sentWords';
import type { Board, BoardMember, ShareBoardRequest } from '@/contract/boards';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { currentSession } from '@/session/session';
import { boardChanged } from '@/tools/boards/boardChanged';
import { boardsApi } from '@/tools/boards/boardsApi';
import { describeBoardError } from '@/tools/boards/boardWording';
import { Button } from '@/ui/controls/Button';
import { useKeptFocus } from '@/ui/controls/useKeptFocus';
import { FormField } from '@/ui/forms/FormField';
import { TextInput } from '@/ui/forms/TextInput';

/**
 * Includes `remove`, so taking access away is sent like a change of role.
 */
type Access = ShareBoardRequest['role'];

/**
 * How access came about, shown after the username. Null adds nothing, as direct membership needs
 * no remark.
 */
const sources: Readonly<Record<BoardMember['source'], string | null>> = {
  member: null,
  chat: text('Via chat'),
  both: text('Via chat and directly'),
};

interface MemberRowProps {
  member: BoardMember;
  isOwner: boolean;
  isCalling: boolean;
  onChange: (access: Access) => void;
}

/**
 * Offers the select only to an owner, and only for members who aren't owners and have nothing but
 * direct access. Someone with access through a chat, even if also added directly, gets the role as
 * plain text. The select shows `member.role` and holds no choice of its own, so it keeps the old
 * role until a new board arrives.
 */
function MemberRow({ member, isOwner, isCalling, onChange }: MemberRowProps) {
  const { name, username, role, source } = member;
  const via = sources[source];
  return (
    <li className="board-member">
      <BoardAvatar name={name || username} />
      <div>
        <b dir="auto">{name || username}</b>
        <small>
          <bdi>{`@${username}`}</bdi>
          {via && ` · ${translate(via)}`}
        </small>
      </div>
      {isOwner && role !== 'owner' && source === 'member' ? (
        <select
          className="field"
          aria-label={translate('Access for {0}', [username])}
          value={role}
          disabled={isCalling}
          onChange={({ target }) => onChange(target.value as Access)}
        >
          <option value="editor">{translate('Editor')}</option>
          <option value="viewer">{translate('Viewer')}</option>
          <option value="remove">{translate('Remove access')}</option>
        </select>
      ) : (
        <span>{translate(role)}</span>
      )}
    </li>
  );
}

export function MembersPanel({ board }: { board: Board }) {
  useLanguage();
  const [username, setUsername] = useState('');
  const [access, setAccess] = useState<Access>('editor');
  const [error, setError] = useState('');
  // A ref changes at once, while state changes with the next render. Two calls from the same
  // render would both find `isCalling` false, but the second finds this true. The state is there
  // to disable the controls.
  const isRunning = useRef(false);
  const [isCalling, setCalling] = useState(false);
  useKeptFocus(isCalling);
  const isOwner = board.role === 'owner';

  // Resolves to true only once the change is made and the board refreshed. A call refused because
  // another runs, a missing or ended session and a failure all give false. Rows ignore the result;
  // the form needs it to know whether to clear the name.
  async function give(to: string, role: Access): Promise<boolean> {
    const session = currentSession();
    if (isRunning.current || session === null) return false;
    isRunning.current = true;
    setCalling(true);
    setError('');
    try {
      await boardsApi.member(board.id, to, role);
      // Whoever has signed in since must not read the board into the cache of this account.
      if (session.ended.aborted) return false;
      // Awaited, so the controls stay disabled until the refresh is through as well.
      await boardChanged(session.userId, board.id);
      return true;
    } catch (failure) {
      // Shown at the username field of the form, even if a row caused it. Both exist only for
      // owners, so there is always a place for it.
      setError(describeBoardError(failure));
      return false;
    } finally {
      isRunning.current = false;
      setCalling(false);
    }
  }

  async function add() {
    // The form has `noValidate`, so the browser doesn't enforce `required` and a blank name is
    // stopped here.
    if (username.trim() === '') return;
    // Null means there is no objection. Otherwise the explanation is shown and no request is made.
    const problem = explainOwnUsername(username);
    // The field can still be typed in during the request, so the updater works on the text as it
    // is by then and is told which name was sent. After a failure the name stays for another try.
    if (problem !== null) setError(problem);
    else if (await give(username, access)) setUsername((typed) => withoutSent(typed, username));
  }

  return (
    <>
      <p className="board-panel-note">
        {translate(
          'Editors can change cards and lists; viewers can only read. Access from a linked chat follows chat membership.',
        )}
      </p>
      <ul>
        {board.members.map((member) => (
          <MemberRow
            key={member.id}
            member={member}
            isOwner={isOwner}
            isCalling={isCalling}
            onChange={(role) => void give(member.username, role)}
          />
        ))}
      </ul>
      {isOwner && (
        <form
          className="board-add-member"
          noValidate
          onSubmit={(event) => {
            event.preventDefault();
            void add();
          }}
        >
          <h3>{translate('Add a member')}</h3>
          <FormField label={translate('Osmire username')} error={error}>
            <TextInput
              required
              dir="ltr"
              maxLength={64}
              autoComplete="off"
              autoCapitalize="none"
              spellCheck={false}
              placeholder="@username"
              value={username}
              onChange={({ target }) => setUsername(target.value)}
            />
          </FormField>
          <FormField label={translate('Board access')}>
            <select
              className="field"
              value={access}
              onChange={({ target }) => setAccess(target.value as Access)}
            >
              <option value="editor">{translate('Editor · can edit this board')}</option>
              <option value="viewer">{translate('Viewer · can read this board')}</option>
            </select>
          </FormField>
          <Button type="submit" disabled={isCalling || username.trim() === ''}>
            {translate(isCalling ? 'Adding…' : 'Add member')}
          </Button>
        </form>
      )}
    </>
  );
}
