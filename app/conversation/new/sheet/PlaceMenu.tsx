/*
 * Renders two menus over the same place state, and each click writes back through the form's
 * change function. An existing place counts as chosen only in mode 'none', so none of them is
 * marked while a new project or worktree is being set up. The default entry has the path '', which
 * matches an empty folder.
 */
import type { NewChatSetup } from '~/conversation/new/form/useNewChatForm';
import { projectLabel } from '~/core/sessions/projects';
import { useTranslate } from '~/i18n/runtime';
import { MailCount } from '~/sessions/spaces/counts';
import { MenuItem } from '~/shell/overlay/MenuItem';

/** The server's places, and the two ways to make a new one. */
export function PlaceMenu({ setup: { places, place, change } }: { setup: NewChatSetup }) {
  const t = useTranslate();
  const { mode, folder, source } = place;
  const label = t('newChat.where');
  // A source picked earlier wins, then the folder chosen in the first menu, then the first place.
  // With source '' and folder '/a' the worktree starts from '/a'; with no places at all it stays
  // ''.
  const pickWorktree = () => change({ mode: 'worktree', source: source || folder || (places[0]?.path ?? '') });
  return (
    <>
      <div className="new-places" role="menu" aria-label={label}>
        {[{ name: t('newChat.default'), path: '', mail: 0 }, ...places].map(({ name, path, mail }) => (
          <MenuItem
            key={path}
            chosen={mode === 'none' && path === folder}
            title={path || undefined}
            onClick={() => change({ mode: 'none', folder: path })}
          >
            {projectLabel(name, undefined, t)} {mail ? <MailCount n={mail} /> : null}
          </MenuItem>
        ))}
      </div>
      <div role="menu" aria-label={label}>
        <MenuItem chosen={mode === 'project'} onClick={() => change({ mode: 'project' })}>
          {t('newChat.newProject')}
        </MenuItem>
        <MenuItem chosen={mode === 'worktree'} onClick={pickWorktree}>
          {t('newChat.newWorktree')}
        </MenuItem>
      </div>
    </>
  );
}
