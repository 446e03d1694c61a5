import { Bytes } from '../http/answers';
import type { StandIn } from '../StandIn';
import { files } from '../subjects/conversation/files';
import { edits, hours, reads, scriptedThread } from './threads/script';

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

/** By their path below the Org folder. The agenda and the to-do samples name the lines of these headings. */
const orgFiles = {
  'next-actions.org': `#+title: Next actions
What can be done now, without waiting for anyone.

* NEXT Send the VAT return :ledger:
DEADLINE: <2026-12-24 Thu>
The figures are ready; only the *rounding* of the last quarter needs a look.
- [X] Export the invoices from =ledger=
- [-] Match them with the bank statement
- [ ] File it at [[https://example.org/tax][the tax office]]

* TODO Ask the harbour office for the 2027 tables
:PROPERTIES:
:CREATED: [2026-12-01 Tue]
:END:
They send the constants in January, but /only/ if someone asks. See [[id:tide-tables][Tide tables are stored in UTC]].
** What to mention
1. The gauge in Ostend still reads four centimetres high.

* TODO Renew the mooring
Berth 14, as last year. The fee is lower when it is paid before February.
`,
  'routines.org': `#+title: Routines

* TODO Water the seedlings
A cup for each tray, and turn them a quarter towards the window.
`,
  'inbox.org': `#+title: Inbox

* Idea: moon phases in the tide table
A small icon for spring and neap tides.
* Book for Mats
The one about lighthouses that he asked for.

* WAITING Quote for the new gauge
Asked on Monday. A radar gauge costs more, but needs no cleaning.
`,
  'calendar.org': `#+title: Calendar

* Autumn
** Club meeting
The winter storage plan was agreed.
- Boats come out in the first week of November.
- Masts go into the long shed.

** Gauge visit
Cleaned the well and replaced the battery.

** Harvest supper
We brought the apple cake.

** Boats out of the water
The crane came at eight.
- Ours stands in row three.
- The cover needs a new strap.

** First frost
The seedlings moved indoors.

** Chart course
Four evenings at the club house.

* Winter
** Rowing with Ingrid
Meet at the boathouse. Bring the head lamp; it is dark by five.
- [ ] Check the wind at noon
- [ ] Take the dry bag


** Dentist
The yearly check. Bus 4 stops outside.
`,
  'harbour.org': `#+title: Harbour
Everything about the club's site.

* NEXT Publish the tide API to the sailing club
They want it before the season starts.
- [X] Write the guide
- [ ] Add a rate limit
- [ ] Send the address to the secretary


* WAITING Ask the port for the gauge’s datum
Without it the heights can't be compared with the chart's depths.

| Harbour | Datum known |
|---------+-------------|
| Bergen  | yes         |
| Ostend  | no          |

* TODO Renew the chart licence
It runs out in March.
`,
  'notes/tide-tables.org': `#+title: Tide tables are stored in UTC

Local time has an hour that is missing in spring and one that comes twice in autumn. The tide has neither.
`,
  'notes/caching-tides.org': `#+title: Why tides can be cached for a day

The prediction never changes, and the correction changes slowly. See [[id:tide-tables][Tide tables are stored in UTC]].
`,
};

/** A guide that a reply links to, and the Org files behind the agenda. */
export function addDocumentSamples(server: StandIn): void {
  const put = (path: string, text: string) =>
    server.state(files).disk.set(path, new Bytes(Buffer.from(text), 'text/plain'));
  put('/home/ada/harbour/docs/tide-tables.md', tideGuide);
  for (const [name, text] of Object.entries(orgFiles)) put(`/home/ada/org/${name}`, text);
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
