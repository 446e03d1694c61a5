import type { ChangedRoots } from '~/core/api/organiser/projects';
import type { ProjectRoot } from '~/core/api/settings/presets';
import type { TextKey, Translate } from '~/i18n/runtime';

/** Why no project can be made in a folder. */
interface FolderProblem {
  badge: TextKey;
  hint: TextKey;
  /** The key that makes the folder. */
  make?: TextKey;
  /** It has never been made, and there is no other. */
  isFirst?: boolean;
}

const problems = {
  unmounted: { badge: 'projectRoots.unmounted', hint: 'projectRoots.unmountedHint' },
  notYet: {
    badge: 'projectRoots.notYet',
    hint: 'projectRoots.notYetHint',
    make: 'projectRoots.create',
    isFirst: true,
  },
  missing: { badge: 'projectRoots.missing', hint: 'projectRoots.missingHint', make: 'projectRoots.recreate' },
} satisfies Record<string, FolderProblem>;

/** What keeps new projects out of a folder, if anything does. `count` is how many folders there are. */
export function folderProblem(folder: ProjectRoot, count: number): FolderProblem | undefined {
  if (!folder.missing) return undefined;
  if (folder.unmounted) return problems.unmounted;
  return folder.default && count === 1 ? problems.notYet : problems.missing;
}

/** The page in a few words, for an agent that is asked about it. */
export const foldersSummary = (t: Translate, folders: ProjectRoot[]) =>
  folders
    .map((folder) => {
      const marks = (['default', 'missing'] as const).filter((mark) => folder[mark]);
      return [folder.path, ...marks.map((mark) => `(${t(`projectRoots.${mark}`)})`)].join(' ');
    })
    .join(', ');

/** What to say once `path` was added to the folders `before`. */
export function addedText(t: Translate, path: string, before: ProjectRoot[], { roots, made }: ChangedRoots): string {
  const last = roots.at(-1);
  // A folder that was on the list already is not added at its end.
  const isNew = last && !before.some((folder) => folder.path === last.path);
  const label = (isNew && last.label) || path;
  return made.length > 0
    ? t('projectRoots.created', { list: made.join(', '), label })
    : t('projectRoots.added', { label });
}

/** What to say once a missing folder was made again, or was found to be there. */
export const recreatedText = (t: Translate, label: string, { made }: ChangedRoots) =>
  made.length > 0 ? t('projectRoots.recreated', { list: made.join(', ') }) : t('projectRoots.alreadyBack', { label });
