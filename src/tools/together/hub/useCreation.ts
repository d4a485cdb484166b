import { useEffect, useRef } from 'react';
import type { CreateTogetherRequest, TogetherKind } from '@/contract/together';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import { requireSession, type Session } from '@/session/session';
import {
  type NewTogetherItem,
  prepareTogetherBody,
} from '@/tools/together/sealing/prepareTogetherBody';
import { togetherApi } from '@/tools/together/togetherApi';
import type { TogetherPlace } from '@/tools/together/togetherPlace';

interface Prepared {
  fingerprint: string;
  session: Session;
  body: CreateTogetherRequest;
}

/** What was typed. The end of an agreement follows from the moment of the press, and is another one each time. */
const fingerprintOf = (form: NewTogetherItem): string =>
  JSON.stringify({ ...form, expiresAt: undefined });

interface Creation {
  userId: number;
  conversation: SendTarget;
  /** Sends the card into the chat. */
  onPost: (kind: TogetherKind, itemId: string) => Promise<boolean>;
  onNavigate: (place: TogetherPlace) => void;
}

/**
 * Creates an item and its card. When the answer gets lost, the next press with the same form sends the same request,
 * from which the server makes no second item.
 */
export function useCreation({ userId, conversation, onPost, onNavigate }: Creation) {
  const prepared = useRef<Prepared>(null);
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);

  return async function create(form: NewTogetherItem): Promise<void> {
    const session = requireSession(userId);
    const fingerprint = fingerprintOf(form);
    const known = prepared.current;
    let body = known?.body;
    if (!body || known?.fingerprint !== fingerprint || known.session !== session) {
      const operationId = crypto.randomUUID();
      body = await prepareTogetherBody(userId, form, conversation, operationId);
      prepared.current = { fingerprint, session, body };
    }
    session.ended.throwIfAborted();
    const { id: itemId } = await togetherApi.create(body);
    if (session.ended.aborted) return;
    const { kind } = form;
    const isPosted = await onPost(kind, itemId).catch(() => false);
    // Whoever has closed the form is elsewhere by now.
    if (isShown.current) onNavigate({ kind, itemId, unshared: !isPosted });
  };
}
