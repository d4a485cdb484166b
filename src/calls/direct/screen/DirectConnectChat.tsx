/*
 * Lays out a Direct Connect chat: the state of the link, the codes to compare, the messages, the
 * composer and the buttons to clear or leave. The parts defined here hand each other no data but
 * read the same store, where `mode` decides between a single LAN peer and a mesh of neighbors. A
 * message goes from the store's draft to the engine, and the draft is emptied once the engine
 * takes it. Adding a neighbor and disconnecting are left to the parent through callbacks.
 */
import { useDirectConnectStore } from '@/calls/direct/directConnectStore';
import { directConnect } from '@/calls/direct/engine/directConnect';
import { MAX_TEXT } from '@/calls/direct/engine/frames';
import { plural, translate } from '@/i18n/translate';
import { Badge } from '@/ui/controls/Badge';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import {
  AlertIcon,
  DisconnectIcon,
  EraserIcon,
  MeshIcon,
  PlusIcon,
  SendIcon,
  WifiIcon,
} from '@/ui/icons';
import { ClearHistory } from './ClearHistory';
import { DirectMessages } from './DirectMessages';

function StatusPill() {
  const isDegraded = useDirectConnectStore(({ status }) => status === 'degraded');
  const isMesh = useDirectConnectStore(({ mode }) => mode === 'mesh');
  // The filtered array would be a new object at each call and so look like a change; its length is
  // equal as long as the count is. Links that are connected, degraded and connecting give 2.
  const neighbors = useDirectConnectStore(
    ({ links }) =>
      links.filter(({ status }) => status === 'connected' || status === 'degraded').length,
  );
  // Comes before the mode is looked at, so in a mesh the warning takes the place of the neighbor
  // count.
  if (isDegraded) {
    return (
      <Badge tone="warning" role="status" className="direct-pill">
        <AlertIcon size={15} />
        {translate('Link unstable — retrying')}
      </Badge>
    );
  }
  // Worked out in both modes but shown only in a mesh. The count fills `{0}`: 1 gives '1 neighbor
  // · offline mesh' in English.
  const neighborsText = translate(
    plural(neighbors, '{0} neighbor · offline mesh', '{0} neighbors · offline mesh'),
    [neighbors],
  );
  return (
    <Badge tone="success" role="status" className="direct-pill">
      {isMesh ? <MeshIcon size={15} /> : <WifiIcon size={15} />}
      {isMesh ? neighborsText : translate('Anonymous peer · LAN')}
    </Badge>
  );
}

/** What both sides compare, to know that nobody is between them. */
function VerificationCodes() {
  const { mode, links, verificationCode } = useDirectConnectStore();
  // One peer means one code, held by the store itself. While it is null nothing is drawn, not even
  // the request to compare.
  if (mode === 'lan') {
    return (
      verificationCode && (
        <div className="direct-compare">
          <p className="direct-note">
            {translate(
              'Compare through another trusted channel before sharing anything sensitive:',
            )}
          </p>
          <b dir="ltr">{verificationCode}</b>
        </div>
      )
    );
  }
  // In a mesh each link has its own code. One whose code is null is left out, as there is nothing
  // to compare, and a degraded one stays, so its code doesn't vanish while the link retries.
  const verified = links.filter(
    ({ status, verificationCode: code }) =>
      code !== null && (status === 'connected' || status === 'degraded'),
  );
  return (
    <>
      <p className="direct-note">
        {translate(
          'Cluster messages are shared with all members. Delivery confirms a neighbor received the message.',
        )}
      </p>
      {verified.length > 0 && (
        <ul className="direct-codes" dir="ltr">
          {verified.map(({ id, verificationCode: code }) => (
            <li key={id}>
              {id.slice(0, 8)}
              <span className="sr-only"> · </span>
              <b>{code}</b>
            </li>
          ))}
        </ul>
      )}
    </>
  );
}

function DirectComposer() {
  // The draft is kept in the store and not in local state, so unmounting the composer does not by
  // itself lose it.
  const { draft, writeDraft } = useDirectConnectStore();
  const send = () => {
    // Cleared only after the engine reports success; otherwise the text stays in the field for
    // another try.
    if (directConnect.sendDirectConnectMessage(draft)) writeDraft('');
  };
  return (
    <div className="direct-composer">
      <TextInput
        aria-label={translate('Direct message')}
        placeholder={translate('Message')}
        dir={writingDirection(draft)}
        maxLength={MAX_TEXT}
        autoComplete="off"
        enterKeyHint="send"
        // On a touch screen the keyboard would cover what was said.
        autoFocus={matchMedia('(pointer: fine)').matches}
        value={draft}
        onChange={({ target }) => writeDraft(target.value)}
        onKeyDown={(event) => {
          // Enter alone sends. With Shift, or for another key, the browser's usual handling goes
          // on.
          if (event.key !== 'Enter' || event.shiftKey) return;
          event.preventDefault();
          send();
        }}
      />
      <IconButton
        label={translate('Send')}
        variant="accent"
        size="lg"
        disabled={draft.trim() === ''}
        // The caret stays in the field.
        onMouseDown={(event) => event.preventDefault()}
        onClick={send}
      >
        <SendIcon />
      </IconButton>
    </div>
  );
}

interface DirectConnectChatProps {
  onAdd: () => void;
  onDisconnect: () => void;
}

export function DirectConnectChat({ onAdd, onDisconnect }: DirectConnectChatProps) {
  // Decides whether a button to add a device is offered: a LAN session has none.
  const isMesh = useDirectConnectStore(({ mode }) => mode === 'mesh');
  return (
    <div className="direct-chat">
      <div className="direct-top">
        <StatusPill />
        {isMesh && (
          <Button
            variant="subtle"
            className="direct-action"
            leftIcon={<PlusIcon />}
            onClick={onAdd}
          >
            {translate('Add neighbor')}
          </Button>
        )}
      </div>
      <VerificationCodes />
      <DirectMessages />
      <DirectComposer />
      <div className="direct-end">
        <ClearHistory className="direct-action" icon={<EraserIcon />} />
        <Button
          variant="ghost"
          className="direct-action text-danger"
          leftIcon={<DisconnectIcon />}
          onClick={onDisconnect}
        >
          {translate('Disconnect')}
        </Button>
      </div>
    </div>
  );
}
