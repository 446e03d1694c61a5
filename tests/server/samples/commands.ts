/**
 * Builds the flat list of slash commands that the sample agent offers. Each group is written as a
 * map from name to description, and the helper turns every pair into an entry that carries its
 * group: `compact` becomes `{ name: 'compact', description, group: 'Claude Code' }`. Groups and
 * commands keep the order in which they are written.
 */
const inGroup = (group: string, commands: Record<string, string>) =>
  Object.entries(commands).map(([name, description]) => ({ name, description, group }));

/** The slash commands of the sample agent. */
export const sampleCommands = [
  ...inGroup('Claude Code', {
    compact: 'Shorten the conversation so far. Add a few words to say what the summary must keep.',
    context: 'Show how much of the context is in use.',
    review: 'Review the changes on this branch.',
  }),
  ...inGroup('This project', {
    deploy: 'Publish the site to staging. Runs the checks first, and stops at the first failure.',
    'refresh-tides': 'Fetch next month’s tide tables for every harbour.',
    release: 'Tag a release and write its notes.',
  }),
  ...inGroup('Yours', {
    standup: 'Sum up what changed since yesterday, in three lines.',
    explain: 'Explain the last change as if to a new colleague.',
  }),
  ...inGroup('Charts', {
    'charts:plot': 'Plot a column of a CSV file. Writes a PNG next to the file and shows it here.',
    'charts:compare': 'Draw two series in one chart.',
  }),
  ...inGroup('', { rename: 'Give this thread another name.' }),
];
