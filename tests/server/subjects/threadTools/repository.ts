/*
 * Answers questions about a thread's git repository from plain data, without running git. The
 * route finds the repository by session, and `answer` picks one kind of reply from the query:
 * people, a folder, a file's text, a change, a commit or the whole state. The totals and line
 * counts are derived from the lists of changes and commits, so a sample does not have to state
 * them.
 */
import { HttpError, type Json } from '../../http/answers';
import { get } from '../../http/route';
import { tideApiRepo, tideApiThread } from '../../samples/threads/tideApi';
import { defineSubject } from '../../subject';

/** A changed file; its line counts are taken from its diff. */
interface SampleChange extends Json {
  path: string;
  status: string;
  diff?: string;
}

/** A repository as a test or sample describes it. */
export interface SampleRepo {
  /** Fields of its state: branch, remote, links and the like. */
  head: Json;
  changes: SampleChange[];
  commits: (Json & { full: string; pushed: boolean; files: SampleChange[] })[];
  /** The text of each file, by path. */
  texts: Record<string, string>;
  ignored: string[];
  who: Json;
}

/**
 * Leaves the diff out of the listing and gives its counts instead: `+a`, `+b` and `-c` on three
 * lines give 2 added and 1 removed. Without a diff both are 0.
 */
function listed({ diff = '', ...file }: SampleChange): Json {
  const count = (sign: string) => diff.split('\n').filter((line) => line.startsWith(sign)).length;
  return { ...file, untracked: file.status === '??', added: count('+'), removed: count('-') };
}

const described = ({ files, ...commit }: SampleRepo['commits'][number]) => ({
  ...commit,
  sha: commit.full.slice(0, 7),
  files: files.map(listed),
});

/**
 * `head` may override `behind`, but `changed` and `ahead` come after it and are always counted.
 */
const counts = ({ head, changes, commits }: SampleRepo) => ({
  behind: 0,
  ...head,
  changed: changes.length,
  ahead: commits.filter(({ pushed }) => !pushed).length,
});

/**
 * A folder has no text of its own, so its `size` is undefined.
 */
function fileFacts({ texts, changes, ignored }: SampleRepo, path: string): Json {
  const status = changes.find((change) => change.path === path)?.status;
  return { size: texts[path]?.length, status, ignored: ignored.includes(path) };
}

function listFolder(repo: SampleRepo, tree: string, withIgnored: boolean): Json {
  // The slash keeps `src` from matching `src2/a.ts`; the root is an empty string and matches every
  // path.
  const prefix = tree && `${tree}/`;
  const paths = Object.keys(repo.texts).filter(
    (path) => path.startsWith(prefix) && (withIgnored || !repo.ignored.includes(path)),
  );
  // In folder `src`, the path `src/api/tides.ts` gives `api`; the Set merges the many files of one
  // subfolder into one entry.
  const names = new Set(paths.map((path) => path.slice(prefix.length).split('/')[0]));
  const entries = [...names].map((name) => {
    const path = prefix + name;
    // Counts changes below a folder; for a file this is 0, and its own change shows in `status`.
    const changed = repo.changes.filter((change) => change.path.startsWith(`${path}/`)).length;
    return { path, name, folder: !(path in repo.texts), changed, ...fileFacts(repo, path) };
  });
  // Puts folders first; the sort is stable, so each group keeps the order of `texts`.
  return { tree, entries: entries.sort((one, other) => Number(other.folder) - Number(one.folder)) };
}

function answer(repo: SampleRepo, query: URLSearchParams): Json {
  const { tree, blob, path, commit: sha } = Object.fromEntries(query);
  if (query.has('who')) return repo.who;
  // Compared with undefined because an empty `tree` asks for the root folder.
  if (tree !== undefined) return listFolder(repo, tree, query.has('ignored'));
  if (blob !== undefined) return { ...fileFacts(repo, blob), text: repo.texts[blob] };
  // A prefix is enough, so the seven-character `sha` from a listing finds its commit.
  const commit = sha ? repo.commits.find(({ full }) => full.startsWith(sha)) : undefined;
  if (sha && !commit) throw new HttpError(404, 'no such commit');
  // Looks in the commit if one is given, else in the uncommitted changes, and keeps the diff. An
  // unknown path gives an empty object.
  if (path) return { ...(commit?.files ?? repo.changes).find((change) => change.path === path) };
  if (commit) return described(commit);
  return { ...counts(repo), files: repo.changes.map(listed), history: repo.commits.map(described) };
}

/** The repositories that threads work in, by session. */
export const repository = defineSubject({
  state: () => new Map<string, SampleRepo>(),
  routes: (repos) => [
    get('/session/git', ({ query }) => {
      const repo = repos.get(query.get('session') ?? '');
      if (!repo) throw new HttpError(404, 'This thread’s folder is not a git repository.');
      return answer(repo, query);
    }),
  ],
  samples(repos, server) {
    const thread = tideApiThread();
    const repo = tideApiRepo();
    const git = counts(repo);
    // The totals are taken once here; later edits to the repository reach the git route but not
    // these fields.
    thread.more.git = git;
    thread.row.changes = { files: git.changed, commits: git.ahead, at: thread.row.at };
    repos.set(thread.row.session, repo);
    server.add(thread);
  },
});
