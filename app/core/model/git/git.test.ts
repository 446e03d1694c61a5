/*
 * Checks the short labels made from repository data and the round trip between diff text and rows.
 * Most expected values sit on a boundary: a rounding limit, the order of two checks, or the
 * longest quote that is left uncut.
 */
import { expect, test } from 'vitest';
import { addedBlocks, fileChangeKind, gitChipText, sumChanges } from './changes';
import { ciStateKey, forgeIssueRef, forgeName } from './forge';
import { diffText, parseUnifiedDiff } from './parseUnifiedDiff';

test.each([
  [{ branch: 'main', changed: 3, ahead: 2, behind: 0 }, 'main ±3 ↑2'],
  [{ branch: '', changed: 0, ahead: 0, behind: 0 }, 'detached'],
  [{ branch: 'x', changed: 0, ahead: 0, behind: 4 }, 'x ↓4'],
])('a repository reads %o as %s', (git, text) => {
  expect(gitChipText(git, 'detached')).toBe(text);
});

// 1 of 100 rounds to 0 blocks but is raised to 1; 100 of 101 rounds to 5 but leaves one for the
// removed line; an even split gives 2.5, rounded up to 3.
test.each([
  [1, 99, 1],
  [0, 10, 0],
  [10, 0, 5],
  [100, 1, 4],
  [1, 1, 3],
])('%d added and %d removed lines show %d blocks as added', (added, removed, blocks) => {
  expect(addedBlocks(added, removed)).toBe(blocks);
});

test('files, checks and forges have their names', () => {
  // `AD` is new because A is tested before D, and `??` holds none of the letters, so only the flag
  // makes it new.
  const kinds = ['??', 'AD', ' D', 'RM', ' M'].map((status) => fileChangeKind({ status, untracked: status === '??' }));
  expect(kinds).toEqual(['new', 'new', 'del', 'ren', 'mod']);
  expect(sumChanges([{ added: 2 }, { added: 1, removed: 4 }, {}])).toEqual([3, 4]);
  expect([ciStateKey('failure'), ciStateKey('queued')]).toEqual(['ci.failure', 'ci.pending']);
  const forges = [
    { kind: 'forgejo', host: 'codeberg.org' },
    { kind: 'gitea', host: 'git.test' },
    { kind: 'other', host: 'git.test' },
  ];
  expect(forges.map(forgeName)).toEqual(['Codeberg', 'Gitea', 'git.test']);
  expect(forgeIssueRef('ann/tools/app', 12)).toBe('app#12');
});

test('a long diff is cut', () => {
  const rows = Array.from({ length: 50 }, (_, at) => ({ kind: 'add' as const, text: `line ${at + 1}` }));
  const lines = diffText({ head: '@@ -0,0 +1,50 @@', rows }).split('\n');
  expect([lines.length, lines[0], lines[1], lines[41], lines[42], lines[43]]).toEqual([
    44,
    '```diff',
    '@@ -0,0 +1,50 @@',
    '+line 40',
    '…',
    '```',
  ]);
  const kinds = (['del', 'ctx', 'note'] as const).map((kind) => ({ kind, text: 'x' }));
  expect(diffText({ head: '@@', rows: kinds })).toBe('```diff\n@@\n-x\n x\n\\ x\n```');
});

test('a hunk that holds a fence is quoted in a longer one', () => {
  const lines = diffText({ head: '@@', rows: [{ kind: 'ctx', text: '````' }] }).split('\n');
  expect([lines[0], lines.at(-1)]).toEqual(['`````diff', '`````']);
});

test('a diff is numbered from each hunk’s header', () => {
  // Inside a hunk, `--- dashes` is a removed line whose text is `-- dashes`, not a file header.
  // The empty line counts as context and advances both numbers, while the note advances neither.
  const diff =
    '--- a/x\n+++ b/x\n@@ -3,3 +7,3 @@ tide()\n-old\n+new\n\n end\n\\ No newline\n@@ -20 +24 @@\n--- dashes\n';
  const hunks = parseUnifiedDiff(diff).map(({ context, rows }) => [
    context,
    ...rows.map(({ kind, oldLine, newLine, text }) => `${kind} ${oldLine} ${newLine} ${text}`),
  ]);
  expect(hunks).toEqual([
    ['tide()', 'del 3 null old', 'add null 7 new', 'ctx 4 8 ', 'ctx 5 9 end', 'note null null No newline'],
    ['', 'del 20 null -- dashes'],
  ]);
});
