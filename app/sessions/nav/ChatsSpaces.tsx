import { ChevronDown, SquarePen } from 'lucide-react';
import { useState } from 'react';
import { Link } from 'react-router';
import { useCanStartAgentChats } from '~/core/device/rules';
import { projectFolderFor, projectLabel } from '~/core/sessions/projects';
import type { TargetsList } from '~/core/sessions/reads/listAnswers';
import type { StateMap } from '~/core/sessions/reads/states';
import { chatRowTests } from '~/core/sessions/rows/rowTests';
import { useTranslate } from '~/i18n/runtime';
import { type ChatsView, setChatsSpaces } from '~/sessions/chats/chatsView';
import { SpacesSheet } from '~/sessions/spaces/SpacesSheet';
import { chosenSpacesText, listedSpaces, spacesForNewChat, tallySpaces } from '~/sessions/spaces/spaces';

/** The spaces of the sheet. The project that a checkout was made of may be missing in the server's own list. */
const spacesOnOffer = (list?: TargetsList) => (list ? listedSpaces(list.spaces, list.project_checkouts) : []);

interface NewChatLinkProps {
  list?: TargetsList;
  spaces: string[];
  leave: () => void;
}

/** Starts a conversation with the project and tags of the chosen spaces. */
function NewChatLink({ list, spaces, leave }: NewChatLinkProps) {
  const t = useTranslate();
  const { project, tags } = spacesForNewChat(spaces, spacesOnOffer(list));
  const folder = projectFolderFor(list?.sessions ?? [], list?.places ?? [], project);
  const query = new URLSearchParams();
  if (folder) query.set('cwd', folder);
  if (tags.length) query.set('tags', tags.join(','));
  const label = [t('home.newChat'), folder && project && projectLabel(project, undefined, t)]
    .filter(Boolean)
    .join(' · ');
  return (
    <Link
      className="icon-key"
      data-testid="menu-new-chat"
      to={{ pathname: '/new', search: query.toString() }}
      title={label}
      aria-label={label}
      onClick={leave}
    >
      <SquarePen size="1.15em" aria-hidden="true" />
    </Link>
  );
}

interface ChatsSpacesProps {
  list?: TargetsList;
  states: StateMap;
  view: ChatsView;
  leave: () => void;
}

/** The spaces filter and the new-chat link. */
export function ChatsSpaces({ list, states, view, leave }: ChatsSpacesProps) {
  const t = useTranslate();
  const [choosing, setChoosing] = useState(false);
  const canStart = useCanStartAgentChats();
  const spaces = list?.spaces ?? [];
  return (
    <fieldset className="menu-row menu-spaces" aria-label={t('nav.chatsFilters')}>
      <button
        type="button"
        className={view.spaces.length ? 'pill on' : 'pill'}
        aria-haspopup="dialog"
        onClick={() => setChoosing(true)}
      >
        {chosenSpacesText(view.spaces, spacesOnOffer(list), t)} <ChevronDown size="1em" aria-hidden />
      </button>
      {canStart && <NewChatLink list={list} spaces={view.spaces} leave={leave} />}
      {choosing && (
        <SpacesSheet
          chips={tallySpaces(spaces, list?.sessions ?? [], chatRowTests(states))}
          chosen={view.spaces}
          onChange={setChatsSpaces}
          onClose={() => setChoosing(false)}
        />
      )}
    </fieldset>
  );
}
