/*
 * Drives the real dialog in a browser and pairs it with further engines that run in the same page.
 * The dialog works on the shared directConnect and useDirectConnectStore, while a peer from
 * openPeer has a store of its own, so the two ends stay apart. A test plays the courier: it reads
 * a code from one side, hands it to the other and brings the reply back. Engine and store are
 * shared by the whole module, so they have to be reset after a test, or its links and messages
 * would show up in the next.
 */
import '@/appearance/styles.css';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { createStore } from 'zustand/vanilla';
import { directConnectState, useDirectConnectStore } from '@/calls/direct/directConnectStore';
import { DirectConnect, directConnect } from '@/calls/direct/engine/directConnect';
import { findBarriers } from '@/testing/findBarriers';
import { DirectConnectModal } from './DirectConnectModal';

const peers: DirectConnect[] = [];
const openPeer = () => {
  const peer = new DirectConnect(createStore(directConnectState));
  peers.push(peer);
  return peer;
};

afterEach(() => {
  // Comes first, so that the resets below meet the real browser functions even when a test failed
  // before its own mockRestore.
  vi.restoreAllMocks();
  // splice(0) empties the list while handing over its peers, so none of them is reset again after
  // a later test.
  for (const engine of [directConnect, ...peers.splice(0)]) engine.resetDirectConnect();
  useDirectConnectStore.getState().clear();
});

const openDialog = () => render(<DirectConnectModal open onClose={() => undefined} />);
const button = (name: string) => page.getByRole('button', { name });
/**
 * The title follows the kind of code, so asking for 'Your reply code' also checks that the dialog
 * answered an invite.
 */
const ownCode = (title = 'Your invite code') => page.getByRole('textbox', { name: title });
const peerCode = () => page.getByRole('textbox', { name: 'Peer code' });

async function useCode(code: string) {
  await peerCode().fill(code);
  await button('Use peer code').click();
}

/**
 * Codes are made asynchronously, hence the wait. A field that is already filled passes at once, so
 * a caller who expects a newer code has to wait for another sign first.
 */
async function readCode(field: ReturnType<typeof ownCode>): Promise<string> {
  await expect.element(field).not.toHaveValue('');
  return (field.element() as HTMLTextAreaElement).value;
}

test('another mode throws the invite away, the same one keeps it', async () => {
  await openDialog();
  await button('Create invite').click();
  const invite = await readCode(ownCode());
  // The form starts in this mode, so chooseMode returns early and the engine is not reset.
  await button('Same network').click();
  await expect.element(ownCode()).toHaveValue(invite);
  await button('Show QR').click();
  expect(await findBarriers()).toEqual([]);

  // The line break shows that a pasted code is trimmed before it is compared with the own invite.
  await useCode(`${invite}\n`);
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('That is your own invite. Paste the other device’s code.');
  // With its first nine characters gone the code has no known type, which is refused before the
  // comparison with the own invite.
  await useCode(invite.slice(9));
  await expect.element(page.getByRole('alert')).toHaveTextContent('This code is incomplete');

  await button('Offline mesh').click();
  await expect.element(ownCode()).toHaveValue('');
  await expect.element(peerCode()).toHaveValue('');
  expect(useDirectConnectStore.getState().links).toEqual([]);
});

test('a mesh grows by mesh invites alone, and the chat comes back with the new neighbor', async () => {
  await openDialog();
  const first = openPeer();
  await useCode(await first.createInvite('mesh'));
  await first.applyReply(await readCode(ownCode('Your reply code')));
  await button('Add neighbor').click();

  // The refusal comes before acceptInvite, so the link to the first peer is left as it was.
  await useCode(await openPeer().createInvite('lan'));
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('Use an offline mesh invite to add a neighbor to this cluster.');

  // The roles are swapped now: the dialog invites and the peer answers. "Add neighbor" has emptied
  // the field, so readCode cannot pick up the earlier reply.
  await button('Create invite').click();
  const second = openPeer();
  await useCode(await second.acceptInvite(await readCode(ownCode())));
  await expect.element(page.getByText('2 neighbors · offline mesh')).toBeVisible();
  // Nothing has been said yet, so no message is among these list items.
  await expect.poll(() => page.getByRole('listitem').all()).toHaveLength(2);
  second.resetDirectConnect();
  await expect.poll(() => page.getByRole('listitem').all()).toHaveLength(1);
});

