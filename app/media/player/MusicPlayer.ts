import { createContext, use } from 'react';
import {
  fetchMusicState,
  type MediaDownload,
  type MusicAnswer,
  type MusicState,
  sendMusicAction,
} from '~/core/api/media/music';
import { isAwaited, playerPollMs, pressName, showOutput } from '~/core/api/media/musicChanges';
import { type ActionFields, createTransport, SlowAnswer, soon, type Transport } from '~/core/api/media/transport';
import type { AudioOutput } from '~/core/api/speech/audioOutputs';
import { errorText, statusOf } from '~/core/model/apiError';
import type { logSilentTap } from '~/core/native/mediaTrail';
import { translate } from '~/i18n/runtime';
import { type Poller, startPoller } from '~/lib/async/poller';
import { toError } from '~/lib/async/toError';
import { useTicker } from '~/lib/clock';
import { sameJson } from '~/lib/data/records';
import { afterVisible, failureMs, isPageVisible, onPageVisibility } from '~/lib/dom/visibility';
import { createStore, useStore } from '~/lib/store';
import { isPaused, overlayFor, type Playback, positionAt, positioned } from './playback';
import { itemKey, playingVoteKey, type Votes, votedSong, voteKey, votesAfter } from './votes';

/** Between the first poll that fails and the second. */
const freshMs = 4_500;
/** How long the server may take to start what the user has chosen. */
const startMs = 15_000;
const startActions = ['play', 'book', 'radio'];

interface PlayerState extends Playback {
  /** Why the last poll failed. */
  pollError?: Error;
  /** Why something that the user did on the page failed, until it could be read. */
  failure: string;
  /** The position in ms while a seek line is dragged. */
  drag?: number;
  /** The item that was liked here. Its heart stays on, whatever the polls say. */
  likedKey?: string;
  /** What is on its way to the player, by `pressName`. */
  sending?: string;
  /** Until when (ms) something that the user has chosen may start to play. */
  startsBy?: number;
  /** The votes given on this page, by vote key. They are newer than those of a list's rows. */
  votes: ReadonlyMap<string, Votes>;
}

export const isLiked = ({ data, likedKey }: PlayerState) =>
  data !== undefined && (data.verdict === 'like' || likedKey === itemKey(data));

/** Keeps the identity of the fields that did not change, so that a poll re-renders only what reads the others. */
function keepUnchanged(previous: MusicState | undefined, next: MusicState): MusicState {
  const kept = Object.entries(previous ?? {}).filter(([name, value]) => sameJson(value, Reflect.get(next, name)));
  return { ...next, ...Object.fromEntries(kept) };
}

interface Deps {
  fetchState(signal: AbortSignal): Promise<MusicState>;
  sendAction(action: string, fields: ActionFields): Promise<MusicAnswer>;
  logDropped?: typeof logSilentTap;
}

const pageDeps: Deps = { fetchState: fetchMusicState, sendAction: sendMusicAction };

/** Begins a change. What it returns tells of a failure if the page has gone by then. */
type Begin = (tried: string) => (failure: Error) => void;

/** The media page's copy of the server's player: it polls the state and sends the actions. */
export class MusicPlayer {
  readonly state = createStore<PlayerState>({ at: 0, failure: '', votes: new Map() });
  readonly pending: Transport['pending'];
  /** How many open sheets show the failure themselves. */
  readonly failureNotes = createStore(0);
  private readonly transport: Transport;
  private poller: Poller | undefined;
  /** How many actions were sent, and which of them brought the state. */
  private sent = 0;
  private answered = 0;
  private stopFailureTimer = () => {};
  private begin: Begin = () => () => {};

  private readonly deps: Deps;

  constructor(deps: Partial<Deps> = {}) {
    this.deps = { ...pageDeps, ...deps };
    this.transport = createTransport((action, fields) => soon('/music', this.send(action, fields)), deps.logDropped);
    this.pending = this.transport.pending;
  }

