/*
 * Builds three made-up conversations, with new thread objects on each call and times counted back
 * from the clock at that moment. scriptedThread turns each script into messages and a row. Two of
 * the threads need nothing more, while fullDisk goes on to put an open question to the user and to
 * define how the story continues for either answer.
 */
import { nowSeconds } from '~/lib/time';
import type { SampleThread } from '../../SampleThread';
import { days, edits, hours, minutes, reads, runs, scriptedThread } from './script';

function fullDisk(): SampleThread {
  const thread = scriptedThread({
    session: 'full-disk',
    title: 'The backup disk is full',
    project: 'home-lab',
    age: 25 * minutes,
    recap: 'Waiting for your permission to delete old snapshots.',
    exchanges: [
      [
        'Last night’s backup failed. What happened?',
        runs('Read the log', 'journalctl -u backup --since yesterday', 'No space left on device'),
        runs('Measure the snapshots', 'du -sh /backup/daily', '1.8T'),
        'The disk is full. The clean-up job has not run since March, so there are 280 daily snapshots instead of 30. Deleting the old ones frees about 1.1 TB, and the monthly snapshots stay.',
      ],
    ],
  });
  // The question is asked at the same age as the last message, 25 minutes, so it appears to follow
  // directly from the agent's text. Change both ages together, or the question will seem to come
  // before or long after the explanation.
  thread.ask({
    key: 'prune-snapshots',
    kind: 'permission',
    question: 'Run “./prune.sh --keep-daily 30”?',
    asked_at: nowSeconds() - 25 * minutes,
    options: [
      { n: 1, label: 'Yes' },
      { n: 2, label: 'No' },
    ],
  });
  // The choice is matched against the option numbers above, so renumbering them changes the
  // outcome. Only 2 refuses; any other value counts as consent and adds a tool step before the
  // text. The figures continue the story: 280 snapshots less the 250 deleted leaves the 30 that
  // the command keeps.
  thread.afterAnswer = ({ choice }) =>
    choice === 2
      ? { text: 'Then the snapshots stay. The disk is still full, so tonight’s backup will fail as well.' }
      : {
          work: [runs('Delete old snapshots', './prune.sh --keep-daily 30', '250 deleted')],
          text: 'The disk has room again. 250 old snapshots are gone, which freed 1.1 TB, and the clean-up job is back on.',
        };
  return thread;
}

const certificates = () =>
  scriptedThread({
    session: 'certificates',
    title: 'Renew certificates automatically',
    project: 'home-lab',
    age: 5 * hours,
    recap: 'The proxy now reloads after each renewal.',
    exchanges: [
      [
        'The photo site shows a certificate warning again.',
        runs('Check the certificate', 'openssl x509 -enddate -noout -in photos.pem', 'valid for 71 more days'),
        edits('renewal/after.sh'),
        'The certificate was renewed on time, but the proxy kept serving the old one. I reloaded it, and added a hook that does so after every renewal.',
      ],
    ],
  });

/**
 * Setting live to false makes scriptedThread put this thread in the ended state.
 */
const recipes = () =>
  scriptedThread({
    session: 'recipe-scaling',
    title: 'Scale recipes by servings',
    project: 'cookbook',
    age: 2 * days,
    recap: 'Amounts follow the servings; eggs stay whole.',
    row: { live: false },
    exchanges: [
      [
        'When I change the servings, the pancake recipe asks for 1.33 eggs.',
        reads('src/scale.ts'),
        edits('src/scale.ts'),
        'Things you count are now rounded to whole numbers, spoons to quarters, and weights to 5 g. Pancakes for two take one egg and 85 g of flour.',
      ],
    ],
  });

/** The threads of the second sample server. */
export const homeLabThreads = () => [fullDisk(), certificates(), recipes()];
