import * as v from 'valibot';
import type { RepoState } from '~/core/api/conversations/repository';
import { forgeIssueRef } from '~/core/model/git/forge';
import type { Issue } from '~/core/model/sessionRow';
import type { TextKey, TextParams, Translate } from '~/i18n/runtime';
import { validEntries } from '~/lib/data/fields';
import { storedStore, useStore } from '~/lib/store';

const day = 86_400;

/** A suggestion about work that is in an awkward state. */
export interface Nudge {
  id: 'ci-failed' | 'pr-merged' | 'pr-needed' | 'save' | 'unpushed' | 'track';
  /** The placeholders of its texts. */
  vars?: TextParams;
  /** Puts a request into the reply box, or sets the state of the thread's issue. */
  act: { ask: TextKey } | { issue: 'open' | 'done' };
}

/** The sentence that asks the agent to mention the thread's issue; empty unless that is on the forge. */
export function mentionIssue(t: Translate, issue: Issue | null): string {
  const { repo, number } = issue?.forge ?? {};
  return repo && number ? t('nudge.refWords', { ref: forgeIssueRef(repo, number) }) : '';
}

const hasWorkToShare = ({ changed, ahead }: RepoState) => changed > 0 || ahead > 0;

function failedChecks({ history }: RepoState): Nudge | undefined {
  const { sha, subject, ci } = history.find((commit) => commit.ci) ?? {};
  if (ci?.state !== 'failure' && ci?.state !== 'error') return undefined;
  return {
    id: 'ci-failed',
    vars: { sha, subject, at: ci.url ? ` (${ci.url})` : '' },
    act: { ask: 'nudge.ci-failed.words' },
  };
}

function mergedPullRequest(issue: Issue | null): Nudge | undefined {
  const pr = issue?.forge?.pr;
  if (issue?.state !== 'open' || pr?.state !== 'merged') return undefined;
  return { id: 'pr-merged', vars: { number: String(pr.number ?? '') }, act: { issue: 'done' } };
}

function unsharedWork(repo: RepoState, now: number): Nudge | undefined {
  const { branch, default_branch, needs_pr, changed, ahead, files, more, history } = repo;
  const isOnDefaultBranch = branch !== '' && branch === default_branch;
  if (needs_pr && isOnDefaultBranch && hasWorkToShare(repo)) {
    return { id: 'pr-needed', act: { ask: 'nudge.pr-needed.words' } };
  }
  if (changed > 0) return { id: 'save', vars: { count: files.length + more }, act: { ask: 'nudge.save.words' } };

  const unpushedTimes = history.filter(({ pushed, at }) => pushed === false && at > 0).map(({ at }) => at);
  const days = Math.floor((now - Math.min(now, ...unpushedTimes)) / day);
  if (ahead === 0 || days < 1) return undefined;
  return { id: 'unpushed', vars: { count: days }, act: { ask: 'thread.gitAskPushWords' } };
}

/** The suggestions that apply to a repository at a time in seconds, the most urgent first. */
export function repoNudges(repo: RepoState, issue: Issue | null, now: number): Nudge[] {
  const nudges = [failedChecks(repo), mergedPullRequest(issue), unsharedWork(repo, now)];
  if (!issue && hasWorkToShare(repo)) nudges.push({ id: 'track', act: { issue: 'open' } });
  return nudges.filter((nudge) => nudge !== undefined);
}

const hiddenForMs = 24 * 60 * 60 * 1_000;

/** When each repository suggestion was dismissed, in ms, by thread and suggestion. */
const hiddenAt = storedStore('mivora.gitNudges.notNow', validEntries(v.number()), {});

const keyOf = (session: string, id: string) => `${session}:${id}`;
const isFresh = (at = 0) => Date.now() - at < hiddenForMs;

/** Dismisses a suggestion for a day. */
export const markNudgeNotNow = (session: string, id: string) =>
  hiddenAt.set((all) => ({
    ...Object.fromEntries(Object.entries(all).filter(([, at]) => isFresh(at))),
    [keyOf(session, id)]: Date.now(),
  }));

/** Components pass the result of `useHiddenNudges`, so that they re-render when it changes. */
export const isNudgeNotNow = (session: string, id: string, all = hiddenAt.get()) => isFresh(all[keyOf(session, id)]);
export const useHiddenNudges = () => useStore(hiddenAt);
