import { fetchSentences } from '~/core/api/speech/speech';
import { serverStore } from '~/core/pairing/serverStore';
import { fetchConversationLog } from '~/core/thread/log';
import { readMessages, type Spoken } from '~/core/thread/messageTypes';
import type { Id } from '~/lib/data/fields';
import { sleep } from '~/lib/time';
import { isSameTime, type ReplyReference } from '~/speech/player/steps/stepTargets';
import { markUnheard } from '~/speech/store/heard/heardMarks';
import { speech } from '~/speech/store/speech';
import type { FinishedReply } from '~/speech/store/speechState';

const logLimit = 30;
/** Back presses this close together walk back through a replayed reply. */
const chainMs = 4_000;
const lookupTries = 4;
const lookupPauseMs = 700;

/** A spoken reply's id and the index of its last sentence. */
interface ResolvedReply {
  id: Id;
  last: number;
}

async function spokenInLog(session: string): Promise<Spoken[]> {
  const log = await fetchConversationLog(session, undefined, { limit: logLimit });
  return readMessages(log.messages).flatMap(({ spoken }) => (spoken?.id === undefined ? [] : [spoken]));
}

async function resolveFinishedReply({ session, turn }: FinishedReply): Promise<ResolvedReply | null> {
  try {
    const logged = turn?.id === undefined && session ? await spokenInLog(session) : [];
    const id = turn?.id ?? (logged.find(({ at }) => isSameTime(at, turn?.at)) ?? logged.at(-1))?.id;
    if (id === undefined) return null;
    const { sentences } = await fetchSentences(id);
    return { id, last: Math.max(0, sentences.length - 1) };
  } catch {
    return null;
  }
}

const lookup = serverStore<{ endedAt: number; result: Promise<ResolvedReply | null> } | null>(null);

/** Looks a finished reply up once; call it early, so that the first press is quick. A miss is asked for again. */
export async function lookUpFinished(reply: FinishedReply): Promise<ResolvedReply | null> {
  const cached = lookup.get();
  if (cached?.endedAt === reply.endedAt) return cached.result;
  const started = { endedAt: reply.endedAt, result: resolveFinishedReply(reply) };
  lookup.set(started);
  const resolved = await started.result;
  if (!resolved && lookup.get() === started) lookup.set(null);
  return resolved;
}

const lastStep = serverStore<{ id: Id; sentence: number; at: number } | null>(null);

export const endReplayChain = () => lastStep.set(null);

function chainedStep() {
  const step = lastStep.get();
  return step && Date.now() - step.at < chainMs ? step : null;
}

function replayFrom(id: Id, index: number): void {
  const sentence = Math.max(0, index);
  lastStep.set({ id, sentence, at: Date.now() });
  void speech.replayId(id, sentence);
}

/** Replays a finished reply's last sentence, and one earlier with each quick press. Failing that, a thread's latest. */
export async function replayLastSentence(reply: FinishedReply | null, fallbackSession?: string): Promise<void> {
  const resolved = reply && (await lookUpFinished(reply));
  if (!resolved) return speech.replayLatest(fallbackSession);
  const step = chainedStep();
  replayFrom(resolved.id, step?.id === resolved.id ? step.sentence - 1 : resolved.last);
}

/** One sentence back: in the reply that was just replayed from its end, else in the one being read. */
export function backASentence(): void {
  const step = chainedStep();
  if (step) replayFrom(step.id, step.sentence - 1);
  else void speech.ctl('skip-');
}

/** Marks a reply unheard that was just stopped. An older server names it only in the log, and a moment later. */
export async function markTurnUnheard({ session, turn }: ReplyReference, done: () => void): Promise<void> {
  let id = turn?.id;
  for (let tries = 0; id === undefined && session && turn && tries < lookupTries; tries++) {
    if (tries > 0) await sleep(lookupPauseMs);
    const logged = await spokenInLog(session).catch(() => []);
    id = logged.find(({ at }) => isSameTime(at, turn.at))?.id;
  }
  if (id === undefined) done();
  else await markUnheard([id], done);
}
