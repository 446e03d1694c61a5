/*
 * Saves a thread's tags and, if a person is given, that person's too. For a chat with people,
 * `keep` then rebuilds the row's combined tags from their separate sources; other threads have
 * just the one list.
 */
import { setContactTags, setSessionTags } from '~/core/api/conversations/sessionMarks';
import { knownSession } from '~/core/sessions/knownSessions';
import { isRoom } from '~/core/sessions/rowKinds';
import { translate } from '~/i18n/runtime';
import { type ActionResult, attempt } from './attempt';

/** A person whose own tags are set too: all chats with them carry those. */
interface TaggedPerson {
  id: string;
  tags: string[];
}

/** Sets a thread's tags. `auto` lists the server-assigned tags that the user kept. */
export const tagSession = (
  session: string,
  tags: string[],
  person?: TaggedPerson | null,
  auto?: string[] | null,
): Promise<ActionResult> =>
  attempt({
    session,
    async send() {
      // The person's tags are sent only after the thread's own are stored.
      const own = await setSessionTags(session, tags, auto ?? undefined);
      const persons = person ? await setContactTags(person.id, person.tags, session) : undefined;
      return { own: own.tags, persons: persons?.tags };
    },
    keep({ own, persons }) {
      // Lists that weren't sent come from the row. Labels that repeat a person's tag are dropped:
      // own "a", person "b" and labels "b", "c" leave the label "c" and the combined list "a",
      // "b", "c".
      const row = knownSession(session);
      if (!row || !isRoom(row)) return { tags: own };
      const person_tags = persons ?? row.person_tags ?? [];
      const label_tags = (row.label_tags ?? []).filter((tag) => !person_tags.includes(tag));
      const auto_tags = auto ?? row.auto_tags ?? [];
      const all = [...new Set([...own, ...auto_tags, ...person_tags, ...label_tags])];
      return { chat_tags: own, auto_tags, person_tags, label_tags, tags: all };
    },
    say: () => translate('thread.tagsSaved'),
    failed: 'thread.tagsNotSaved',
  });
