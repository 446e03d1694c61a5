import type { Json } from '../../http/answers';
import { get, post } from '../../http/route';
import type { SampleThread } from '../../SampleThread';
import { defineSubject } from '../../subject';

const tagsIn = (value: unknown) => (Array.isArray(value) ? value.map(String) : []);

/** A room's `tags` are all of its kinds of tags together. */
function mergeRoomTags(row: Json): void {
  row.tags = [...new Set([row.chat_tags, row.auto_tags, row.person_tags, row.label_tags].flatMap(tagsIn))];
}

/** The longer words of its title stand in for what a model would suggest. */
const suggestTags = ({ row }: SampleThread) => (row.title.toLowerCase().match(/\p{L}{5,}/gu) ?? []).slice(0, 2);

/** The tags of threads and people. They are fields of the threads' rows. */
export const tags = defineSubject({
  state: () => ({ unused: [] as string[] }),
  routes: (state, server) => [
    get('/tags', () => {
      const inUse = new Set([...server.listedThreads.flatMap(({ row }) => tagsIn(row.tags)), ...state.unused]);
      return { tags: [...inUse].map((tag) => ({ tag })) };
    }),
    post('/session/tags', ({ body: { session, tags, auto } }) => {
      const { row } = server.thread(session);
      if (row.harness === 'matrix')
        mergeRoomTags(Object.assign(row, { chat_tags: tags, auto_tags: auto ?? row.auto_tags }));
      else row.tags = tags;
      return { tags };
    }),
    post('/session/tags/suggest', ({ body }) => ({ tags: suggestTags(server.thread(body.session)) })),
    post('/contacts/tags', ({ body: { contact, tags } }) => {
      const chats = server.listedThreads.filter(({ row }) => (row.contact as Json | undefined)?.id === contact);
      for (const { row } of chats) mergeRoomTags(Object.assign(row, { person_tags: tags }));
      return { tags };
    }),
  ],
  samples: (state) => state.unused.push('urgent', 'waiting_on_others', 'ideas', 'boat'),
});
