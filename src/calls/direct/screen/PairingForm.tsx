/*
 * Draws the form in which two devices swap codes: the mode, the own code, the field for the other
 * one and, on request, a QR code. Values and actions come in as one Pairing from usePairing, so
 * the parts here hold little more than references to elements. While busy is set, the controls
 * that would start or alter an exchange are disabled. The button that submits the peer code is not
 * here but in the footer of the dialog. Saved messages come straight from the store.
 */
import { type ReactNode, useEffect, useId, useRef } from 'react';
import { isMotionOff } from '@/appearance/perfStore';
import { useDirectConnectStore } from '@/calls/direct/directConnectStore';
import { MAX_CODE } from '@/calls/direct/engine/codes';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { QrCode } from '@/ui/controls/QrCode';
import { useKeptFocus } from '@/ui/controls/useKeptFocus';
import { SegmentedControl } from '@/ui/forms/SegmentedControl';
import { TextArea } from '@/ui/forms/TextArea';
import { CopyIcon, MeshIcon, PasteIcon, QrCodeIcon, RefreshIcon, WifiIcon } from '@/ui/icons';
import { ClearHistory } from './ClearHistory';
import { DirectMessages } from './DirectMessages';
import { savedMessagesText } from './savedMessagesText';
import type { Pairing } from './usePairing';

/**
 * The keys are the modes themselves: they go to chooseMode as they are and also pick the text from
 * explanations, so a mode added here needs an entry there.
 */
const modes = [
  { key: 'lan', label: text('Same network'), Icon: WifiIcon },
  { key: 'mesh', label: text('Offline mesh'), Icon: MeshIcon },
] as const;

/**
 * Kept untranslated, since this runs once when the module loads. PairingForm translates the chosen
 * text whenever it draws.
 */
const explanations = {
  lan: text('Pair two devices on the same Wi-Fi, LAN, or hotspot. No internet or account needed.'),
  mesh: text(
    'Connect nearby neighbors on Wi-Fi, LAN, or a hotspot. Messages reach everyone in the cluster. No internet or account needed.',
  ),
};

interface CodeCardProps {
  /** Names the card for screen readers; its title names the field. */
  name: string;
  title: string;
  hint: string;
  action?: ReactNode;
  className: string;
  /**
   * A function, because the card makes the id and the caller draws the field. The caller has to
   * spread both values onto it, or the label and the hint point at nothing.
   */
  children: (field: { id: string; 'aria-describedby': string }) => ReactNode;
}

/**
 * Ties title, hint and field together through one id: for an id of "a" the label points at "a" and
 * the hint is "a-hint". useId keeps the two cards of the form from sharing theirs.
 */
function CodeCard({ name, title, hint, action, className, children }: CodeCardProps) {
  const id = useId();
  return (
    <section className={`direct-card ${className}`} aria-label={name}>
      <header>
        <h3>
          <label htmlFor={id}>{title}</label>
        </h3>
        {action}
        <p id={`${id}-hint`} className="direct-note">
          {hint}
        </p>
      </header>
      {children({ id, 'aria-describedby': `${id}-hint` })}
    </section>
  );
}

/**
 * With no code there is one wide button to create an invite. Once there is a code, copying and the
 * QR code take that place, and the same action moves to the header as "New invite". After a reply
 * it puts an invite in the place of that reply.
 */
function OwnCode({ pairing }: { pairing: Pairing }) {
  const { ownCode, ownKind, busy, isQrShown, canShowQr } = pairing;
  // Handed to copy, which selects the text in this field when the clipboard refuses.
  const field = useRef<HTMLTextAreaElement>(null);
  // A blank form counts as an invite, so the empty field is already titled as one.
  const isReply = ownKind === 'reply';
  return (
    <CodeCard
      className="direct-own-code"
      name={translate('Share your code')}
      title={isReply ? translate('Your reply code') : translate('Your invite code')}
      hint={
        isReply
          ? translate('Send this reply back to the person who invited you.')
          : translate('Create an invite and send it to the other device.')
      }
      action={
        ownCode !== '' && (
          <Button
            variant="ghost"
            className="direct-action -me-3 text-accent-ink"
            leftIcon={<RefreshIcon />}
            loading={busy === 'invite'}
            disabled={busy !== null}
            onClick={pairing.createInvite}
          >
            {translate('New invite')}
          </Button>
        )
      }
    >
      {(labels) => (
        <>
          <TextArea
            {...labels}
            ref={field}
            readOnly
            dir="ltr"
            rows={2}
            value={ownCode}
            placeholder={translate('Your code will appear here…')}
          />
          {ownCode === '' ? (
            <Button
              fullWidth
              className="min-h-11"
              loading={busy === 'invite'}
              disabled={busy !== null}
              onClick={pairing.createInvite}
            >
              {translate('Create invite')}
            </Button>
          ) : (
            <div className="direct-code-actions">
              <Button
                className="min-h-11"
                leftIcon={<CopyIcon />}
                onClick={() => void pairing.copy(field.current)}
              >
                {translate('Copy code')}
              </Button>
              {canShowQr && (
                <Button
                  variant="secondary"
                  className="min-h-11"
                  leftIcon={<QrCodeIcon />}
                  aria-expanded={isQrShown}
                  onClick={pairing.toggleQr}
                >
                  {isQrShown ? translate('Hide QR') : translate('Show QR')}
                </Button>
              )}
            </div>
          )}
        </>
      )}
    </CodeCard>
  );
}

