/*
 * Runs the exchange of codes behind the form. It keeps what is typed and shown, and passes the
 * codes to directConnect. An invite is created here or answered with a reply, and a reply that
 * comes back completes the own invite. An accepted code means no more than that connecting has
 * begun: whether a link is up is read from the store, which the engine keeps up to date.
 */
import { useEffect, useRef, useState } from 'react';
import {
  type DirectConnectLink,
  type DirectConnectMode,
  useDirectConnectStore,
} from '@/calls/direct/directConnectStore';
import { codeTypeOf, MAX_CODE, parseMeshInvite } from '@/calls/direct/engine/codes';
import { directConnect } from '@/calls/direct/engine/directConnect';
import { DirectConnectError } from '@/calls/direct/engine/directConnectError';
import { text } from '@/i18n/text';
import { toast } from '@/ui/overlays/toast';

/** What a QR code can hold, and a camera can still read. */
const MAX_QR = 2900;

/**
 * Holds no mode, so laying it over the form clears the codes and messages but keeps the chosen
 * mode.
 */
const blankForm = {
  ownCode: '',
  ownKind: 'invite' as 'invite' | 'reply',
  peerCode: '',
  /** In English, as the notice. */
  error: '',
  notice: '',
  isQrShown: false,
};

const isUp = ({ status }: DirectConnectLink) => status === 'connected' || status === 'degraded';

/**
 * Marks a refusal whose message is written for the user, so that describe shows it and not the
 * fallback.
 */
class RefusedCodeError extends Error {
  override readonly name = 'RefusedCodeError';
}

/** What browsers say about a broken code is for programmers. */
const describe = (error: unknown, fallback: string) =>
  error instanceof DirectConnectError || error instanceof RefusedCodeError
    ? error.message
    : fallback;

/**
 * Gives back the part of the form to change, or throws. A reply goes to the engine even while
 * adding. An invite is first checked against the own one and, while adding, for being a mesh
 * invite; acceptInvite comes last, so a refusal here leaves the engine untouched.
 */
async function answerCode(peerCode: string, ownInvite: string, isAdding: boolean) {
  const type = codeTypeOf(peerCode);
  if (type === null) {
    throw new RefusedCodeError(
      text('This code is incomplete or invalid. Copy the entire invite or reply and try again.'),
    );
  }
  if (type === 'answer') {
    await directConnect.applyReply(peerCode);
    return { notice: text('Reply accepted. Connecting to the other device…') };
  }
  if (peerCode.trim() === ownInvite) {
    throw new RefusedCodeError(text('That is your own invite. Paste the other device’s code.'));
  }
  const invite = parseMeshInvite(peerCode);
  if (isAdding && invite === null) {
    throw new RefusedCodeError(
      text('Use an offline mesh invite to add a neighbor to this cluster.'),
    );
  }
  const ownCode = await directConnect.acceptInvite(peerCode);
  // The mode follows the invite, not the earlier choice: who chose "Same network" and pastes a
  // mesh invite ends up in mesh mode.
  return {
    mode: invite ? ('mesh' as const) : ('lan' as const),
    ownCode,
    ownKind: 'reply' as const,
    isQrShown: false,
    notice: text(
      'Reply ready. Copy your reply above and send it back. Keep this screen open while they connect.',
    ),
  };
}

