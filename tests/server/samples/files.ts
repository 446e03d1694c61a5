/*
 * Builds three threads that show files, map points and chat media. Messages hold only paths, links
 * and URLs; what lies behind them is put into the `disk`, `previews` and `roomMedia` maps of the
 * files state while the threads are built. Every key in those maps must therefore be spelled as
 * the messages spell it.
 */
import { readFileSync } from 'node:fs';
import { nowSeconds } from '~/lib/time';
import { sampleThread } from '../fixtures';
import { Bytes, type Json } from '../http/answers';
import { samplePicture, sampleSound } from '../media';
import { message } from '../SampleThread';
import type { StandIn } from '../StandIn';
import type { FilesState } from '../subjects/conversation/files';
import { hours, minutes, reads, scriptedThread } from './threads/script';

/** Three seconds of drawn waves. */
export const sampleVideo = () => new Bytes(readFileSync(new URL('waves.webm', import.meta.url)), 'video/webm');

/**
 * One blank page of 595 by 842 points, which is A4. It serves both as the brand guide and as the
 * ferry times.
 */
const pdf = new Bytes(
  `%PDF-1.1
1 0 obj <</Type /Catalog /Pages 2 0 R>> endobj
2 0 obj <</Type /Pages /Kids [3 0 R] /Count 1>> endobj
3 0 obj <</Type /Page /Parent 2 0 R /MediaBox [0 0 595 842]>> endobj
trailer <</Root 1 0 R>>`,
  'application/pdf',
);

/**
 * Only shown as a file, never run here. The reply in the first thread points to
 * `src/tides/parse.ts:4`, which is the line of `parseHeight`, so a line added above it would make
 * that reference wrong. The escapes keep `time` from being filled in here.
 */
const parser = `import type { Tide } from './tide';

/** Some harbours write a decimal comma. */
export const parseHeight = (text: string) =>
  Number(text.trim().replace(',', '.'));

export function parseTide(line: string): Tide {
  const [time = '', height = ''] = line.split(';');
  return { at: new Date(\`\${time}Z\`), height: parseHeight(height) };
}
`;

const uploads = '/home/ada/uploads';
const harbour = '/home/ada/harbour';
/**
 * The link is both the key of its preview and part of a reply. Its start time, 1m30s, is the
 * “minute and a half in” of that reply.
 */
const talk = 'https://youtu.be/tides-00001?t=1m30s';
const reel = 'https://www.facebook.com/reel/100000000000001';
/**
 * One line for each name, such as `Shared file: /home/ada/uploads/dunes.png`. Each name used needs
 * its entry on the disk.
 */
const shared = (...names: string[]) => names.map((name) => `Shared file: ${uploads}/${name}`).join('\n');

function filesThread({ disk, previews }: FilesState) {
  disk.set(`${uploads}/breakwater.png`, samplePicture('breakwater', 1200, 800));
  disk.set(`${uploads}/dunes.png`, samplePicture('dunes', 600, 900));
  disk.set(`${uploads}/waves.webm`, sampleVideo());
  disk.set(`${uploads}/harbour-bell.wav`, sampleSound('bell', 4));
  disk.set(`${uploads}/brand-guide.pdf`, pdf);
  disk.set(`${harbour}/src/tides/parse.ts`, new Bytes(parser, 'text/plain'));
  // The same drawing as the uploaded breakwater, but 500 high instead of 800, to fit the reply
  // that says it was cropped.
  disk.set(`${harbour}/public/hero.png`, samplePicture('breakwater', 1200, 500));
  disk.set(`${harbour}/public/waves.webm`, sampleVideo());
  previews.set(talk, { title: 'Why there are two tides a day' });
  // Goes with the reply that visitors couldn't play this one.
  previews.set(reel, { title: 'Spring tide at the old pier', embeddable: false });
  return scriptedThread({
    session: 'front-page',
    title: 'Pictures for the front page',
    project: 'harbour',
    age: 2 * hours,
    exchanges: [
      [
        `Which of these works better on the front page? The brand guide is attached.\n\n${shared('breakwater.png', 'dunes.png', 'brand-guide.pdf')}`,
        reads(`${uploads}/brand-guide.pdf`),
        `The breakwater: it is wide, and leaves room for the title. I cropped it to public/hero.png and made a loop for large screens. The heights beside it come from src/tides/parse.ts:4.\n\n${shared('waves.webm', 'harbour-bell.wav')}`,
      ],
      [
        `Could we link this one under “Learn more”? ${reel}`,
        `That one isn’t public, so visitors couldn’t play it. This explains the same thing, from a minute and a half in: ${talk}`,
      ],
    ],
  });
}