  /** Polls while the page is visible. Returns a function that stops it. */
  start(begin = this.begin): () => void {
    this.begin = begin;
    const follow = (visible: boolean) => {
      // Not left to the poller, which would wait for a request that the phone's sleep has cut off.
      this.poller?.stop();
      this.poller = visible ? startPoller(this.poll, playerPollMs) : undefined;
    };
    const unsubscribe = onPageVisibility(follow);
    follow(isPageVisible());
    return () => {
      unsubscribe();
      follow(false);
    };
  }

  /** Polls again at once. */
  readonly refresh = () => this.poller?.runAgain();

  /**
   * Sends an action and adopts the state in its answer, unless a newer action was answered before. That may take a while:
   * a song has to be found first.
   */
  readonly send = (action: string, fields: ActionFields = {}): Promise<MusicAnswer> => {
    this.sent += 1;
    const turn = this.sent;
    this.forgetFailure();
    const sending = pressName(action, fields);
    this.change({ sending });
    this.poller?.restart();
    const adopt = (answer: MusicAnswer) => {
      if (turn > this.answered) this.take(answer);
      this.answered = Math.max(turn, this.answered);
      return answer;
    };
    const answer = this.deps.sendAction(action, fields).then(adopt);
    // What was refused may show in a poll that was answered before.
    answer.then(() => this.poller?.restart(), this.refresh);
    const release = () => this.state.get().sending === sending && this.change({ sending: undefined });
    soon('/music', answer).then(release, release);
    return startActions.includes(action) && !fields.off ? this.expectStart(answer) : answer;
  };

  /** Shows the player as soon as something is to play, so that it doesn't push a list away under the finger later. */
  readonly expectStart = <T>(answer: Promise<T>): Promise<T> => {
    this.change({ startsBy: Date.now() + startMs });
    answer.catch(() => this.change({ startsBy: undefined }));
    return answer;
  };

  /** Adopts a newly chosen output. */
  takeOutput(output: AudioOutput): void {
    const { data } = this.state.get();
    showOutput(output);
    this.poller?.restart();
    if (data) this.change({ data: { ...data, where: { ...output, rooms: data.where?.rooms } } });
  }

  /** Shows why something that the user did failed, until it could be read or the next action is sent. */
  readonly fail = (failure: unknown, words: 'media.failed' | 'media.moveFailed' = 'media.failed') => {
    const isSlow = failure instanceof SlowAnswer;
    const text = isSlow ? failure.message : translate(words, { error: errorText(failure) });
    this.stopFailureTimer();
    this.change({ failure: text });
    this.stopFailureTimer = afterVisible(failureMs, this.forgetFailure);
    if (!isSlow) return;
    failure.answer.then(
      () => this.state.get().failure === text && this.forgetFailure(),
      (late) => statusOf(late) === 0 || this.fail(late, words),
    );
  };

  readonly forgetFailure = () => {
    this.stopFailureTimer();
    this.change({ failure: '' });
  };

  /**
   * Runs something else that the user asked for, and shows why it failed. Resolves to whether it succeeded. `tried` names
   * a change, of whose failure the user is told after they have left the page, too; what only plays has none.
   */
  readonly attempt = async (
    job: () => Promise<unknown>,
    tried?: string,
    words?: 'media.moveFailed',
  ): Promise<boolean> => {
    this.forgetFailure();
    const tellLate = tried ? this.begin(tried) : undefined;
    try {
      await job();
      return true;
    } catch (failure) {
      this.fail(failure, words);
      tellLate?.(toError(failure));
      return false;
    }
  };

  readonly setDrag = (drag: number | undefined) => this.change({ drag });

  /** Sends an action, unless another is pending. Shows a failure itself, and resolves to whether it succeeded. */
  readonly act = async (action: string, fields: ActionFields = {}): Promise<boolean> => {
    const before = this.state.get();
    const overlay = overlayFor(before, action, fields, Date.now());
    if (this.transport.accepts(action)) this.change({ overlay });
    const song = before.data && votedSong(action, before.data);
    const tellLate = song && this.begin(before.data?.now?.title || before.data?.now?.uri || '');
    try {
      const answer = await this.transport.send(action, { ...song, ...fields });
      if (!answer) return false;
      const votes = votesAfter(action, fields, before.data, answer);
      // A dislike may skip to the next song, so the vote belongs to what played at the tap.
      const key = song?.uri ? voteKey(song.uri, song.start) : before.data && playingVoteKey(before.data);
      if (votes && key) this.learnVotes(key, votes, before.data);
      return true;
    } catch (failure) {
      this.fail(failure);
      tellLate?.(toError(failure));
      return false;
    } finally {
      // A newer action has an overlay of its own.
      if (this.state.get().overlay === overlay) this.change({ overlay: undefined });
    }
  };

