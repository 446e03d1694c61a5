/*
 * Checks which suggestions a repository state gives, and how long a dismissed one stays hidden.
 * The table lays small changes over a clean repository and compares the result as one line of
 * text, so the order of suggestions is tested as well. The second test seeds the storage, fixes
 * the clock and reads back what a dismissal writes.
 */
import { expect, test, vi } from 'vitest';
import type { Commit, RepoState } from '~/core/api/conversations/repository';
import type { Issue } from '~/core/model/sessionRow';
import { startCore } from '~/core/net/testCore';
import { repoNudges } from './repoNudges';

/**
 * In seconds, like commit times. It is large enough that a commit 49 hours earlier still has a
 * time above 0, which `repoNudges` requires.
 */
const now = 1_000_000;
const branches = { branch: 'main', default_branch: 'main', needs_pr: false, remote: null, links: null };
const clean: RepoState = { ...branches, changed: 0, ahead: 0, behind: 0, files: [], more: 0, history: [] };
const commit = (more: Partial<Commit>): Commit => ({ sha: 'a', full: 'a', subject: '', author: '', at: now, ...more });
/**
 * Only the newest commit with checks counts: a success listed before a failure gives no
 * suggestion.
 */
const checked = (state: string) => commit({ ci: { state, checks: [] } });
/**
 * With 24 hours the commit is 86,400 seconds old, exactly one day, so the count is 1. 23 hours
 * rounds down to 0 and gives nothing; 49 hours rounds down to 2.
 */
const unpushedFor = (hours: number) => ({ ahead: 1, history: [commit({ pushed: false, at: now - hours * 3_600 })] });
const open: Issue = { state: 'open' };

test.each<[string, Partial<RepoState>, Issue | null, string]>([
  ['nothing to do', {}, null, ''],
  ['failed checks', { changed: 2, more: 2, history: [commit({}), checked('error')] }, null, 'ci-failed, save 2, track'],
  ['checks that passed since', { history: [checked('success'), checked('failure')] }, null, ''],
  ['changes on a reviewed branch', { needs_pr: true, changed: 1 }, open, 'pr-needed'],
  ['the same on another branch', { needs_pr: true, changed: 1, more: 1, branch: 'x' }, open, 'save 1'],
  ['a commit of 23 hours', unpushedFor(23), open, ''],
  ['one of 24 hours', unpushedFor(24), open, 'unpushed 1'],
  ['one of 49 hours', unpushedFor(49), open, 'unpushed 2'],
  ['a merged pull request', {}, { ...open, forge: { pr: { state: 'merged' } } }, 'pr-merged'],
])('%s', (_, repo, issue, expected) => {
  const nudges = repoNudges({ ...clean, ...repo }, issue, now);
  // A suggestion without a count is reduced to its id, because the trailing space is trimmed.
  expect(nudges.map(({ id, vars }) => `${id} ${vars?.count ?? ''}`.trim()).join(', ')).toBe(expected);
});

test('a dismissed suggestion returns after a day, and is pruned on the next dismissal', async () => {
  // In milliseconds, unlike the outer `now`, because dismissals are stored with `Date.now()`.
  const now = 1e12;
  const hour = 3_600_000;
  const key = 'mivora.gitNudges.notNow';
  vi.setSystemTime(now);
  const { storage } = await startCore({
    [key]: JSON.stringify({ 't:save': now - 25 * hour, 't:track': now - 23 * hour }),
  });
  const { isNudgeNotNow, markNudgeNotNow } = await import('./repoNudges');
  expect([isNudgeNotNow('t', 'save'), isNudgeNotNow('t', 'track'), isNudgeNotNow('u', 'track')]).toEqual([
    false,
    true,
    false,
  ]);
  markNudgeNotNow('u', 'save');
  // The entry of 25 hours is dropped, the one of 23 hours stays, and the new one is stamped with
  // the fixed time.
  expect(JSON.parse(storage.get(key) ?? '')).toEqual({ 't:track': now - 23 * hour, 'u:save': now });
  vi.useRealTimers();
});
