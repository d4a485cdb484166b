/*
 * Fills the store with a made-up mesh and opens the real dialog on it, so the connected state can
 * be seen without a second device.
 */
import { useState } from 'react';
import { useDirectConnectStore } from '@/calls/direct/directConnectStore';
import { useLanguage } from '@/i18n/translate';
import { DirectConnectModal } from './DirectConnectModal';

const words = {
  en: ['No signal here. Can everybody hear me?', 'Yes, we are at the bridge.', 'Tea is ready ☕'],
  fa: ['آنتن نیست. همه صدای هم را دارید؟', 'بله، ما کنار پل هستیم.', 'چای حاضر است ☕'],
};

/** A mesh of four devices. "Disconnect" leads to the exchange of codes. */
export default function DirectConnectSample() {
  const [question = '', answer = '', news = ''] = words[useLanguage()];
  // An initializer runs during the first render, before the dialog below reads the store, so the
  // chat is there from the start. Clearing first keeps a second run from doubling the messages.
  useState(() => {
    const store = useDirectConnectStore.getState();
    store.clear();
    store.setNetwork('mesh', [
      { id: '7c1e90ab', status: 'connected', verificationCode: '4F2A 91C0 7BD3' },
      { id: 'b05d3e71', status: 'degraded', verificationCode: '08E6 5A1F C492' },
    ]);
    store.setStatus('connected');
    store.receive('1', question, Date.now(), '7c1e90ab');
    store.receive('2', answer, Date.now(), 'b05d3e71');
    // The same words go out twice: 3 is marked as failed and 4 stays on its way, which shows both
    // notes under an own message.
    store.sendLocal('3', news, Date.now());
    store.markFailed('3');
    store.sendLocal('4', news, Date.now());
  });
  return <DirectConnectModal open onClose={() => undefined} />;
}
