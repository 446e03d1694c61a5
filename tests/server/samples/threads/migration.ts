/*
 * Generates one very long conversation instead of writing it out. Ten layers, ten areas and ten
 * modules combine into 1,000 file paths, and each path becomes one exchange of a request and a
 * reply, which scriptedThread turns into two messages. The wording rotates through short lists, so
 * the result is the same on every run apart from the times.
 */
import { type Exchange, edits, hours, reads, runs, scriptedThread } from './script';

const areas = 'orders cart catalogue checkout customers shipping returns reviews coupons stock'.split(' ');
const modules = 'api model list detail form filters search import export history'.split(' ');
const layers = ['server', 'web', 'admin', 'mobile', 'jobs', 'reports', 'mail', 'till', 'partner', 'shared'];

const findings = [
  'An id was a number in one place and a string in another. It is a string everywhere now.',
  'No surprises here: only the parameters needed types.',
  'The compiler found a real bug: a missing `await` meant that errors were never caught.',
  'One function could return `null`, and two of its callers did not check. Both do now.',
  'I replaced three `any` casts with a schema that checks the response.',
  'Two exports were not used anywhere, so I removed them.',
  'Dates were passed around as strings. They are now parsed once, where they come in.',
];

/**
 * Three requests and seven findings rotate independently, so the same pair comes back only after
 * 21 files.
 */
const requests = [
  (file: string) => `Next, ${file}.`,
  (file: string) => `Looks good. Carry on with ${file}.`,
  (file: string) => `Now ${file}, please. Keep the behaviour as it is.`,
];

/** A thread of 2,000 messages, for trying out scrolling, finding and loading earlier messages. */
export function migrationThread() {
  // The module changes fastest and the layer slowest, so index 123 is web/catalogue/detail. Adding
  // or removing a word in one of the lists changes the total, and the recap's "1,000" is plain
  // text that does not follow.
  const files = layers.flatMap((layer) => areas.flatMap((area) => modules.map((name) => `${layer}/${area}/${name}`)));
  const exchanges = files.map((file, index): Exchange => {
    // Counts down from 999 at the first file to 0 at the last, where the closing sentence takes
    // over.
    const left = files.length - index - 1;
    const progress = left ? `Files left: ${left}.` : 'That was the last file, and strict mode is now on everywhere.';
    return [
      requests[index % requests.length]?.(`${file}.js`) ?? '',
      reads(`${file}.js`),
      edits(`${file}.ts`),
      runs('Check the types', 'npx tsc', 'no errors'),
      `\`${file}.ts\` is converted. ${findings[index % findings.length]} ${progress}`,
    ];
  });
  return scriptedThread({
    session: 'migration',
    title: 'Move the shop to TypeScript',
    project: 'shop',
    age: 2 * hours,
    recap: 'All 1,000 files are converted.',
    row: { live: false },
    exchanges,
  });
}
