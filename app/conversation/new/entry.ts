import * as v from 'valibot';
import { savedDraft } from '~/core/api/conversations/drafts';
import { pageAbout } from '~/core/model/newChatChoices';
import { linkedServer } from '~/core/net/routing/byServer';
import { replyTarget } from '~/core/sessions/drafts/drafts';
import { newChatAgents } from '~/core/sessions/newChat';
import { listenRequest } from '~/core/speech/listenRequest';
import { filledText, id, maybe, text } from '~/lib/data/fields';
import { isRecord } from '~/lib/data/records';
import { isNewBubbleRequest } from '~/shell/bubble/bubble';

const routerState = v.object({
  /** The page that the user was looking at, and the id of its screenshot. */
  about: maybe(pageAbout),
  shot: text,
  /** A request to start listening. */
  start: maybe(listenRequest),
  /** The request for the phone's microphone that the new chat answers. */
  micAsk: maybe(id),
  /** Words that were moved here from a thread, and the id under which they wait beside the box. */
  carry: maybe(v.object({ text: v.string(), at: v.number(), kept: text })),
  /** Words carried out of a thread's box into that of the new chat. */
  brought: maybe(
    v.object({
      from: filledText,
      text: v.string(),
      replyTo: maybe(replyTarget),
      /** What was there before they were added. */
      before: text,
      /** The words that have made room for them, and wait beside the box. */
      aside: maybe(v.string()),
    }),
  ),
  savedDraft: maybe(savedDraft),
});

/** Reads what the new-chat screen is opened with from its location. */
export function readEntry({ search, state }: { search: string; state: unknown }) {
  const query = new URLSearchParams(search);
  const agent = query.get('agent') ?? '';
  const tags = (query.get('tags') ?? '').split(',').map((tag) => tag.trim());
  return {
    /** The server that is to hold the chat. */
    server: linkedServer(query.get('server')),
    ...v.parse(routerState, isRecord(state) ? state : {}),
    cwd: query.get('cwd') ?? '',
    agent: newChatAgents.includes(agent) ? agent : '',
    tags: [...new Set(tags.filter(Boolean))],
    toPerson: query.get('to') === 'person',
    bubble: isNewBubbleRequest(query),
  };
}

export type NewChatEntry = ReturnType<typeof readEntry>;
