import * as v from 'valibot';
import { get, slow, withQuery } from '~/core/net/call';
import { flag, flags, list, maybe, maybeNumbers, number, orNull, text, texts } from '~/lib/data/fields';

const check = v.object({ name: v.string(), state: text, url: maybe(v.string()) });
const ci = maybe(v.object({ state: text, url: maybe(v.string()), checks: list(check) }));

const changedFile = v.object({
  /** Ends with "/" for a folder. */
  path: v.string(),
  /** The letters of the short git status; "??" for an untracked file. */
  status: text,
  /** The old path of a renamed file. */
  from: text,
  ...flags('untracked', 'binary'),
  ...maybeNumbers('added', 'removed'),
});
export type ChangedFile = v.InferOutput<typeof changedFile>;

const commit = v.object({
  /** The short hash; `full` is the complete one. */
  sha: v.string(),
  ...texts('full', 'subject', 'author'),
  at: number,
  /** False until it is pushed. */
  pushed: maybe(v.boolean()),
  ci,
});
export type Commit = v.InferOutput<typeof commit>;

const repoState = v.object({
  /** Empty while no branch is checked out. */
  ...texts('branch', 'default_branch'),
  /** The project requires pull requests. */
  needs_pr: flag,
  changed: number,
  ahead: number,
  behind: number,
  files: list(changedFile),
  /** How many changed files are not listed. */
  more: number,
  history: list(commit),
  remote: orNull(v.object(texts('host', 'kind'))),
  links: orNull(v.object(texts('branch', 'compare'))),
});

/** The state of a session's repository. */
export type RepoState = v.InferOutput<typeof repoState>;

const path = '/session/git';

export const fetchRepoState = (session: string, signal?: AbortSignal) =>
  get(withQuery(path, { session }), repoState, signal);

const whoChanged = v.object({
  threads: list(
    v.object({
      session: v.string(),
      title: text,
      /** It is the chat that was asked about. */
      here: flag,
      /** `how` is "shell" for a change that a command made. */
      files: list(v.object({ path: v.string(), how: text })),
      commits: list(v.string()),
    }),
  ),
  unclaimed: maybe(v.object({ files: list(v.string()), commits: list(v.string()) })),
});
export type WhoChanged = v.InferOutput<typeof whoChanged>;

/** Which chats made the changes and the commits. */
export const fetchRepoWho = (session: string, signal?: AbortSignal) =>
  get(withQuery(path, { session, who: 1 }), whoChanged, { ...slow, signal });

const fileDiff = v.object({ /** As unified diff. */ diff: text, ...flags('binary', 'truncated') });
export type FileDiff = v.InferOutput<typeof fileDiff>;

/** The uncommitted diff of a file. */
export const fetchRepoDiff = (session: string, file: string, signal?: AbortSignal) =>
  get(withQuery(path, { session, path: file }), fileDiff, signal);

const wholeCommit = v.object({ ...commit.entries, ...texts('body', 'url'), files: list(changedFile), more: number });

export const fetchRepoCommit = (session: string, sha: string, signal?: AbortSignal) =>
  get(withQuery(path, { session, commit: sha }), wholeCommit, signal);

export const fetchRepoCommitDiff = (session: string, sha: string, file: string, signal?: AbortSignal) =>
  get(withQuery(path, { session, commit: sha, path: file }), fileDiff, signal);

const treeEntry = v.object({
  path: v.string(),
  ...texts('name', 'status'),
  ...flags('folder', 'ignored'),
  /** How many files in the folder are changed. */
  changed: number,
  ...maybeNumbers('size'),
});
export type TreeEntry = v.InferOutput<typeof treeEntry>;

const tree = v.object({
  /** The folder; empty for the top. */ tree: text,
  url: text,
  entries: list(treeEntry),
  more: number,
});

export const fetchRepoTree = (session: string, folder: string, signal?: AbortSignal, ignored = false) =>
  get(withQuery(path, { session, tree: folder, ignored: ignored && 1 }), tree, signal);

const blob = v.object({ size: number, ...texts('status', 'url', 'text'), ...flags('ignored', 'binary', 'truncated') });

export const fetchRepoBlob = (session: string, file: string, signal?: AbortSignal, ignored = false) =>
  get(withQuery(path, { session, blob: file, ignored: ignored && 1 }), blob, signal);
