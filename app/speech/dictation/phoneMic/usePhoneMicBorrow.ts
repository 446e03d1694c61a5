import { useEffect, useState } from 'react';
import { useNavigate } from 'react-router';
import { toServer } from '~/core/api/call';
import { askPhoneMic, cancelMicAsk, fetchMicAsk } from '~/core/api/speech/micAsk';
import { threadPath } from '~/core/links/threadPath';
import { canBorrowMic } from '~/core/native/speech/listen';
import { threadServer } from '~/core/net/routing/threadServers';
import { useStore } from '~/lib/store';
import { systemClock } from '~/lib/time';
import { PhoneMicAsk, type PhoneMicState } from './PhoneMicAsk';

export interface PhoneMicBorrow extends PhoneMicState, Pick<PhoneMicAsk, 'ask' | 'cancel' | 'dismiss'> {
  /** This device asks the phone to listen, and does not listen itself. */
  borrow: boolean;
  /** False until the device has said whether it borrows. */
  isKnown: boolean;
}

const toServerOf = (session = '') => toServer(threadServer(session));

/**
 * Lets a device without a microphone have the user speak on their phone. `lastOwnMessageId` is the id of the newest message
 * that the user wrote in this conversation (not one from a peer), empty when there is none.
 */
export function usePhoneMicBorrow(session: string | undefined, lastOwnMessageId: string): PhoneMicBorrow {
  const navigate = useNavigate();
  const [request] = useState(
    () => new PhoneMicAsk({ clock: systemClock, askPhoneMic, fetchMicAsk, cancelMicAsk, toServerOf }),
  );
  const [borrow, setBorrow] = useState<boolean>();

  useEffect(() => void canBorrowMic().then(setBorrow), []);
  useEffect(() => request.close, [request]);
  useEffect(() => {
    request.follow({ session, lastOwnMessageId, openChat: (chat) => void navigate(threadPath(chat)) });
  }, [request, session, lastOwnMessageId, navigate]);

  const { ask, cancel, dismiss } = request;
  return { ...useStore(request.state), borrow: borrow ?? false, isKnown: borrow !== undefined, ask, cancel, dismiss };
}
