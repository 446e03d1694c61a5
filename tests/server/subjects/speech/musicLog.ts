/*
 * Keeps a log of songs, newest first, which the phone fills by reporting what it plays. The first
 * report of a song opens an entry and returns its id; later reports find the entry by that id, or
 * by the song's key, and change it in place. Entries are tied to replies through the state of
 * `speech`, which is also where the samples take their replies from.
 */
import { nowSeconds } from '~/lib/time';
import { HttpError, type Json } from '../../http/answers';
import { get, post } from '../../http/route';
import type { StandIn } from '../../StandIn';
import { defineSubject } from '../../subject';
import { nameOf, type SpokenReply } from './SpokenReplies';
import { speech } from './speech';

/** Newest first. */
const emptyState = () => ({ entries: [] as Json[] });

type MusicLogState = ReturnType<typeof emptyState>;

const verdictOutcomes: Json = { kept: 'kept', like: 'liked', dislike: 'disliked' };

function replyFields(reply: SpokenReply | undefined): Json {
  if (!reply) return {};
  const { id, session, title } = nameOf(reply);
  return { history_id: id, session, thread_title: title };
}

/**
 * Ids stay unique because entries are added and not removed. The given fields come last, so a
 * sample can replace the present time with its own `started_at`.
 */
function addEntry({ entries }: MusicLogState, fields: Json): Json {
  const entry = { id: entries.length + 1, started_at: nowSeconds(), ...fields };
  entries.unshift(entry);
  return entry;
}

/** Takes what the phone reports of a song. A verdict is a better outcome than how the song then ended. */
function takeEvent(state: MusicLogState, server: StandIn, body: Json): Json {
  const { event, verdict, log_id, key, kind = 'sing_out', title, artist, pos_s, level } = body;
  // A new song is put down to the newest reply, whichever one is being read.
  if (event === 'started' && log_id === undefined) {
    const [latest] = server.state(speech).replies.all;
    const entry = addEntry(state, {
      kind,
      key,
      title,
      artist,
      source: 'app',
      why: { reported: 'app' },
      ...replyFields(latest),
    });
    return { log_id: entry.id };
  }
  // When a key occurs more than once, the search meets the newest entry first, so the report goes
  // to the latest playing.
  const entry = state.entries.find((each) => (log_id === undefined ? each.key === key : each.id === log_id));
  if (!entry) throw new HttpError(404, 'that song is not in the log');
  // A verdict wins over an event in the same body, so that report sets no end time. A `started`
  // with a known id changes nothing and just returns the id.
  if (verdict) entry.outcome = verdictOutcomes[String(verdict)];
  else if (event === 'volume') entry.level = level;
  else if (event !== 'started')
    Object.assign(entry, { ended_at: nowSeconds(), pos_s, outcome: entry.outcome ?? event });
  return { log_id: entry.id };
}

/** What played around each of the latest replies, newest reply first. */
const sampleMusic: Json[][] = [
  [
    {
      kind: 'bed',
      title: 'Slack Water',
      artist: 'Ines Calder',
      source: 'favourites',
      outcome: 'ended',
      why: { style: 'piano', for: 'reply' },
    },
    {
      kind: 'sing_out',
      title: 'Night Ferry',
      artist: 'The Lock Keepers',
      source: 'stream',
      outcome: 'liked',
      why: { after: 'bed', topic: true },
    },
  ],
  [{ kind: 'bed', source: 'generated', outcome: 'replaced', why: { style: 'ambient', for: 'question' } }],
  [],
  [
    {
      kind: 'tune',
      title: 'All Green by Teatime',
      source: 'generated',
      outcome: 'ended',
      why: { line: 'this calls for a song' },
    },
  ],
  [
    { kind: 'sing_in', title: 'Harbour Lights at Six', artist: 'Odile Marsh', source: 'library', outcome: 'ended' },
    {
      kind: 'sing_out',
      title: 'Harbour Lights at Six',
      artist: 'Odile Marsh',
      source: 'library',
      outcome: 'stopped',
      pos_s: 75.4,
    },
  ],
  [
    {
      kind: 'bed',
      title: 'Salt Meadow',
      artist: 'Tern',
      source: 'favourites',
      outcome: 'skipped',
      why: { fell_back_to: 'stream', replay: true },
    },
  ],
];

function addSamples(state: MusicLogState, server: StandIn): void {
  const replies = server.state(speech).replies.all.slice(0, sampleMusic.length);
  // Goes from the oldest reply to the newest, because `addEntry` puts each entry on top.
  for (const [index, reply] of [...replies.entries()].reverse()) {
    for (const [place, music] of (sampleMusic[index] ?? []).entries()) {
      // Songs around one reply follow each other in steps of 40 seconds: for a reply at 1000, the
      // first runs from 1000 to 1040 and the second from 1040 to 1080.
      const started_at = reply.at + place * 40;
      addEntry(state, { started_at, ended_at: started_at + 40, ...replyFields(reply), ...music });
    }
  }
}

/** The log of the music around replies, and the phone's reports of the songs it plays. */
export const musicLog = defineSubject({
  features: { speech_music_log: true, music_sung: true },
  state: emptyState,
  // The log is filtered by kind before the limit applies, so a limit of 5 gives up to five entries
  // of that kind.
  routes: (state, server) => [
    post('/speech/music-bed/song', ({ body }) => takeEvent(state, server, body)),
    get('/speech/music/log', ({ query }) => ({
      items: state.entries
        .filter(({ kind }) => !query.has('kind') || kind === query.get('kind'))
        .slice(0, Number(query.get('limit') ?? 100)),
    })),
  ],
  samples: addSamples,
});
