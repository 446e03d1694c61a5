/*
 * Turns the bodies of control and heard requests into calls on one reader and its list of replies.
 * A command either picks a reply by rank, id or unheard mark and has it played, or acts on the
 * reply being read. The list of replies runs newest first, so ranks count back from the newest,
 * and what goes into the queue is reversed to be heard oldest first.
 */
import { speedStep } from '~/speech/store/speedStep';
import { HttpError, type Json } from '../../http/answers';
import type { Reader } from './Reader';
import { type SpokenReplies, type SpokenReply, sessionOf } from './SpokenReplies';

interface Player {
  reader: Reader;
  replies: SpokenReplies;
  speedSettings: { step: number };
}

function replay(reader: Reader, reply: SpokenReply | undefined, sentence = 0): Json {
  if (!reply) throw new HttpError(404, 'nothing to replay');
  reader.play(reply, { sentence, replay: true });
  return {};
}

/**
 * With paragraphs starting at 0, 3 and 7 and sentence 4 being read, forward gives 7 and back gives
 * 3; from 3 itself, back gives 0. Past the last start it gives Infinity, for which `goTo` finds no
 * sentence and so ends the reply.
 */
function paragraphStart({ current, sentence }: Reader, forward: boolean): number {
  const starts = current?.paragraphs ?? [];
  return forward ? (starts.find((at) => at > sentence) ?? Infinity) : (starts.findLast((at) => at < sentence) ?? 0);
}

/** Runs a command of POST `/speech/ctl`. */
export function runCommand(
  { reader, replies, speedSettings }: Player,
  { action, arg, session, sentence, then }: Json,
): Json {
  const direction = String(action).endsWith('+') ? 1 : -1;
  const readsSession = reader.current !== undefined && (!session || sessionOf(reader.current) === session);
  switch (action) {
    case 'replay':
      return replay(reader, replies.of(session)[Number(arg ?? 1) - 1]);
    case 'replay-id': {
      const answer = replay(reader, replies.byId(arg), Number(sentence ?? 0));
      const isNext = (reply: SpokenReply) =>
        reply.unheard && reply.id > Number(arg) && (!session || sessionOf(reply) === session);
      const next = then === 'next' ? replies.all.filter(isNext).reverse() : [];
      // Set after the replay, so that an unknown id leaves the queue alone. The chosen replies
      // move to the front and lose their old places, or they would be read twice.
      reader.queue = [...next, ...reader.queue.filter((reply) => !next.includes(reply))];
      return answer;
    }
    case 'replay-unheard': {
      const [oldest, ...later] = replies
        .of(session)
        .filter(({ unheard }) => unheard)
        .reverse();
      reader.queue = [...later, ...reader.queue.filter((reply) => !later.includes(reply))];
      // The resume point is looked up before the call, because `play` sets it to null.
      return replay(reader, oldest, oldest?.resume?.sentence);
    }
    case 'prev': {
      // Without an argument `out` is 2, the reply before the newest. With no replies it is 0, so
      // index -1 finds nothing and the answer is a 404.
      const out = Math.min(Number(arg ?? 1) + 1, replies.all.length);
      return { ...replay(reader, replies.all[out - 1]), out: String(out) };
    }
    case 'keep-reading':
      return { lifted: readsSession };
    case 'goto-sentence':
      if (!readsSession) return { error: 'That reply is not being read.' };
      reader.goTo(Number(arg));
      break;
    case 'toggle':
      reader.setPaused(!reader.paused);
      break;
    case 'stop':
      reader.stop();
      break;
    case 'jump-end':
      reader.finish();
      break;
    case 'skip+':
    case 'skip-':
      reader.step(direction);
      break;
    case 'para+':
    case 'para-':
      reader.goTo(paragraphStart(reader, direction > 0));
      break;
    case 'speed+':
    case 'speed-':
      reader.setSound({ speed: speedStep(reader.speed, direction, speedSettings.step) });
      break;
    case 'speed0':
      reader.setSound({ speed: 1 });
      break;
    case 'vol+':
    case 'vol-':
      reader.setSound({ volume: Math.min(150, Math.max(0, reader.volume + direction * 10)) });
      break;
    case 'mute':
      reader.setSound({ muted: !reader.muted });
      break;
    default:
      throw new HttpError(400, `unknown action: ${action}`);
  }
  return {};
}

/** Runs a mark of POST `/speech/heard`. */
export function runHeardMark({ reader, replies }: Player, body: Json): Json {
  if (body.undo) return { marked: replies.undo().length };
  const { current } = reader;
  let named = replies.of(body.session);
  if (body.now) named = current ? [current] : [];
  // A list of ids wins over `now`, which wins over the session; unknown ids are dropped.
  if (Array.isArray(body.ids)) named = body.ids.flatMap((id) => replies.byId(id) ?? []);
  if (body.unheard) {
    // Of a whole thread, only the newest reply comes back.
    return { marked: replies.setUnheard(body.ids ? named : named.slice(0, 1), true).map(({ id }) => id) };
  }
  if (body.seen) {
    // Seeing a reply does not cut its reading short.
    const idle = named.filter((reply) => reply !== current && !reader.queue.includes(reply));
    return { marked: replies.setUnheard(idle, false).length };
  }
  // Marked before `finish`, which clears the unheard mark itself: after it, the current reply
  // would be neither counted nor brought back by `undo`.
  const marked = replies.markHeard(named).length;
  // The queue is cleared of these first, since `finish` plays the next one in it.
  reader.queue = reader.queue.filter((reply) => !named.includes(reply));
  if (current && named.includes(current)) reader.finish();
  return { marked, undo: marked > 0 && (!body.session || body.with_undo === true) };
}
