/*
 * Ties the reader and the spoken replies to the server's routes and to new messages. A new reply
 * arrives in `onReply`, is added to `replies` as unheard and goes to the reader, which plays it or
 * lets it wait. The reader sends numbered frames to a listening page; the page fetches the sound
 * of each sentence from `/speech/clip` and reports its position to `/speech/state`, which moves
 * the reader on. Other routes show this same state or pass commands to it, so what they answer
 * follows the reader at the time of the request.
 */
import { HttpError, type Json } from '../../http/answers';
import { get, post, sessionEvents } from '../../http/route';
import { sampleSound } from '../../media';
import type { SampleMessage, SampleThread } from '../../SampleThread';
import type { StandIn } from '../../StandIn';
import { defineSubject } from '../../subject';
import { runCommand, runHeardMark } from './commands';
import { Reader } from './Reader';
import { nameOf, SpokenReplies, type SpokenReply, sessionOf } from './SpokenReplies';
import { sentenceSeconds } from './sentences';

/** How many of a sample thread's latest replies can be replayed. */
const replayableSamples = 20;
/** The sample threads whose last reply has not been heard. */
const unheardSamples = ['vat-rounding', 'watering'];

/**
 * The reader gets the same `replies` object that the routes use, so a heard mark or a resume point
 * that it sets shows up in the lists at once.
 */
function emptyState(server: StandIn) {
  const replies = new SpokenReplies(server);
  return {
    /** Whether new replies are read aloud. Off on a bare server; a test switches it on. */
    readsReplies: false,
    /** While true, a page that speaks is told that another player has taken over. */
    playsElsewhere: false,
    defaultLevel: 'pocket',
    /** False while nobody has chosen the default level. */
    defaultIsSet: true,
    speedSettings: {
      reset: false,
      per_thread: false,
      start: 1,
      break_min: 0,
      step: 0,
      starts: [1, 1.2, 1.5, 2],
      breaks: [0, 5, 15, 60],
      steps: [0, 0.05, 0.1, 0.25],
    },
    replies,
    reader: new Reader(server, replies),
  };
}

type SpeechState = ReturnType<typeof emptyState>;

/** Reads a message aloud, after those that already wait. */
export function readAloud({ replies, reader }: SpeechState, thread: SampleThread, message: SampleMessage): void {
  // Added as unheard, because the reader clears the mark when the reading ends. A message without
  // words gives no reply, and nothing is queued.
  const reply = replies.add(thread, message, true);
  if (reply) reader.enqueue(reply);
}

function addSamples(state: SpeechState, server: StandIn): void {
  state.readsReplies = true;
  for (const thread of server.threads.values()) {
    // Read before the loop, because adding a reply publishes it and so rewrites `thread.unheard`.
    // A thread without a count gets 1 if it is listed in `unheardSamples`, otherwise 0.
    const unheard = thread.unheard || Number(unheardSamples.includes(thread.row.session));
    // Messages that already have a spoken record are passed over, so running this a second time
    // does not list them twice.
    const finished = thread.messages.filter(({ role, spoken }) => role === 'assistant' && !spoken);
    const latest = finished.slice(-replayableSamples);
    for (const [index, message] of latest.entries()) {
      // The unheard ones are the last of the batch: with 20 messages and a count of 2, those at
      // index 18 and 19.
      state.replies.add(thread, message, index >= latest.length - unheard);
    }
  }
}

function speechNow({ reader }: SpeechState): Json {
  // A plain text has no source, so `answers` is undefined for it, as it is when nothing is read.
  const thread = reader.current?.source?.thread;
  const answers = thread && { approval: thread.approval, suggestions: thread.more.suggestions ?? [] };
  return { ...reader.now(), answers };
}

/** The log's line of the reply that is being read, if it is this thread's. */
function liveLines({ reader }: SpeechState, session: string | null): Json {
  // The turn is taken apart so that its id and time lie directly in the line, beside the other
  // fields.
  const { turn, ...now } = reader.now();
  return now.live && now.session === session ? { lines: [{ ...now, ...Object(turn) }] } : {};
}

const recentItem = (reply: SpokenReply) => ({
  ...nameOf(reply),
  text: reply.sentences.join(' ').slice(0, 120),
  unheard: reply.unheard,
  resume: reply.resume,
});

function changeUpNext({ reader }: SpeechState, { session, action }: Json): void {
  const first = reader.queue.find((reply) => sessionOf(reply) === session);
  if (!first) throw new HttpError(404, 'that thread is not up next');
  // `play` takes this reply out of the queue itself, and the thread's other replies keep waiting.
  // Any other action drops all that the thread has waiting.
  if (action === 'play') reader.play(first);
  else reader.queue = reader.queue.filter((reply) => sessionOf(reply) !== session);
}

