/*
 * Fills a list with weeks of finished threads. Each part of each project is combined with each
 * task, the combinations are put in a fixed scattered order, and the place in that order then
 * decides a thread's age, agent, tag and archive state. The first places also receive a special
 * mark each. scriptedThread finally turns every entry into a conversation of one request and one
 * reply.
 */
import { nowSeconds } from '~/lib/time';
import type { Json } from '../../http/answers';
import type { SampleThread } from '../../SampleThread';
import { days, hours, scriptedThread } from './script';

/** A title for a part of a project, and how the thread about it ended. */
const tasks: [title: string, recap: string][] = [
  ['Add tests for the %', 'Eleven new tests, all passing. One of them found an off-by-one error, which is fixed too.'],
  ['Why is the % so slow?', 'It ran one query per row. With a single query it takes 0.2 s instead of 9 s.'],
  ['Tidy up the %', 'Three copies of the same check are now one function. Nothing behaves differently.'],
  ['Document the %', 'The README has a new section, with an example that I ran to be sure it works.'],
  ['Handle empty input in the %', 'Fixed: it now returns an empty result, and a test keeps it that way.'],
  [
    'Review my changes to the %',
    'Looks good. Two names could be clearer, and one error is swallowed; I left comments.',
  ],
  ['Better error messages in the %', 'Each error now names the file and says what to do next.'],
];

/** The parts of each project, and its usual tag. */
export const deskProjects: Record<string, string[]> = {
  harbour: ['work', 'tide parser', 'station picker', 'weather feed', 'offline cache'],
  'harbour-app': ['work', 'home widget', 'push alerts', 'sign-in screen'],
  'harbour-tides-v2': ['experiment', 'harmonic model'],
  ledger: ['finance', 'invoice import', 'yearly report', 'bank sync'],
  greenhouse: ['garden', 'moisture sensor', 'vent controller'],
  blog: ['writing', 'RSS feed', 'image pipeline'],
  shop: ['work', 'checkout', 'stock count', 'shipping labels'],
  '': ['chores', 'dotfiles installer'],
};

export const boathouseProjects: Record<string, string[]> = {
  'home-lab': ['servers', 'nightly backup', 'reverse proxy', 'DNS setup'],
  cookbook: ['kitchen', 'shopping list', 'unit converter'],
};

const agents = [
  { harness: 'claude', model_label: 'Large' },
  { harness: 'codex', model_label: 'Standard' },
  { harness: 'claude', model_label: 'Fast' },
  { harness: 'claude', model_label: 'Large' },
  { harness: 'gemini', model_label: 'Pro' },
];

/** What the user has done with the newest threads, so that every mark and every "Show" has a row. */
function marks(now: number): Json[] {
  const forge = { repo: 'ada/harbour', number: 212, pr: { number: 214, ci: { state: 'success' } } };
  return [
    { top: now - days, changes: { files: 3, commits: 1, at: now - hours } },
    { issue: { state: 'open', opened: now - 2 * days, forge } },
    { marked_unread: true },
    { remind: { at: Math.ceil(now / hours) * hours + 20 * hours, held: now - 14 * hours } },
    { mail_from: 'ledger' },
    { quiet: { until: null, at: now - days } },
    { draft_at: now - 5 * hours, last_from_you: true },
    { mail_from: 'shop' },
    { issue: { state: 'done', opened: now - 6 * days, done: now - days } },
    { archived: true, archived_at: now - days, remind: { at: now + 4 * days, held: now - 3 * days } },
    { changes: { files: 12, commits: 0, at: now - 2 * days } },
    { move_failed: { project: 'shop', error: 'The folder is not empty' } },
    { frozen: { host: 'old-laptop' } },
  ];
}

/** Several weeks of finished work in some projects. The newest is some hours old; many old ones are archived. */
export function pastThreads(projects: Record<string, string[]>, prefix: string): SampleThread[] {
  const now = nowSeconds();
  const marked = marks(now);
  const parts = Object.entries(projects).flatMap(([project, [tag, ...names]]) =>
    names.map((name) => ({ project, tag, name })),
  );
  const all = parts.flatMap((part, p) =>
    tasks.map(([title, recap], t) => ({ ...part, title, recap, order: (p * 37 + t * 53) % 101 })),
  );
  all.sort((one, other) => one.order - other.order);
  return all.map(({ project, tag, name, recap, ...task }, at) => {
    const title = task.title.replace('%', name);
    // The newest thread is 6 hours old and each next one 5.5 hours older: position 2 is 17 hours
    // old, position 20 is 116.
    const age = (6 + at * 5.5) * hours;
    // Starts at position 21 and takes every third thread. Tags go to remainder 1, so a thread
    // archived by this rule has no tag.
    const archived = at > 20 && at % 3 === 0;
    return scriptedThread({
      session: `${prefix}-${at + 1}`,
      title,
      project,
      age,
      recap,
      row: {
        live: false,
        you_at: now - age - 120,
        tags: at % 3 === 1 ? [tag] : [],
        ...agents[at % agents.length],
        ...(archived && { archived, archived_at: now - age + hours }),
        ...marked[at],
      },
      exchanges: [[title, recap]],
    });
  });
}
