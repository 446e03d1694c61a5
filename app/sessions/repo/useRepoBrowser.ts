import { useState } from 'react';
import {
  type ChangedFile,
  type Commit,
  fetchRepoCommit,
  fetchRepoState,
  fetchRepoTree,
  fetchRepoWho,
  type TreeEntry,
} from '~/core/api/conversations/repository';
import { useIgnoredFilesShown } from '~/core/device/switches';
import { useLoad } from '~/lib/async/useLoad';

export type RepoTab = 'changes' | 'history' | 'files';

export type RepoView =
  | { name: 'main' }
  | { name: 'file'; file: ChangedFile; commit?: Commit }
  | { name: 'blob'; entry: TreeEntry }
  | { name: 'commit'; sha: string }
  | { name: 'who'; focus: 'files' | 'commits' };

const main: RepoView = { name: 'main' };

/** Where the user is in the repository sheet, and the answers that are kept while they move between its views. */
export function useRepoBrowser(session: string) {
  const withIgnored = useIgnoredFilesShown();
  const [views, setViews] = useState<readonly RepoView[]>([main]);
  const [hasMoved, setHasMoved] = useState(false);
  const [chosenTab, setChosenTab] = useState<RepoTab>();
  // Each of these is null or false until its view is first opened, and then stays, so that its answer does.
  const [folder, setFolder] = useState<string | null>(null);
  const [sha, setSha] = useState<string | null>(null);
  const [wantsWho, setWantsWho] = useState(false);

  const repo = useLoad([session], (signal) => fetchRepoState(session, signal));
  const tree = useLoad(folder === null ? null : [session, folder, withIgnored], (signal) =>
    fetchRepoTree(session, folder ?? '', signal, withIgnored),
  );
  const commit = useLoad(sha === null ? null : [session, sha], (signal) => fetchRepoCommit(session, sha ?? '', signal));
  const who = useLoad(wantsWho ? [session] : null, (signal) => fetchRepoWho(session, signal));

  function show(next: RepoView) {
    setViews([...views, next]);
    setHasMoved(true);
    if (next.name === 'who') setWantsWho(true);
    if (next.name === 'commit' && next.sha !== commit.data?.full && next.sha !== commit.data?.sha) setSha(next.sha);
  }

  const back = views.length > 1 ? () => setViews(views.slice(0, -1)) : undefined;

  function setTab(next: RepoTab) {
    setChosenTab(next);
    if (next === 'files') setFolder(folder ?? '');
  }

  const hasOnlyHistory = repo.data?.files.length === 0 && repo.data.history.length > 0;
  const tab = chosenTab ?? (hasOnlyHistory ? 'history' : 'changes');
  const place = { view: views.at(-1) ?? main, hasMoved, show, back, tab, setTab, folder: folder ?? '', setFolder };
  return { session, withIgnored, ...place, repo, tree, commit, who };
}

/** What every view of the repository sheet is given. */
export interface RepoViewProps {
  browser: ReturnType<typeof useRepoBrowser>;
  /** Puts words into the reply box and closes the sheet. */
  ask: (text: string) => void;
  onClose: () => void;
}
