import { fetchServerChats } from '~/core/api/conversations/sessionMarks';
import { errorText } from '~/core/net/apiError';
import { serverOf } from '~/core/net/routing/threadServers';
import { sessionActions } from '~/core/sessions/changes/actions';
import type { SessionRow } from '~/core/sessions/rows/sessionRow';
import { translate } from '~/i18n/runtime';
import { cachedByKey } from '~/lib/async/cached';
import { naming } from '~/sessions/menu/rowTarget';
import type { RunAction } from '~/sessions/menu/threadActions';
import { type TagsChange, tagsAfter, tagsUndo } from './tags';

/** Changes that are made together share a list. An Undo, or the next try, reads a new one. */
const listLastsMs = 2_000;

function chatLists(older: boolean) {
  const lists = cachedByKey(async (server) => {
    const chats = await fetchServerChats(server, older);
    setTimeout(() => lists.drop(server), listLastsMs);
    return chats;
  });
  return lists.get;
}

const nothingToDo = { ok: true, message: '' };

/**
 * Changes each chat's tags on top of those that its server has by now, since an agent or another device may have tagged it.
 * `onChange` gets the chat as it was just before.
 */
function tagger(
  changeOf: (session: string) => TagsChange | undefined,
  onChange?: (before: SessionRow) => void,
): RunAction {
  const [recent, all] = [chatLists(false), chatLists(true)];
  async function save(chat: SessionRow, change: TagsChange) {
    const server = serverOf(chat.session);
    const isSame = ({ session }: SessionRow) => session === chat.session;
    const before = (await recent(server)).find(isSame) ?? (await all(server)).find(isSame) ?? chat;
    const next = tagsAfter(before, change);
    if (!next) return nothingToDo;
    onChange?.(before);
    return sessionActions.tags(chat.session, next.tags, next.person, next.auto);
  }
  const failed = (error: unknown) => ({
    ok: false,
    message: translate('thread.tagsNotSaved', { why: errorText(error) }),
  });
  return async (chat) => {
    const change = changeOf(chat.session);
    if (!change) return nothingToDo;
    const typed = [...change.chat.add, ...(change.person?.add ?? [])].map((tag) => `#${tag}`).join(' ');
    return naming(typed, save(chat, change).catch(failed));
  };
}

/** Adds tags to chats and takes tags off them. `undo` takes back what that has changed of each chat's own. */
export function changeTags(change: TagsChange): { run: RunAction; undo: RunAction } {
  const undos = new Map<string, TagsChange>();
  const keepUndo = (before: SessionRow) => undos.set(before.session, tagsUndo(before, change));
  return { run: tagger(() => change, keepUndo), undo: tagger((session) => undos.get(session)) };
}
