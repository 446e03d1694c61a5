import { errorText } from '~/core/net/apiError';
import { sessionActions } from '~/core/sessions/changes/actions';
import type { ActionResult } from '~/core/sessions/changes/attempt';
import { fetchTargets } from '~/core/sessions/reads/across';
import type { SessionRow } from '~/core/sessions/rows/sessionRow';
import { translate } from '~/i18n/runtime';
import { naming } from '~/sessions/menu/rowTarget';
import type { RunAction } from '~/sessions/menu/threadActions';
import { type TagsChange, tagsAfter, tagsUndo } from './tags';

/** Changes that are made together share a list. An Undo, or the next try, reads a new one. */
const listLastsMs = 2_000;

/** Finds chats as their servers have them now. An agent or another device may have tagged them since the last list. */
function presentRows() {
  const lists = new Map<boolean, Promise<SessionRow[]>>();
  function read(older: boolean) {
    const known = lists.get(older);
    if (known) return known;
    const list = fetchTargets(undefined, older).then(({ sessions }) => sessions);
    lists.set(older, list);
    const forget = () => void lists.delete(older);
    list.then(() => setTimeout(forget, listLastsMs), forget);
    return list;
  }
  return async (chat: SessionRow): Promise<SessionRow> => {
    const isSame = ({ session }: SessionRow) => session === chat.session;
    return (await read(false)).find(isSame) ?? (await read(true)).find(isSame) ?? chat;
  };
}

type ChangeOf = (session: string) => TagsChange | undefined;

/** Changes each chat's tags on top of those that it has by now. `onChange` gets the chat as it was just before. */
function tagger(changeOf: ChangeOf, onChange?: (row: SessionRow) => void): RunAction {
  const presentRow = presentRows();
  async function save(chat: SessionRow, change: TagsChange): Promise<ActionResult> {
    const row = await presentRow(chat);
    const next = tagsAfter(row, change);
    if (!next) return { ok: true, message: '' };
    onChange?.(row);
    return sessionActions.tags(chat.session, next.tags, next.person, next.auto);
  }
  const failed = (error: unknown) => ({
    ok: false,
    message: translate('thread.tagsNotSaved', { why: errorText(error) }),
  });
  return async (chat) => {
    const change = changeOf(chat.session);
    if (!change) return { ok: true, message: '' };
    const typed = [...change.chat.add, ...(change.person?.add ?? [])].map((tag) => `#${tag}`).join(' ');
    return naming(typed, save(chat, change).catch(failed));
  };
}

/** Adds tags to chats and takes tags off them. `undo` takes back what that has changed of each chat's own. */
export function changeTags(change: TagsChange): { run: RunAction; undo: RunAction } {
  const undos = new Map<string, TagsChange>();
  return {
    run: tagger(
      () => change,
      (row) => undos.set(row.session, tagsUndo(row, change)),
    ),
    undo: tagger((session) => undos.get(session)),
  };
}
