import { fetchServerChats } from '~/core/api/conversations/sessionMarks';
import { alone } from '~/core/device/livePages';
import { errorText } from '~/core/model/apiError';
import type { SessionRow } from '~/core/model/sessionRow';
import { changesOver } from '~/core/net/routing/changesOver';
import { serverOf } from '~/core/net/routing/threadServers';
import { sessionActions } from '~/core/sessions/changes/actions';
import { translate } from '~/i18n/runtime';
import { cachedByKey } from '~/lib/async/cached';
import { naming } from '~/sessions/menu/rowTarget';
import type { RunAction } from '~/sessions/menu/threadActions';
import { type TagsChange, type ThreadTags, tagsToSave, tagsUndo, tagsWith, threadTags } from './tags';

/** Changes that are made together share a list. An Undo reads a new one. */
const chatLists = (older: boolean) => cachedByKey((server) => fetchServerChats(server, older)).get;

const nothingToDo = { ok: true, message: '' };

interface TaggedChat extends ThreadTags {
  session: string;
}

const tagChanges = changesOver<TaggedChat>();

/** Makes a chat's change in it again. All chats with a person have their tags. */
const again =
  (chat: TaggedChat, change: TagsChange) =>
  (now: TaggedChat): TaggedChat => {
    if (now.session === chat.session) return { ...now, ...tagsWith(now, change) };
    const isSamePerson = now.person && now.person.id === chat.person?.id;
    return isSamePerson ? { ...now, ...tagsWith(now, { person: change.person }) } : now;
  };

/**
 * Changes each chat's tags on top of those that its server has by now, since an agent or another device may have tagged it.
 * `onChange` gets them as they were just before.
 */
function tagger(
  changeOf: (session: string) => TagsChange | undefined,
  onChange?: (before: TaggedChat) => void,
): RunAction {
  const [recent, all] = [chatLists(false), chatLists(true)];
  async function save(chat: SessionRow, change: TagsChange) {
    const server = serverOf(chat.session);
    const isSame = ({ session }: SessionRow) => session === chat.session;
    const before = await tagChanges.readToSend(server, async () => {
      const row = (await recent(server)).find(isSame) ?? (await all(server)).find(isSame) ?? chat;
      return { session: chat.session, ...threadTags(row) };
    });
    const next = tagsToSave(before, change);
    if (!next) return nothingToDo;
    onChange?.(before);
    const result = await sessionActions.tags(chat.session, next.tags, next.person, next.auto);
    if (result.ok) tagChanges.note(server, again(before, change));
    return result;
  }
  const failed = (error: unknown) => ({
    ok: false,
    message: translate('thread.tagsNotSaved', { why: errorText(error) }),
  });
  return async (chat) => {
    const change = changeOf(chat.session);
    if (!change) return nothingToDo;
    const typed = [...(change.chat?.add ?? []), ...(change.person?.add ?? [])].map((tag) => `#${tag}`).join(' ');
    // Each list that is sent has the changes before it.
    const saved = alone(`tags ${chat.session}`, () => save(chat, change));
    return naming(typed, saved.catch(failed));
  };
}

/** Adds tags to chats and takes tags off them. `undo` takes back what that has changed of each chat's own. */
export function changeTags(change: TagsChange): { run: RunAction; undo: RunAction } {
  const undos = new Map<string, TagsChange>();
  const keepUndo = (before: TaggedChat) => undos.set(before.session, tagsUndo(before, change));
  return { run: tagger(() => change, keepUndo), undo: tagger((session) => undos.get(session)) };
}
