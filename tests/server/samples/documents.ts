/*
 * Gives the server a Markdown guide and a thread whose reply says where it was written. The text
 * goes onto the sample disk under an absolute path, while the thread speaks of it by a path
 * relative to the project. The two are tied together only by their spelling.
 */
import { Bytes } from '../http/answers';
import type { StandIn } from '../StandIn';
import { files } from '../subjects/conversation/files';
import { edits, hours, reads, scriptedThread } from './threads/script';

/**
 * The text has headings, both kinds of list, a table and a code block, so a viewer has each of
 * these to draw. Backticks of the code fence are escaped because the guide is itself a template
 * string.
 */
const tideGuide = `# How the tide tables are made

Each harbour has one file. The gauge readings correct the predicted tide twice a day.
This guide follows a number from the gauge to the page.

## The prediction

A tide is a sum of waves, each with its own period. We use the **eight largest**, which is enough to be within ten
centimetres on a calm day.

- The moon's two daily waves make up most of the height.
- The sun's wave adds to them at spring tide, and works against them at neap tide.
- The rest correct for the shape of the coast.

The constants come from the harbour office, once a year, and are checked in by hand.

## The correction

Wind and air pressure move the water in ways that no table knows. So at six and at eighteen o'clock we compare the
last twelve hours of the gauge with what we had predicted.

1. Readings that jump by more than half a metre are dropped.
2. The mean difference becomes the offset.
3. The offset fades to nothing over the next two days.

| Harbour | Usual offset | Worst seen |
| --- | --- | --- |
| Bergen | 3 cm | 41 cm |
| Ostend | 7 cm | 96 cm |
| Saint-Malo | 5 cm | 58 cm |

## Publishing

The tables are stored in UTC and turned into the harbour's local time only when a page is built.

\`\`\`sh
npm run tides -- --harbour ostend --year 2027
\`\`\`

If a gauge has been silent for a day, the page says so and shows the bare prediction. Nobody should trust an old
correction when they plan to cross the bar.

## What is still open

The gauge in Ostend reads four centimetres high. The harbour office knows, and we subtract it until they have moved it.
`;

/**
 * Its end, `docs/tide-tables.md`, is repeated by hand in the edit and the reply below; a new name
 * has to go into all three.
 */
export const tideGuidePath = '/home/ada/harbour/docs/tide-tables.md';

/** A guide that a reply links to. */
export function addDocumentSamples(server: StandIn): void {
  // Stored as plain text, although the content is Markdown.
  server.state(files).disk.set(tideGuidePath, new Bytes(tideGuide, 'text/plain'));
  server.add(
    scriptedThread({
      session: 'tide-guide',
      title: 'Write down how the tables are made',
      project: 'harbour',
      age: 5 * hours,
      exchanges: [
        [
          'Write a guide to the tide tables that I can listen to on the ferry.',
          reads('src/tides/parse.ts'),
          edits('docs/tide-tables.md'),
          'I wrote it to docs/tide-tables.md. It follows one number from the gauge to the page, and takes under two minutes to hear.',
        ],
      ],
    }),
  );
}
