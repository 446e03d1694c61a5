/*
 * Supplies the list rows and small marks that the repository views share: changed files, tree
 * entries, commits and line counts. Rows load nothing themselves; they draw the record they are
 * given and report a press through `onOpen`. Marks are left out when there is nothing to tell,
 * such as a count of 0 or an unknown time, so callers can pass their records as they are.
 */
import { ChevronRight, File, Folder } from 'lucide-react';
import type { ChangedFile, Commit, TreeEntry } from '~/core/api/conversations/repository';
import { formatSize, splitPath } from '~/core/files/describe';
import { addedBlocks, fileChangeKind } from '~/core/model/git/changes';
import { formatDate, useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { showDirectionMarks } from '~/lib/text';
import { CiDot } from '~/shell/controls/CiDot';
import { Button } from '~/shell/ui/Button';

const Chevron = () => <ChevronRight className="repo-chevron" size="1.1em" aria-hidden />;

const FolderIcon = () => <Folder className="git-ico" fill="currentcolor" aria-hidden="true" />;
const FileIcon = () => <File className="git-ico file" aria-hidden="true" />;

/** "+12 −3"; a side without lines is left out. */
export const LineCounts = ({ added = 0, removed = 0 }: { added?: number; removed?: number }) => (
  <span className="repo-counts">
    {added > 0 && <span className="add">+{added}</span>} {removed > 0 && <span className="del">−{removed}</span>}
  </span>
);

/**
 * Shows a file's state as one letter, with a translated label for screen readers.
 */
function StateLetter({ status, untracked }: { status: string; untracked: boolean }) {
  const t = useTranslate();
  // The kind is used as a CSS class and as the end of a text key, so each kind that
  // `fileChangeKind` returns needs both a style and a `thread.gitState_` text. The letter is found
  // separately: untracked gives N, otherwise the first capital in the status is taken, so ` M`
  // gives M and `AM` gives A. A status without a capital shows a question mark.
  const kind = fileChangeKind({ status, untracked });
  return (
    <span className={`repo-letter ${kind}`} role="img" aria-label={t(`thread.gitState_${kind}`)}>
      {untracked ? 'N' : (/[A-Z]/.exec(status)?.[0] ?? '?')}
    </span>
  );
}

/**
 * One entry for each block of the bar, so the length of this list sets how many are drawn.
 */
const places = [0, 1, 2, 3, 4];

/** How much of a change was added and how much removed, at a glance. */
function GitBlocks({ added, removed }: { added: number; removed: number }) {
  // A change without counted lines has no proportion to show, so it gets no bar.
  if (!added && !removed) return null;
  // Blocks below this number are drawn as added and the rest as removed: with 3, places 0 to 2 are
  // added and 3 and 4 removed.
  const adds = addedBlocks(added, removed);
  return (
    <span className="git-blocks" aria-hidden="true">
      {places.map((place) => (
        <i key={place} className={place < adds ? 'add' : 'del'} />
      ))}
    </span>
  );
}

/**
 * Shows line counts and the bar, or a word where lines are not counted.
 */
function ChangeSize({ file: { untracked, binary, added = 0, removed = 0 } }: { file: ChangedFile }) {
  const t = useTranslate();
  // Untracked is tested first in the text as well, so a new binary file is called new, not binary.
  if (untracked || binary)
    return <span className="hint">{t(untracked ? 'thread.gitNew' : 'thread.gitBinaryShort')}</span>;
  return (
    <>
      <LineCounts added={added} removed={removed} />
      <GitBlocks added={added} removed={removed} />
    </>
  );
}

/** A changed file. Without `onOpen` it cannot be pressed. */
export function RepoChangeRow({ file, tag, onOpen }: { file: ChangedFile; tag?: string; onOpen?: () => void }) {
  // A renamed or moved file shows its old path in place of its folder; the folder appears when
  // `from` is empty.
  const [folder, name] = splitPath(file.path);
  return (
    <li>
      <Button className="repo-row" disabled={!onOpen} onClick={onOpen}>
        <StateLetter status={file.status} untracked={file.untracked} />
        <span className="repo-name">
          <strong>{name}</strong>
          <small>{file.from ? `← ${showDirectionMarks(file.from)}` : folder}</small>
          {tag && <small className="warn">{tag}</small>}
        </span>
        <ChangeSize file={file} />
        {onOpen && <Chevron />}
      </Button>
    </li>
  );
}

/** A file or folder of the file browser. */
export function RepoTreeRow({ entry, onOpen }: { entry: TreeEntry; onOpen: () => void }) {
  const t = useTranslate();
  // Folders and files share one row but show different facts: a folder its number of changes and a
  // chevron, a file its state letter and size. The size is compared with `undefined`, so an empty
  // file still shows 0. An entry has no untracked flag of its own here, so the status `??` stands
  // for it.
  const { name, folder, ignored, changed, status, size } = entry;
  return (
    <li>
      <button
        type="button"
        className={classNames('repo-row', ignored && 'ignored')}
        data-testid={folder ? 'git-tree-folder' : 'git-tree-file'}
        onClick={onOpen}
      >
        {folder ? <FolderIcon /> : <FileIcon />}
        <strong className="repo-name">{showDirectionMarks(name)}</strong>
        {ignored && <span className="hint">{t('thread.gitIgnored')}</span>}
        {folder && changed > 0 && <span className="hint warn">±{changed}</span>}
        {!folder && status && <StateLetter status={status} untracked={status === '??'} />}
        {!folder && size !== undefined && <span className="hint">{formatSize(size)}</span>}
        {folder && <Chevron />}
      </button>
    </li>
  );
}

/**
 * `as const` keeps the literal types that date format options require; a plain object would widen
 * them to `string`.
 */
const timeFormat = { day: 'numeric', month: 'short', hour: 'numeric', minute: '2-digit' } as const;

/** A commit's hash, author and time, and whether it still has to be pushed. */
export function CommitMeta({ commit: { sha, author, at, pushed } }: { commit: Commit }) {
  // Commit times are in seconds and are multiplied by 1,000 for the date format; a time of 0 means
  // unknown and is left out. `pushed` is compared with `false`, so a commit whose push state is
  // missing gets no warning.
  const t = useTranslate();
  return (
    <>
      <code>{sha}</code> {author}
      {at > 0 && ` · ${formatDate(at * 1_000, timeFormat)}`}
      {pushed === false && <span className="warn"> · {t('thread.gitNotPushed')}</span>}
    </>
  );
}

/**
 * The first mark is the state of the checks if the commit has any, otherwise a plain dot that
 * warns about an unpushed commit. A commit with checks still says that it is not pushed, through
 * `CommitMeta`.
 */
export const CommitRow = ({ commit, onOpen }: { commit: Commit; onOpen: () => void }) => (
  <li>
    <button type="button" className="repo-row" onClick={onOpen}>
      {commit.ci ? <CiDot ci={commit.ci} /> : <span className={classNames('dot', commit.pushed === false && 'warn')} />}
      <span className="repo-name">
        <strong>{commit.subject}</strong>
        <small>
          <CommitMeta commit={commit} />
        </small>
      </span>
      <Chevron />
    </button>
  </li>
);

/** Says how many files a list leaves out. */
export function MoreFiles({ count }: { count: number }) {
  // For a count of 0 the result is `false`, which React draws as nothing, so callers need no
  // condition of their own.
  const t = useTranslate();
  return count > 0 && <p className="hint">{t('thread.gitMore', { count })}</p>;
}