test('what could not be sent stays in the field', async () => {
  await openDialog();
  const peer = openPeer();
  await useCode(await peer.createInvite());
  await peer.applyReply(await readCode(ownCode('Your reply code')));
  const field = page.getByRole('textbox', { name: 'Direct message' });
  await field.fill('Are you there?');
  // Replaced on the prototype, because the test has no hold of the channel that the engine opened.
  const send = vi.spyOn(RTCDataChannel.prototype, 'send').mockImplementation(() => {
    throw new DOMException('The queue is full', 'OperationError');
  });
  await userEvent.keyboard('{Enter}');
  await expect.element(field).toHaveValue('Are you there?');
  send.mockRestore();
  await button('Send').click();
  await expect.element(field).toHaveValue('');
  await expect.element(page.getByRole('log')).toHaveTextContent('Are you there?');
});

test('half a message is there again after the line broke; only a confirmed press clears what was said', async () => {
  await openDialog();
  const meet = async () => {
    const peer = openPeer();
    await useCode(await peer.createInvite());
    // Until then, the field shows the reply of the time before.
    await expect.element(page.getByText(/^Reply ready/)).toBeVisible();
    await peer.applyReply(await readCode(ownCode('Your reply code')));
    return peer;
  };
  const peer = await meet();
  const field = page.getByRole('textbox', { name: 'Direct message' });
  await field.fill('Here I am');
  await userEvent.keyboard('{Enter}');
  // Left unsent on purpose: this draft has to outlast the chat, which gives way to the form when
  // the peer goes.
  await field.fill('At the old');
  peer.resetDirectConnect();
  await expect.element(peerCode()).toBeVisible();
  await button('Clear history').click();
  await button('Cancel').click();
  await expect.element(page.getByRole('log')).toHaveTextContent('Here I am');
  await button('Clear history').first().click();
  // While the question is open, two buttons bear this name, and the last one confirms.
  await button('Clear history').last().click();
  await expect.element(page.getByRole('log')).not.toBeInTheDocument();
  await meet();
  await expect.element(field).toHaveValue('At the old');
});

test('of many long messages only those near the end are laid out, and the newest one is in view', async () => {
  await openDialog();
  // Writing to the store is enough here: the dialog takes its connected state from there, so no
  // peer is needed.
  const { setStatus, receive } = useDirectConnectStore.getState();
  setStatus('connected');
  await expect.element(page.getByRole('log')).toBeVisible();
  for (let count = 1; count <= 50; count += 1) {
    receive(`${count}`, `${count}${'letters'.repeat(700)}`, count);
    // Gives the page a turn between messages, so that they arrive one by one and not as a single
    // update.
    await new Promise((resolve) => setTimeout(resolve));
  }
  // Without the anchor, 1 would also match the messages 11, 21, 31 and 41.
  const bubble = (count: number) => page.getByText(new RegExp(`^${count}letters`));
  const end = page.getByRole('log').element().getBoundingClientRect().bottom;
  await expect
    .poll(() => Math.abs(bubble(50).element().getBoundingClientRect().bottom - end))
    .toBeLessThan(20);
  expect(bubble(1).element().checkVisibility({ contentVisibilityAuto: true })).toBe(false);
});

test('where the clipboard is closed, the code is copied from its field', async () => {
  await openDialog();
  await button('Create invite').click();
  await readCode(ownCode());
  vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValue(new DOMException('Denied'));
  // Both ways of copying fail now, which leaves the selected text and the message about it.
  const copy = vi.spyOn(document, 'execCommand').mockReturnValue(false);
  await button('Copy code').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Your code is selected.');
  expect(document.activeElement).toBe(ownCode().element());
  expect(copy).toHaveBeenCalledWith('copy');
});
