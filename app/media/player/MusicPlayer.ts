import { fetchMusicState, type MusicAnswer, type MusicState } from '~/core/api/media/music';
import type { AudioOutput } from '~/core/api/speech/audioOutputs';
import { type ActionFields, createTransport, type Transport } from '~/core/music/transport';
import { errorText } from '~/core/net/apiError';
import { translate } from '~/i18n/runtime';
import { startPoller } from '~/lib/async/poller';
import { sameJson } from '~/lib/data/records';
import { isPageVisible, onPageVisibility } from '~/lib/dom/visibility';
import { createStore } from '~/lib/store';
import { overlayFor, type Playback } from './playback';
import { itemKey, playingVoteKey, type Votes, votesAfter } from './votes';

const pollMs = 3_000;

export interface PlayerState extends Playback {
  /** Why the last poll or action failed; empty otherwise. */
  error: string;
  /** The position in ms while a seek line is dragged. */
  drag?: number;
  /** The item that was liked here. Its heart stays on, whatever the polls say. */
  likedKey?: string;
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
  transport: Transport;
}

/** The media page's copy of the server's player: it polls the state and sends the actions. */
export class MusicPlayer {
  readonly state = createStore<PlayerState>({ at: 0, error: '', votes: new Map() });
  readonly pending: Transport['pending'];
  private stopLoop: (() => void) | undefined;
  /** Something failed while the page was hidden, so nobody has seen the error line yet. */
  private failedUnseen = false;

  constructor(private readonly deps: Deps = { fetchState: fetchMusicState, transport: createTransport() }) {
    this.pending = deps.transport.pending;
  }

  /** Polls while the page is visible. Returns a function that stops it. */
  start(): () => void {
    const follow = (visible: boolean) => (visible ? this.startLoop() : this.endLoop());
    const unsubscribe = onPageVisibility(follow);
    follow(isPageVisible());
    return () => {
      unsubscribe();
      this.endLoop();
    };
  }

  /** Polls again at once. */
  readonly refresh = () => {
    if (this.stopLoop) this.startLoop();
  };

  /** Adopts a state that the server answered with. */
  readonly take = (data: MusicState) =>
    this.change({ data: keepUnchanged(this.state.get().data, data), at: Date.now(), error: '' });

  /** Adopts a newly chosen output, whose record says nothing of the house speakers. */
  takeOutput(output: AudioOutput): void {
    const { data } = this.state.get();
    if (data) this.change({ data: { ...data, where: { ...output, rooms: data.where?.rooms } }, error: '' });
  }

  readonly setError = (error: string) => this.change({ error });

  /** Shows a failure in the page's error line. */
  readonly fail = (failure: unknown) => {
    this.failedUnseen = !isPageVisible();
    this.setError(translate('media.failed', { error: errorText(failure) }));
  };

  readonly setDrag = (drag: number | undefined) => this.change({ drag });

  /** Sends an action, unless another is pending. Shows a failure itself, and resolves to whether it succeeded. */
  readonly act = async (action: string, fields: ActionFields = {}): Promise<boolean> => {
    const before = this.state.get();
    if (!this.pending.get()) this.change({ overlay: overlayFor(before, action, fields, Date.now()) });
    let answer: MusicAnswer | undefined;
    try {
      answer = await this.deps.transport.send(action, fields);
    } catch (failure) {
      this.change({ overlay: undefined });
      this.fail(failure);
    }
    if (!answer) return false;
    this.take(answer);
    this.change({ overlay: undefined });
    const votes = votesAfter(action, answer);
    // A dislike may skip to the next song, so the vote belongs to what played at the tap.
    if (votes && before.data) this.learnVotes(playingVoteKey(before.data), votes, before.data);
    return true;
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
  forgetLike(key: string): void {
    const { data } = this.state.get();
    if (data && key === playingVoteKey(data)) this.change({ likedKey: undefined });
  }

  private change(fields: Partial<PlayerState>): void {
    this.state.set((state) => ({ ...state, ...fields }));
  }

  /** The poll that goes out when the page shows again leaves an unseen failure on screen until the next one. */
  private takePolled(data: MusicState): void {
    const { error } = this.state.get();
    this.take(data);
    if (this.failedUnseen) this.setError(error);
    this.failedUnseen = false;
  }

  private startLoop(): void {
    this.endLoop();
    const poll = (signal: AbortSignal) =>
      this.deps.fetchState(signal).then(
        (data) => signal.aborted || this.takePolled(data),
        (failure) => signal.aborted || this.setError(errorText(failure)),
      );
    this.stopLoop = startPoller(poll, () => pollMs).stop;
  }

  private endLoop(): void {
    this.stopLoop?.();
    this.stopLoop = undefined;
  }
}
