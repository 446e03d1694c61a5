/*
 * Fills the Org folder of a sample server with tasks, notes and a calendar. The larger set is
 * written as whole files of Org text, the smaller one as plain task data, and both are handed to
 * the writers of the Org subject. Dates are worked out when the samples are added. Layout matters
 * in the texts: a heading's stars must stand at the start of the line, and its planning line must
 * follow directly, before any property drawer.
 */
import type { StandIn } from '../StandIn';
import { dayIn, orgStamp, writeOrgFile, writeTasks } from '../subjects/documents/orgFiles';

/**
 * Writes a date relative to today. `due(-2)` is two days past, `due(0)` is today, `due(0,
 * '17:30')` adds a time of day, and `due(0, '', 3)` gives a date that starts today with a repeat
 * of three days.
 */
const due = (inDays: number, time = '', repeatDays = 0) => orgStamp(dayIn(inDays), time, repeatDays);

/** By their path below the Org folder. The dates count from today, so that the samples stay current. */
const orgFiles = () => ({
  'next-actions.org': `#+title: Next actions
What can be done now, without waiting for anyone.

* NEXT Send the VAT return :ledger:
DEADLINE: ${due(-2)}
The figures are ready; only the *rounding* of the last quarter needs a look.
- [X] Export the invoices from =ledger=
- [-] Match them with the bank statement
- [ ] File it at [[https://example.org/tax][the tax office]]

* TODO Ask the harbour office for the 2027 tables
SCHEDULED: ${due(0)}
:PROPERTIES:
:CREATED: [2026-12-01 Tue]
:END:
They send the constants in January, but /only/ if someone asks. See [[id:tide-tables][Tide tables are stored in UTC]].
** What to mention
1. The gauge in Ostend still reads four centimetres high.

* TODO [#B] Renew the mooring
SCHEDULED: ${due(4)}
:PROPERTIES:
:TRIGGER: next-sibling
:END:
Berth 14, as last year. The fee is lower when it is paid before February.

* TODO Fetch the new berth card
The office is open on weekdays.
`,
  'routines.org': `#+title: Routines

* TODO Water the seedlings
SCHEDULED: ${due(0, '', 3)}
A cup for each tray, and turn them a quarter towards the window.
`,
  'inbox.org': `#+title: Inbox

* Idea: moon phases in the tide table
A small icon for spring and neap tides.
* Book for Mats
The one about lighthouses that he asked for.

* WAITING Quote for the new gauge
SCHEDULED: ${due(1)}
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
SCHEDULED: ${due(0, '17:30')}
Meet at the boathouse. Bring the head lamp; it is dark by five.
- [ ] Check the wind at noon
- [ ] Take the dry bag


** Dentist
SCHEDULED: ${due(1, '09:15')}
The yearly check. Bus 4 stops outside.
`,
  'harbour.org': `#+title: Harbour
Everything about the club's site.

* NEXT [#A] Publish the tide API to the sailing club
:PROPERTIES:
:SESSION: tide-api
:END:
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

* DONE Move the site to the new domain
`,
  'someday.org': `#+title: Someday

* SOMEDAY Learn to splice
* SOMEDAY Sail round the island in one day
The tide turns twice on the way.
`,
  'notes/tide-tables.org': `#+title: Tide tables are stored in UTC

Local time has an hour that is missing in spring and one that comes twice in autumn. The tide has neither.
`,
  'notes/caching-tides.org': `#+title: Why tides can be cached for a day
#+filetags: :draft:

The prediction never changes, and the correction changes slowly. See [[id:tide-tables][Tide tables are stored in UTC]].
`,
});

/**
 * Calling `orgFiles()` here, not once at load, is what makes its dates count from the moment the
 * samples are added. A key may name a subfolder, as `notes/tide-tables.org` does. Some entries
 * depend on their neighbours: the mooring task has a trigger that speaks of its next sibling, so
 * the heading after it should stay where it is.
 */
export function addOrgSamples(server: StandIn): void {
  for (const [path, text] of Object.entries(orgFiles())) writeOrgFile(server, path, text);
}

/**
 * Needs no Org text of its own: title, state and days from today are enough for `writeTasks`. One
 * task falls today and the other in two days.
 */
export const addSmallOrgSamples = (server: StandIn) =>
  writeTasks(server, [
    { title: 'Order new filters', state: 'TODO', inDays: 0 },
    { title: 'Check the backup disk', state: 'NEXT', inDays: 2 },
  ]);
