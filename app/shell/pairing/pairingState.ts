import type { Dispatch } from 'react';
import type { PairLink } from '~/core/pairing/pair/pair';
import type { ServerClaim } from '~/core/pairing/pair/storeAnswer';
import type { JoinWait, PairAsk } from '~/core/pairing/pair/waits';
import type { Id } from '~/lib/data/fields';
import type { RelayRequest } from './relay/relayRequest';

/** What the pairing page shows and holds while it is open. */
export interface PairingState {
  /** The fields of the form. */
  server: string;
  link: string;
  code: string;
  /** The link that filled the form. */
  opened?: PairLink;
  busy: boolean;
  error: string;
  status: string;
  /** Set on success: where to navigate, and after what delay. */
  leaving?: { to: string; afterMs: number };
  /** The new server says that it is another paired one, and the user has not yet said whether it is. */
  claim?: ServerClaim;

  /** A sign-in that an administrator must approve, and how the last one ended. */
  join: JoinWait | null;
  joinEnded: string;

  /** The request for a phone's approval, through the relay or directly to a server, and how the last one ended. */
  relay: RelayRequest | null;
  ask: PairAsk | null;
  askEnded: string;
}

type Fields = Partial<Pick<PairingState, 'server' | 'link' | 'code'>>;

export type PairingStep =
  | { type: 'write'; fields: Fields }
  | { type: 'begun' }
  | { type: 'stopped' }
  | { type: 'failed'; error: string }
  | { type: 'paired'; status: string; to: string; afterMs: number; claim?: ServerClaim }
  | { type: 'claimRefused' }
  | { type: 'joining'; join: JoinWait }
  | { type: 'joinOver'; join: JoinWait; why: string }
  | { type: 'asking'; relay?: RelayRequest; ask?: PairAsk }
  | { type: 'askOver'; request?: { id: Id }; why: string };

/** The pairing page's reducer. */
export function pairingStep(state: PairingState, step: PairingStep): PairingState {
  switch (step.type) {
    case 'write':
      return { ...state, ...step.fields };
    case 'begun':
      return { ...state, busy: true, error: '' };
    case 'stopped':
      return { ...state, busy: false };
    case 'failed':
      return { ...state, busy: false, error: step.error };
    case 'paired': {
      const { status, to, afterMs, claim } = step;
      return { ...state, busy: false, error: '', status, leaving: { to, afterMs }, claim, join: null };
    }
    case 'claimRefused':
      return { ...state, claim: undefined };
    case 'joining':
      return { ...state, busy: false, error: '', join: step.join, joinEnded: '' };
    case 'joinOver':
      if (state.join?.id !== step.join.id) return state;
      return { ...state, join: null, joinEnded: step.why, server: step.join.base };
    case 'asking': {
      const { relay = null, ask = null } = step;
      const server = state.ask?.base ?? state.server;
      return { ...state, busy: false, error: '', relay, ask, askEnded: '', server };
    }
    case 'askOver': {
      const { request, why } = step;
      const shown = state.relay ?? state.ask;
      if (request && request.id !== shown?.id) return state;
      const server = state.ask?.base ?? state.server;
      return { ...state, busy: false, error: '', relay: null, ask: null, askEnded: why, server };
    }
  }
}

/** What every pairing flow depends on. */
export interface PairingDeps {
  state: PairingState;
  update: Dispatch<PairingStep>;
  /** The server is added, and the current one stays current. */
  adding: boolean;
  /** The page was opened from the demo. */
  demo: boolean;
}
