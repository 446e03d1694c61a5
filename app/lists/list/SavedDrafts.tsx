import { useNavigate } from 'react-router';
import { SavedDraftsList, useSavedDrafts } from '~/composer/draft/SavedDraftsList';
import type { SavedDraft } from '~/core/api/conversations/drafts';
import { newChatPath } from '~/core/net/links/newChatPath';
import type { ServerInUse } from '~/core/servers/pairings';
import { boxOf } from '~/core/sessions/drafts/box';
import { newChatDraftKey } from '~/core/sessions/drafts/drafts';
import type { ListActions } from './actions/ListActions';

type Server = Pick<ServerInUse, 'base' | 'name'>;

/** Where a draft becomes a new chat of its server. It joins what is written there for an agent of that one. */
function newChatOn({ base, name }: Server): string {
  boxOf(newChatDraftKey).makeRoom(base);
  return newChatPath({ server: name && base });
}

interface SavedDraftsProps {
  /** The server that keeps them. It has no name here if it is the only one. */
  server: Server;
  /** Called when a draft is being deleted. What it returns shows how that went. */
  begin: ListActions['begin'];
}

/** The drafts that the user has saved on one server. Each opens a new chat there. */
export function SavedDrafts({ server, begin }: SavedDraftsProps) {
  const navigate = useNavigate();
  const { drafts, load, discard } = useSavedDrafts(server.base);
  const open = (savedDraft: SavedDraft) => void navigate(newChatOn(server), { state: { savedDraft } });
  return (
    <SavedDraftsList
      drafts={drafts}
      load={load}
      server={server.name}
      onOpen={open}
      onDelete={(draft) => discard(draft, begin)}
    />
  );
}
