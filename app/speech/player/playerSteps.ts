import { useEffect } from 'react';
import { fetchRecentSpeech, type RecentReply, sendUpNextAction } from '~/core/api/speech/speech';
import { useFeature } from '~/core/net/features/featureHooks';
import { serverStore } from '~/core/servers/serverStore';
import { type Translate, translate, useTranslate } from '~/i18n/runtime';
import type { Id } from '~/lib/data/fields';
import { useStore } from '~/lib/store';
import { askVoice } from '~/speech/output/browserVoice';
import { beginSpeechChange, replayOnServer, replyServer, speech } from '~/speech/store/speech';
import { useSpeech } from '~/speech/store/useSpeech';
import {
  isReply,
  type ReplyReference,
  referenceTo,
  replyAfter,
  replyBefore,
  speechMoment,
  threadBefore,
} from './stepTargets';

const recentLimit = 50;
const jumpHoldMs = 5_000;

/** The replies read lately on a server, as of a speech moment. */
const recent = serverStore<{ server?: string; moment?: string; items?: RecentReply[] }>({});

async function loadRecent(server: string, moment: string): Promise<void> {
  const known = recent.get();
  if (known.server === server && known.moment === moment) return;
  const loading = { server, moment, items: known.server === server ? known.items : undefined };
  recent.set(loading);
  const items = await fetchRecentSpeech(server, recentLimit).catch(() => null);
  if (items && recent.get() === loading) recent.set({ server, moment, items });
}

/** The replies read lately, newest first, loaded once per speech moment for all step keys. */
function useRecentSpeechCache(): RecentReply[] | undefined {
  const server = useSpeech(replyServer);
  const enabled = useFeature('speech_recent', server);
  const moment = useSpeech(speechMoment);
  useEffect(() => {
    if (enabled) void loadRecent(server, moment);
  }, [enabled, server, moment]);
  return useStore(recent, ({ items }) => (enabled ? items : undefined));
}

/** Somewhere a player's key can go. */
export interface PlayerStep {
  label: string;
  run: () => void;
  testId: string;
  reply?: Id;
  /** The title of the thread it goes to. */
  title?: string;
}

/** A thread's name in the player's lists and keys. */
export const replyTitle = (t: Translate, { title }: { title: string }) => title || t('speech.recentUntitled');

/** The reply the player stands at. With `orKept`, also one that ended long ago on the server of the recent replies. */
function useReference(orKept: boolean): ReplyReference | null {
  const reading = useSpeech(({ now }) => now?.live === true && !now.thinking);
  const session = useSpeech(({ now }) => now?.session ?? '');
  const turn = useSpeech(({ now }) => now?.turn);
  const ended = useSpeech((state) => {
    const { finished, kept } = state;
    return finished ?? (orKept && kept?.server === replyServer(state) ? kept : null);
  });
  return reading ? { session, turn } : ended;
}

const resumeReply = ({ server, id, resume }: RecentReply) => replayOnServer(server, id, resume?.sentence);

const replay = ({ server, id }: RecentReply) => void speech.leaving.ifStillShown(() => replayOnServer(server, id));
const resume = (reply: RecentReply) => void speech.leaving.ifStillShown(() => resumeReply(reply));

/** The target of the last step back, until the server reports it. Quick presses walk on from there. */
const jump = serverStore<RecentReply | null>(null);
let jumpTimer: ReturnType<typeof setTimeout> | undefined;
/** Resolves to null if the last step back had no effect. */
let lastJump: Promise<unknown> = Promise.resolve();

function jumpBackTo(reply: RecentReply): void {
  const isFirst = jump.get() === null;
  jump.set(reply);
  clearTimeout(jumpTimer);
  jumpTimer = setTimeout(() => jump.set(null), jumpHoldMs);
  const go = () => resumeReply(reply);
  lastJump = isFirst ? speech.leaving.ifStillShown(go) : lastJump.then((went) => went && go());
  void lastJump.then((went) => went || jump.set(null));
}

/** Back to the reply before. */
function useStepBack(): PlayerStep | undefined {
  const t = useTranslate();
  const list = useRecentSpeechCache();
  const reference = useReference(false);
  const held = useStore(jump);
  const arrived = held !== null && reference !== null && isReply(held, reference);
  useEffect(() => {
    if (arrived) jump.set(null);
  }, [arrived]);

  if (!list || !reference) return undefined;
  const target = replyBefore(list, held && list.some(({ id }) => id === held.id) ? referenceTo(held) : reference);
  if (!target) return undefined;
  const label = t('speech.stepBack', { title: replyTitle(t, target) });
  return { label, testId: 'step-back', reply: target.id, run: () => jumpBackTo(target) };
}

/** On to the reply that was read next. */
function useStepAfter(): PlayerStep | undefined {
  const t = useTranslate();
  const list = useRecentSpeechCache();
  const reference = useReference(true);
  const target = list && reference && replyAfter(list, reference);
  if (!target) return undefined;
  const label = t('common.labelled', { label: t('speech.nextTurn'), value: replyTitle(t, target) });
  return { label, testId: 'step-after', reply: target.id, run: () => replay(target) };
}

/** Back to the thread that spoke before, where it stopped. */
export function useThreadBack(): PlayerStep | undefined {
  const t = useTranslate();
  const list = useRecentSpeechCache();
  const reference = useReference(true);
  const target = list && reference && threadBefore(list, reference);
  if (!target) return undefined;
  const title = replyTitle(t, target);
  const label = t('speech.stepBack', { title });
  return { label, title, testId: 'thread-back', reply: target.id, run: () => resume(target) };
}

/** From a song back to the reply: `show` brings the one being read into view; else the last one is replayed. */
export function useSongBackToReply({ show }: { show?: () => void }): PlayerStep | undefined {
  const t = useTranslate();
  const list = useRecentSpeechCache();
  const reading = useSpeech(({ now }) => now?.live === true && !now.thinking);
  const finishedId = useSpeech(({ finished }) => finished?.turn?.id);
  const testId = 'song-back-to-reply';
  if (reading) return show && { label: t('song.backToReply'), testId, run: show };
  const target = list?.find(({ id }) => id === finishedId) ?? list?.[0];
  if (!target) return undefined;
  const label = t('song.stepReplay', { title: replyTitle(t, target) });
  return { label, testId, reply: target.id, run: () => replay(target) };
}

/** Plays or removes a thread that waits on a server. */
export async function changeUpNext(server: string, session: string, action: 'play' | 'remove'): Promise<void> {
  const fail = action === 'remove' ? beginSpeechChange(translate('speech.upNext')) : speech.fail;
  const answer = await sendUpNextAction(session, action, server).catch(fail);
  if (answer && action === 'play') askVoice(server);
  speech.refresh();
}

/** On to the first thread of Up next. */
export function useStepNext(): PlayerStep | undefined {
  const t = useTranslate();
  const target = useSpeech(({ now }) => now?.up_next[0]);
  const server = useSpeech(({ now }) => now?.server ?? '');
  if (!target) return undefined;
  const title = replyTitle(t, target);
  const label = t('speech.stepNext', { title });
  const run = () => void speech.leaving.ifStillShown(() => changeUpNext(server, target.session, 'play'));
  return { label, title, testId: 'step-next', run };
}

/** Where a player's first key leads from the first sentence, and its last key once the reply has ended. */
export function useStepsBeyondReply(inFirstSentence: boolean) {
  const live = useSpeech(({ now }) => now?.live === true);
  const back = useStepBack();
  const after = useStepAfter();
  const next = useStepNext();
  return { earlier: live && inFirstSentence ? back : undefined, onward: live ? undefined : (after ?? next) };
}
