/*
 * Shows the button that names the chosen spaces, and beside it a link that starts a chat in them.
 * The choice itself is not kept here: it comes in with `view`, and the sheet sends changes to the
 * shared store through `setChatsSpaces`. Only whether the sheet is open is local.
 */
import { ChevronDown, SquarePen } from 'lucide-react';
import { useState } from 'react';
import { Link } from 'react-router';
import { useCanStartAgentChats } from '~/core/native/rules';
import { useServersInUse } from '~/core/servers/pairingHooks';
import { projectLabel } from '~/core/sessions/projects';
import type { TargetsList } from '~/core/sessions/reads/listAnswers';
import type { StateMap } from '~/core/sessions/reads/states';
import { chatRowTests } from '~/core/sessions/rows/rowTests';
import { useTranslate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';
import { dropHiddenAccounts, useHiddenAccounts } from '~/sessions/chats/accounts';
import { type ChatsView, setChatsSpaces } from '~/sessions/chats/chatsView';
import { newChatTarget } from '~/sessions/spaces/newChatTarget';
import { SpacesSheet } from '~/sessions/spaces/SpacesSheet';
import { chosenSpacesText, mailOfSpaces, tallySpaces } from '~/sessions/spaces/spaces';

interface NewChatLinkProps {
  list?: Pick<TargetsList, 'sessions' | 'places' | 'spaces'>;
  view: ChatsView;
  leave: () => void;
}

/**
 * Stands in until a list is there, so the link already works without one.
 */
const noList = { sessions: [], places: [], spaces: [] };

/** Starts a conversation where the chosen spaces are. */
function NewChatLink({ list = noList, view, leave }: NewChatLinkProps) {
  const t = useTranslate();
  // The target depends on the servers in use as well as on the view and the list.
  const { project, folder, path } = newChatTarget(view, list, useServersInUse());
  // The project is named only if the target has a folder too. The link shows just an icon, so this
  // label is also its name for screen readers.
  const label = dotted(t('home.newChat'), folder && project && projectLabel(project, undefined, t));
  return (
    <Link className="icon-key" data-testid="menu-new-chat" to={path} title={label} aria-label={label} onClick={leave}>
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
  // Without this permission the link is left out, but spaces can still be chosen as a filter.
  const canStart = useCanStartAgentChats();
  const hidden = useHiddenAccounts();
  const spaces = list?.spaces ?? [];
  // The tally is made only while the sheet is open. It leaves out the chats of hidden accounts, so
  // that its numbers do not count them.
  return (
    <fieldset className="menu-row menu-spaces" aria-label={t('nav.chatsFilters')}>
      <button
        type="button"
        className={view.spaces.length ? 'pill on' : 'pill'}
        aria-haspopup="dialog"
        onClick={() => setChoosing(true)}
      >
        {chosenSpacesText(view.spaces, spaces, t)} <ChevronDown size="1em" aria-hidden />
      </button>
      {canStart && <NewChatLink list={list} view={view} leave={leave} />}
      {choosing && (
        <SpacesSheet
          chips={tallySpaces(spaces, dropHiddenAccounts(list?.sessions ?? [], hidden), chatRowTests(states))}
          chosen={view.spaces}
          mailOf={mailOfSpaces(list?.project_mail)}
          onChange={setChatsSpaces}
          onClose={() => setChoosing(false)}
        />
      )}
    </fieldset>
  );
}
