import { projectLabel } from '~/core/sessions/projects';
import type { Space } from '~/core/sessions/reads/listAnswers';
import { translate } from '~/i18n/runtime';

/** What a space is called on the screen. */
export function spaceName({ kind, name }: Space, t = translate): string {
  if (kind === 'inbox') return t('chats.spaceInbox');
  if (kind === 'people') return t('chats.spaceOthers');
  return kind === 'project' ? projectLabel(name, undefined, t) : name;
}

/** The chosen spaces on one key: the first by its name, the others as a number. */
export function chosenSpacesText(chosen: string[], spaces: Space[], t = translate): string {
  const [first, ...others] = chosen;
  if (first === undefined) return t('chats.anySpace');
  const space = spaces.find(({ id }) => id === first);
  const name = space ? spaceName(space, t) : first;
  return others.length ? t('chats.spacesMore', { name, n: others.length }) : name;
}