/** The exchange of codes between two devices. */
export function usePairing() {
  const links = useDirectConnectStore((state) => state.links);
  const status = useDirectConnectStore((state) => state.status);
  const joinedMode = useDirectConnectStore((state) => state.mode);
  const [form, setForm] = useState({ ...blankForm, mode: 'lan' as DirectConnectMode });
  const [isAdding, setAdding] = useState(false);
  const [busy, setBusy] = useState<'invite' | 'peer' | null>(null);
  // Merges into the latest form, not the one of this render, so work that ends after an await does
  // not undo what changed meanwhile.
  const change = (part: Partial<typeof form>) => setForm((before) => ({ ...before, ...part }));
  const mode = isAdding ? joinedMode : form.mode;

  const seen = useRef<ReadonlySet<string>>(new Set());
  // Adding ends when a link comes up that was not up before. With a up and b still connecting the
  // form stays; once b is connected it closes. If a merely degrades, it still counts as up and
  // nothing closes. A link that drops and returns counts as new, since the set is replaced on each
  // run.
  useEffect(() => {
    const connected = links.filter(isUp).map(({ id }) => id);
    if (connected.some((id) => !seen.current.has(id))) setAdding(false);
    seen.current = new Set(connected);
  }, [links]);

  // Clears the old messages, then merges what the work returns. A failure changes just the error,
  // so the codes stay for another try, and busy ends either way.
  async function run(
    kind: 'invite' | 'peer',
    fallback: string,
    work: () => Promise<Partial<typeof form>>,
  ) {
    setBusy(kind);
    change({ error: '', notice: '' });
    try {
      change(await work());
    } catch (error) {
      change({ error: describe(error, fallback) });
    } finally {
      setBusy(null);
    }
  }

  // While adding, the status is still that of the connected mesh, so a failed attempt has to be
  // found among the single links.
  return {
    ...form,
    mode,
    isAdding,
    busy,
    isConnected: status === 'connected' || status === 'degraded',
    hasFailed: status === 'failed' || (isAdding && links.some((link) => link.status === 'failed')),
    canShowQr: form.ownCode !== '' && form.ownCode.length <= MAX_QR,
    toggleQr: () => change({ isQrShown: !form.isQrShown }),

    chooseMode: (chosen: DirectConnectMode) => {
      // Without this, pressing the current mode would reset the engine and void an invite that may
      // already have been sent.
      if (chosen === form.mode) return;
      directConnect.resetDirectConnect();
      change({ ...blankForm, mode: chosen });
    },

    createInvite: () =>
      run('invite', text('Could not create invite'), async () => {
        // Lets go of an earlier invite's link before the new one is made. Unlike a reset, it
        // leaves open links alone, so a mesh survives while it grows.
        directConnect.dropUnopenedLinks();
        return {
          ownCode: await directConnect.createInvite(mode),
          ownKind: 'invite',
          isQrShown: false,
          notice: text(
            'Send your invite. They paste it here, send their reply back, and you paste that reply below.',
          ),
        };
      }),

    usePeerCode: () =>
      run('peer', text('Could not use peer code'), () =>
        answerCode(form.peerCode, form.ownKind === 'invite' ? form.ownCode : '', isAdding),
      ),

    writePeerCode: (peerCode: string) =>
      change({ peerCode: peerCode.slice(0, MAX_CODE), error: '', notice: '' }),

    paste: async () => {
      // Covers a refused permission as well as a browser that offers no clipboard here, since
      // reading from undefined throws inside the try too.
      try {
        const pasted = await navigator.clipboard.readText();
        change({ peerCode: pasted.slice(0, MAX_CODE), error: '', notice: '' });
      } catch {
        change({
          error: text('Tap the peer-code field and paste using your device’s Paste action.'),
        });
      }
    },

    copy: async (field: HTMLTextAreaElement | null) => {
      try {
        await navigator.clipboard.writeText(form.ownCode);
      } catch {
        // The older copy command takes the current selection, so the field has to be focused and
        // selected first. If that fails as well, the selection stays for the user to copy.
        field?.focus();
        field?.select();
        if (!document.execCommand('copy')) {
          change({
            error: text('Your code is selected. Use your device’s Copy action to share it.'),
          });
          return;
        }
      }
      toast.success('Code copied');
    },

    // The form is blanked so that the reply from the last pairing does not pass for a code meant
    // for the new neighbor.
    addNeighbor: () => {
      directConnect.dropUnopenedLinks();
      change(blankForm);
      setAdding(true);
    },

    backToChat: () => {
      directConnect.dropUnopenedLinks();
      setAdding(false);
    },

    disconnect: () => {
      directConnect.resetDirectConnect();
      change(blankForm);
      setAdding(false);
    },
  };
}

export type Pairing = ReturnType<typeof usePairing>;