/**
 * Correction and capitals are switched off because a single altered character would spoil the
 * code. The field is disabled while busy, so the text stays what was submitted. Its maxLength
 * holds for typing by the user but not for a value set by code, which is why the "Paste" button
 * cuts the text to MAX_CODE itself.
 */
function PeerCode({ pairing }: { pairing: Pairing }) {
  return (
    <CodeCard
      className="direct-peer-code"
      name={translate('Enter peer code')}
      title={translate('Peer code')}
      hint={translate('Paste their invite or reply. We detect which one it is.')}
      action={
        <Button
          variant="ghost"
          className="direct-action -me-3 text-accent-ink"
          leftIcon={<PasteIcon />}
          disabled={pairing.busy !== null}
          onClick={pairing.paste}
        >
          {translate('Paste')}
        </Button>
      }
    >
      {(labels) => (
        <TextArea
          {...labels}
          dir="ltr"
          rows={3}
          maxLength={MAX_CODE}
          spellCheck={false}
          autoCapitalize="none"
          autoCorrect="off"
          autoComplete="off"
          disabled={pairing.busy !== null}
          value={pairing.peerCode}
          placeholder={translate('Paste their code here…')}
          onChange={({ target }) => pairing.writePeerCode(target.value)}
        />
      )}
    </CodeCard>
  );
}

/** On a phone it stands last, under what is in view. */
function OwnQrCode({ code }: { code: string }) {
  const card = useRef<HTMLDivElement>(null);
  // Runs once, when the card appears. Hiding the QR code removes the card, so showing it again
  // scrolls again. With 'nearest' nothing moves if the card is already in view.
  useEffect(() => {
    card.current?.scrollIntoView({
      block: 'nearest',
      behavior: isMotionOff() ? 'auto' : 'smooth',
    });
  }, []);
  return (
    <div ref={card} className="direct-qr">
      <QrCode value={code} level="L" size={260} aria-label={translate('Your code QR')} />
    </div>
  );
}

/** What was said before the line went, until the next pair begins. */
function SavedMessages() {
  // Takes the length alone, so a changed delivery state does not redraw this section, just the
  // list inside it.
  const count = useDirectConnectStore((state) => state.messages.length);
  if (count === 0) return null;
  return (
    <section className="direct-card">
      <header>
        <h3>{savedMessagesText(count)}</h3>
        <ClearHistory className="direct-action -me-3" />
      </header>
      <DirectMessages className="max-h-64" />
    </section>
  );
}

/**
 * While a neighbor is being added, the choice of mode is left out: choosing another one resets the
 * engine, which would cut the mesh that is to grow. The saved messages are left out too, as the
 * chat they belong to is still going on.
 */
export function PairingForm({ pairing }: { pairing: Pairing }) {
  const { mode, isAdding, isQrShown, canShowQr, ownCode, busy } = pairing;
  // A control that becomes disabled can lose the keyboard focus, so the hook is told when busy
  // begins and ends.
  useKeptFocus(busy !== null);
  // Both are needed: a code of 2900 characters may be shown, one of 2901 may not. When false,
  // data-qr becomes undefined, because React would write the word "false" and a selector for the
  // bare attribute would still match.
  const hasQr = isQrShown && canShowQr;
  return (
    <div className="direct-form" data-qr={hasQr || undefined}>
      {!isAdding && (
        <SegmentedControl
          label={translate('Connection mode')}
          options={modes}
          value={mode}
          disabled={busy !== null}
          onChange={pairing.chooseMode}
        />
      )}
      <p className="direct-note">{translate(explanations[mode])}</p>
      <OwnCode pairing={pairing} />
      <PeerCode pairing={pairing} />
      {hasQr && <OwnQrCode code={ownCode} />}
      {!isAdding && <SavedMessages />}
    </div>
  );
}
