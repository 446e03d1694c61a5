/*
 * Builds four conversations in different states, each from a script passed to scriptedThread.
 * Three are complete once the script is built, with their state coming from the row. The export
 * thread ends on an unanswered request and is then switched to working by hand, so that it looks
 * busy. Times are taken from the clock whenever the threads are built.
 */
import { nowSeconds } from '~/lib/time';
import type { SampleThread } from '../../SampleThread';
import { days, edits, hours, minutes, reads, runs, scriptedThread, searches, thinks } from './script';

/** Stays at work until the user stops it or writes to it. */
function slowExport(): SampleThread {
  // The second exchange has no reply, so scriptedThread adds only the user's message for it. That
  // leaves the conversation open at the point where the work is meant to be going on.
  const thread = scriptedThread({
    session: 'slow-export',
    title: 'Speed up the invoice export',
    project: 'ledger',
    age: minutes,
    recap: 'Replacing 2,400 queries with one.',
    exchanges: [
      [
        'Exporting a year of invoices takes 40 seconds. Where does the time go?',
        runs('Profile the export', 'python -m cProfile -s cumtime export.py 2025', '38.7 s in fetch_customer'),
        reads('ledger/export.py'),
        'Almost all of it is in `fetch_customer`, which runs one query per invoice: 2,400 queries for the year. A join would need one.',
      ],
      ['Do that, and check that the file comes out exactly the same.'],
    ],
  });
  const now = nowSeconds();
  const steps = ['Saving the current export', 'Editing ledger/export.py', 'Comparing the two exports'];
  thread.setState('working');
  // The thread is one minute old and a request is placed two minutes before its exchange's time,
  // so the last request was sent 180 seconds ago. Work therefore starts 10 seconds after it, and
  // the current step began 20 seconds ago. The count and the current step both come from the steps
  // list, so a step added at the end becomes the current one.
  thread.setWorking({ since: now - 170, count: steps.length, current: steps.at(-1), current_at: now - 20, steps });
  return thread;
}

/**
 * The amounts agree with the explanation: with an exact VAT of €47.245, rounding the total gives
 * €47.25, while three lines that each gain half a cent add up to €47.26. The second reply comes
 * seven minutes after the first, which is the spacing scriptedThread uses.
 */
const rounding = () =>
  scriptedThread({
    session: 'vat-rounding',
    title: 'VAT is off by one cent',
    project: 'ledger',
    age: 3 * hours,
    recap: 'VAT is now rounded once per invoice.',
    exchanges: [
      [
        'A customer says invoice 1187 is one cent too high. Are they right?',
        searches('round(', '9 matches in 3 files'),
        thinks('Each line is rounded before the sum, so three lines that end in half a cent all round up.'),
        'They are. We round the VAT of each line and then add up, which gives **€47.26**. Rounding the total gives **€47.25**.',
      ],
      [
        'Round the total from now on. Don’t touch invoices that were already sent.',
        edits('ledger/tax.py'),
        edits('tests/test_tax.py'),
        runs('Run the tests', 'pytest -q', '212 passed'),
        'New invoices round once, on the total. Sent ones keep their stored amounts, and a test now checks that. For 1187 you will need a credit note of one cent.',
      ],
    ],
  });

const watering = () =>
  scriptedThread({
    session: 'watering',
    title: 'Skip watering when rain is forecast',
    project: 'greenhouse',
    age: 7 * hours,
    recap: 'The outdoor beds skip a day when 5 mm of rain is expected.',
    exchanges: [
      [
        'The outdoor beds were watered in the middle of a downpour this morning. Can the timer look at the forecast?',
        reads('src/schedule.rs'),
        edits('src/schedule.rs'),
        runs('Run the tests', 'cargo test', '18 passed'),
        'It now skips the outdoor beds when at least 5 mm of rain is expected in the next twelve hours. If the forecast can’t be fetched, it waters as usual. The beds under glass are not affected.',
      ],
    ],
  });

/**
 * Archived one day after its last message: the thread is nine days old and the archive time eight.
 * Keep the archive time the more recent of the two if the age changes. The counts also belong
 * together, as 14 replaced and 2 removed make up the 16 broken links.
 */
const brokenLinks = () =>
  scriptedThread({
    session: 'broken-links',
    title: 'Find broken links in old posts',
    project: 'blog',
    age: 9 * days,
    recap: '14 links replaced, 2 removed.',
    row: { live: false, archived: true, archived_at: nowSeconds() - 8 * days },
    exchanges: [
      [
        'Check every link in the posts from before 2022.',
        runs('Check the links', 'node scripts/checkLinks.js posts/', '16 of 340 links are broken'),
        'Sixteen links were broken. Fourteen of those pages had moved, so I updated the links. The other two are gone for good; I kept their text and removed the link.',
      ],
    ],
  });

/** Threads of the first server's other projects: one at work, two waiting, one archived. */
export const otherProjectThreads = () => [slowExport(), rounding(), watering(), brokenLinks()];
