/*
 * Feeds hand-cut chunks through `readEventStream` and compares the frames that come out, since a
 * network may split an event stream at any point.
 */
import { expect, test } from 'vitest';
import { readEventStream, type StreamFrame } from './events';

async function read(...chunks: string[]) {
  const frames: StreamFrame[] = [];
  // Counts calls of `onBytes`, one for each chunk, not the bytes in them.
  let bytes = 0;
  const body = new Response(
    new ReadableStream({
      // One chunk per pull keeps the cuts where a test put them.
      pull(controller) {
        const chunk = chunks.shift();
        if (chunk === undefined) controller.close();
        else controller.enqueue(new TextEncoder().encode(chunk));
      },
    }),
  ).body as ReadableStream<Uint8Array>;
  await readEventStream(body, { onBytes: () => bytes++, onFrame: (frame) => frames.push(frame) });
  return { frames, bytes };
}

// In the first case `\r` and `\n` arrive apart but are one line end. Taken as two, they would make
// an empty line and end the event after `a`.
test.each([
  [
    'a line end split between two chunks',
    ['data: a\r', '\ndata: b\r\n\r\n'],
    [{ event: 'message', data: 'a\nb', id: '' }],
  ],
  [
    'an event name without data, and ids that stay',
    ['event: lost\n\nid: 7\ndata:one\n\n', 'event: named\ndata:  two\n\n'],
    [
      { event: 'message', data: 'one', id: '7' },
      { event: 'named', data: ' two', id: '7' },
    ],
  ],
  ['a frame cut off at the end', ['data: whole\n\ndata: cut\n'], [{ event: 'message', data: 'whole', id: '' }]],
])('reads %s', async (_, chunks, frames) => {
  expect((await read(...chunks)).frames).toEqual(frames);
});

test('a comment keeps the stream alive and is no event', async () => {
  expect(await read(': ping\n\n', ': ping\n\n')).toEqual({ frames: [], bytes: 2 });
});