  /** Records votes, wherever on the page they were given. */
  learnVotes(key: string, votes: Votes, playing = this.state.get().data): void {
    const known = this.state.get().votes;
    this.change({ votes: new Map(known).set(key, { ...known.get(key), ...votes }) });
    if (playing && key === playingVoteKey(playing) && votes.liked !== undefined) {
      this.change({ likedKey: votes.liked ? itemKey(playing) : undefined });
    }
  }

  /** Stops holding the heart on for a song, so that it follows the server again. */
  forgetLike(key: string, playing = this.state.get().data): void {
    if (playing && key === playingVoteKey(playing)) this.change({ likedKey: undefined });
  }

  private change(fields: Partial<PlayerState>): void {
    this.state.set((state) => ({ ...state, ...fields }));
  }

  private take(data: MusicState): void {
    const { data: known, startsBy = 0 } = this.state.get();
    const at = Date.now();
    const isStarting = !positioned(data) && at < startsBy;
    this.change({
      data: keepUnchanged(known, data),
      at,
      pollError: undefined,
      startsBy: isStarting ? startsBy : undefined,
    });
  }

  private readonly poll = async (signal: AbortSignal): Promise<void> => {
    const fail = (failure: unknown) => {
      // One lost answer says nothing about the player, and its message would push the page down for three seconds.
      const isFresh = Math.abs(Date.now() - this.state.get().at) < freshMs;
      if (!signal.aborted && !isFresh) this.change({ pollError: toError(failure) });
    };
    try {
      const answer = this.deps.fetchState(signal);
      // The page waits for the first answer, and must not do so in silence.
      if (!this.state.get().data) soon('/music', answer).catch(fail);
      const data = await answer;
      if (!signal.aborted) this.take(data);
    } catch (failure) {
      fail(failure);
    }
  };
}

const tickMs = 500;
const noDownloads: MediaDownload[] = [];

export const PlayerContext = createContext<MusicPlayer | null>(null);

/** The media page's player. It keeps its identity; read its state with the hooks below. */
export function usePlayer(): MusicPlayer {
  const player = use(PlayerContext);
  if (!player) throw new Error('usePlayer needs the media page around it');
  return player;
}

export const usePlayerState = <T>(pick: (state: PlayerState) => T): T => useStore(usePlayer().state, pick);

/** One piece of the server's state; undefined before the first answer. */
export const useMusic = <T>(pick: (data: MusicState) => T): T | undefined =>
  usePlayerState(({ data }) => data && pick(data));

/** Returns a test for what was pressed, until the player reports it. */
export function useUnderWay() {
  const sending = usePlayerState((state) => state.sending);
  const awaits = useMusic((data) => data.awaits);
  return (action: string, fields?: ActionFields) =>
    pressName(action, fields) === sending || isAwaited({ awaits }, action, fields);
}

/** Whether an action waits for its answer. Every key that sends one is disabled meanwhile. */
export const usePlayerBusy = () => useStore(usePlayer().pending, Boolean);

export const useMediaDownloads = () => useMusic(({ downloads }) => downloads) ?? noDownloads;
export const useMediaRefresh = () => usePlayer().refresh;

/** The wall clock in ms, renewed twice a second while active. */
export const useTickClock = (active: boolean) => useTicker(active, tickMs);

/** The shown position in ms. The caller re-renders twice a second while something plays, so keep it small. */
export function usePosition(): number | undefined {
  const state = useStore(usePlayer().state);
  const time = useTickClock(positioned(state.data) !== undefined && !isPaused(state));
  return state.drag ?? positionAt(state, time);
}