function placesThread() {
  const thread = scriptedThread({
    session: 'gauge-visit',
    title: 'A visit to the Bergen gauge',
    project: 'harbour',
    age: 5 * hours,
    exchanges: [
      ['Where could we have lunch near the gauge?', 'There are five places within a ten-minute walk.'],
      ['And how do I walk there from the station?', 'Past the lake and along the quay. It takes about 20 minutes.'],
    ],
  });
  // Turns short tuples into the objects that a message carries. A point without a name, like the
  // two in the middle of the walk, gets an empty one.
  const points = (...all: [lat: number, lon: number, name?: string][]) =>
    all.map(([lat, lon, name = '']) => ({ lat, lon, name }));
  const lunch = points(
    [60.3946, 5.3245, 'Fish market'],
    [60.3975, 5.3229, 'Wharf bakery'],
    [60.3961, 5.3158, 'Ferry café'],
    [60.3928, 5.3201, 'Soup kitchen'],
    [60.3992, 5.3181, 'The Net Loft'],
  );
  const walk = points(
    [60.3904, 5.3333, 'Station'],
    [60.3921, 5.3278],
    [60.3952, 5.3256],
    [60.398, 5.3205, 'Tide gauge'],
  );
  // Skips the questions at 0 and 2 and takes the replies at 1 and 3. An exchange put in front
  // would move the places to the wrong replies.
  const [, first, , second] = thread.messages;
  if (first) first.places = [{ kind: 'places', points: lunch }];
  if (second) second.places = [{ kind: 'route', points: walk }];
  return thread;
}

function mediaChat({ roomMedia }: FilesState) {
  // Stores the bytes and returns the fields that describe them, so that the type and size in a
  // message come from what is really served.
  const serve = (id: string, bytes: Bytes) => {
    roomMedia.set(id, bytes);
    return { url: `/room/media/${id}`, mimetype: bytes.contentType, size: bytes.data.length };
  };
  // `thumb('summit')` stores a smaller drawing as `summit-thumb` and returns
  // `/room/media/summit-thumb`, so it can't overwrite the full picture.
  const thumb = (id: string) => serve(`${id}-thumb`, samplePicture(id, 480, 320)).url;
  // Media are stored while this list is evaluated. Durations are in milliseconds, and the voice
  // note's 6,000 must agree with the 6 seconds given to `sampleSound`. The last video has no URL,
  // since no bytes of it are served.
  const sent: [from: 'assistant' | 'user', text: string, media?: Json][] = [
    [
      'assistant',
      'Made it to the top before sunset!',
      {
        kind: 'image',
        name: 'summit.png',
        w: 1200,
        h: 800,
        thumb: thumb('summit'),
        ...serve('summit', samplePicture('summit', 1200, 800)),
      },
    ],
    ['user', 'Beautiful. How was the way down?'],
    [
      'assistant',
      '',
      {
        kind: 'voice',
        duration: 6_000,
        transcript: 'Dark, and longer than I thought. I’ll send you the ferry times in a minute.',
        ...serve('voice', sampleSound('voice', 6)),
      },
    ],
    ['assistant', '', { kind: 'file', name: 'Ferry times.pdf', ...serve('ferry', pdf) }],
    [
      'user',
      '',
      { kind: 'video', name: 'waves.webm', duration: 3_000, thumb: thumb('waves'), ...serve('waves', sampleVideo()) },
    ],
    ['assistant', '', { kind: 'video', size: 48_000_000, on_phone: true }],
  ];
  // The six messages are four minutes apart, so the last one is 20 minutes after the start, or 2
  // hours and 40 minutes old.
  const start = nowSeconds() - 3 * hours;
  // An entry with empty text gets no text part, only its media. Spreading `false` adds nothing, so
  // the user's own messages have no sender.
  const messages = sent.map(([role, text, media], index) =>
    message(role, text, {
      id: `ingrid-${index + 1}`,
      at: start + index * 4 * minutes,
      parts: [...(text ? [{ type: 'text', text }] : []), ...(media ? [{ type: 'media', ...media }] : [])],
      ...(role === 'assistant' && { sender: { id: 'ingrid', name: 'Ingrid Solheim' } }),
    }),
  );
  return sampleThread('Ingrid Solheim', messages, {
    session: 'ingrid',
    harness: 'matrix',
    project: '',
    cwd: '',
    network: { id: 'signal', name: 'Signal' },
  });
}

/** A thread with files and video links, one with places, and a chat with a photo, a voice note and a video. */
export function addFileSamples(state: FilesState, server: StandIn): void {
  state.router = true;
  server.add(filesThread(state), placesThread(), mediaChat(state));
}