function takeReport({ reader, playsElsewhere }: SpeechState, report: Json): void {
  // Thrown before the reader sees the report, so its position stays as it was.
  if (playsElsewhere) throw new HttpError(409, 'another player speaks');
  reader.takeReport(report);
}

/** Begins the present sentence again, on the output that was chosen. */
function continueOnOutput({ reader }: SpeechState, { channel }: Json): void {
  // When nothing is read the sentence is -1; `goTo` raises it to 0, finds no reply and changes
  // nothing.
  if (channel === 'speech') reader.goTo(reader.sentence);
}

/** Replies read aloud: the player and its commands, heard marks, and the frames for a page that speaks. */
export const speech = defineSubject({
  features: {
    speech_recent: true,
    mark_heard_now: true,
    mark_heard_ids: true,
    mark_heard_seen: true,
    mark_all_heard: true,
    mark_unheard_ids: true,
    mark_thread_unheard: true,
  },
  state: emptyState,
  routes(state) {
    // These objects are held for as long as the routes live, so they must be changed in place and
    // not replaced in the state. That is why `/speech/speed-reset` assigns into `speedSettings`.
    const { reader, replies, speedSettings } = state;
    // Stops a reading only if it belongs to this session. `stop` keeps the place of an unheard
    // reply and does not start the next in the queue. The defaults of the two callers differ: a
    // reply ends the reading unless told to keep it, while a session stop lets it go on unless
    // told to silence it.
    const endReading = (session: unknown, goesOn: boolean) => {
      if (reader.current && sessionOf(reader.current) === session && !goesOn) reader.stop();
    };
    const summary = () => {
      const { live, title, target, queued } = reader.now();
      return { speech: { now: { live, title, target }, queued } };
    };
    return [
      get('/speech/now', () => speechNow(state)),
      get('/conversation/log', ({ query }) => liveLines(state, query.get('session')), { addsFields: true }),
      post('/speech/ctl', ({ body }) => runCommand(state, body)),
      post('/speech/heard', ({ body }) => runHeardMark(state, body)),
      post('/speech/up-next', ({ body }) => changeUpNext(state, body)),
      post('/speech/say', ({ body }) => reader.play(replies.plain(String(body.text)))),
      get('/speech/sentences', ({ query }) => ({ sentences: replies.byId(query.get('id'))?.sentences ?? [] })),
      get('/speech/recent', ({ query }) => ({
        items: replies.all
          .filter((reply) => !reader.queue.includes(reply))
          .slice(0, Number(query.get('limit') ?? 30))
          .map(recentItem),
      })),
      post('/reply', ({ body }) => endReading(body.session, body.keep_reading === true), { addsFields: true }),
      post('/session/stop', ({ body }) => endReading(body.session, body.speech !== 'silence'), { addsFields: true }),
      get('/dashboard', summary, { addsFields: true }),

      sessionEvents('speech', ({ query }) =>
        reader.framesAfter(Number(query.get('speech_after'))).map((frame) => ['speech', frame]),
      ),
      post('/speech/state', ({ body }) => takeReport(state, body)),
      post('/audio/target', ({ body }) => continueOnOutput(state, body), { addsFields: true }),
      get('/speech/clip', async ({ query }, server) => {
        await server.pause('sound');
        const text = query.get('text') ?? '';
        // Uses the same rule as the offsets of a script, so that sound and timeline agree: 40
        // characters give 2.5 seconds, and 8 characters give the minimum of 0.8.
        return sampleSound(text, sentenceSeconds(text));
      }),

      get('/speech/speed-reset', () => speedSettings),
      post('/speech/speed-reset', ({ body }) => Object.assign(speedSettings, body)),
      get('/speech/default', () => ({ level: state.defaultLevel, set: state.defaultIsSet })),
      post('/speech/default', ({ body }) => {
        state.defaultLevel = String(body.level);
        state.defaultIsSet = true;
        return { level: state.defaultLevel, set: true };
      }),
    ];
  },
  samples: addSamples,
  secondSamples: addSamples,
  onReply(state, _, thread, reply) {
    // The thread's own level goes before the default. A reply that is kept quiet is not added to
    // `replies` either, so it gets no unheard mark.
    if (state.readsReplies && (thread.row.speech ?? state.defaultLevel) !== 'quiet') readAloud(state, thread, reply);
  },
});
