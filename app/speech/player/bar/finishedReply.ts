import { fetchConversationLog } from '~/core/api/conversations/log';
import { fetchSentences } from '~/core/api/speech/speech';
import { readMessages, type Spoken } from '~/core/model/messageTypes';
import { toServer } from '~/core/net/call';
import { serverStore } from '~/core/servers/serverStore';
import type { FinishedReply, SpeechRecord } from '~/core/speech/speechState';
import type { Id } from '~/lib/data/fields';
import { sleep } from '~/lib/time';
import { isSameTime, speechMoment } from '~/speech/player/stepTargets';
import { markUnheard } from '~/speech/store/heardMarks';
import { replayOnServer, speech } from '~/speech/store/speech';

const logLimit = 30;
/** Back presses this close together walk back through a replayed reply. */
const chainMs = 4_000;
const lookupTries = 4;
const lookupPauseMs = 700;

/** A spoken reply's server, its id there and the index of its last sentence. */
interface ResolvedReply {
  server: string;
  id: Id;
  last: number;
}

async function spokenInLog({ session, server }: Pick<FinishedReply, 'session' | 'server'>): Promise<Spoken[]> {
  const log = await fetchConversationLog(session, toServer(server), { limit: logLimit });
  return readMessages(log.messages).flatMap(({ spoken }) => (spoken?.id === undefined ? [] : [spoken]));
}

async function resolveFinishedReply(reply: FinishedReply): Promise<ResolvedReply | null> {
  const { session, turn, server } = reply;
  try {
    const logged = turn?.id === undefined && session ? await spokenInLog(reply) : [];
    const id = turn?.id ?? (logged.find(({ at }) => isSameTime(at, turn?.at)) ?? logged.at(-1))?.id;
    if (id === undefined) return null;
    const { sentences } = await fetchSentences(id, server);
    return { server, id, last: Math.max(0, sentences.length - 1) };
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

const lastStep = serverStore<{ server: string; id: Id; sentence: number; at: number } | null>(null);

export const endReplayChain = () => lastStep.set(null);

function chainedStep() {
  const step = lastStep.get();
  return step && Date.now() - step.at < chainMs ? step : null;
}

function replayFrom({ server, id }: Omit<ResolvedReply, 'last'>, index: number): void {
  const sentence = Math.max(0, index);
  lastStep.set({ server, id, sentence, at: Date.now() });
  void replayOnServer(server, id, sentence);
}

/** Replays a finished reply's last sentence, and one earlier with each quick press. Failing that, a thread's latest. */
export async function replayLastSentence(reply: FinishedReply | null, fallbackSession?: string): Promise<void> {
  const moment = speechMoment(speech.state.get());
  const resolved = reply && (await lookUpFinished(reply));
  if (speechMoment(speech.state.get()) !== moment) return;
  const replay = async () => {
    if (!resolved) return speech.replayLatest(fallbackSession);
    const step = chainedStep();
    replayFrom(resolved, step?.id === resolved.id ? step.sentence - 1 : resolved.last);
  };
  // The first press would break off a reply that has just begun.
  await (chainedStep() ? replay() : speech.leaving.ifStillShown(replay));
}

/** One sentence back: in the reply that was just replayed from its end, else in the one being read. */
export function backASentence(): void {
  const step = chainedStep();
  if (step) replayFrom(step, step.sentence - 1);
  else void speech.ctl('skip-');
}

/** Marks a reply unheard that was just stopped. An older server names it only in the log, and a moment later. */
export async function markTurnUnheard(reply: SpeechRecord, done: () => void): Promise<void> {
  const { session, turn, server } = reply;
  let id = turn?.id;
  for (let tries = 0; id === undefined && session && turn && tries < lookupTries; tries++) {
    if (tries > 0) await sleep(lookupPauseMs);
    const logged = await spokenInLog(reply).catch(() => []);
    id = logged.find(({ at }) => isSameTime(at, turn.at))?.id;
  }
  if (id === undefined) done();
  else await markUnheard([id], done, server, session);
}
