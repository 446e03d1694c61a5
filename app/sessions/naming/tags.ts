import type { SessionRow } from '~/core/model/sessionRow';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import type { Id } from '~/lib/data/fields';
import { searchTest } from '~/lib/text';

const maxTagLength = 40;
const maxSuggestions = 12;

/** The tag that a typed text stands for; null when it gives none. */
export function normalizeTag(typed: string): string | null {
  const tag = typed.replace(/^[\s#:]+|[\s:]+$/g, '').replace(/[\s-]+/g, '_');
  // Combining marks are part of the letters of many scripts.
  const isValid = tag.length <= maxTagLength && /^[\p{L}\p{M}\p{N}_@#%]+$/u.test(tag) && !tag.startsWith('home_');
  return isValid ? tag : null;
}

/** A thread's tags, by where they come from. */
export interface ThreadTags {
  tags: string[];
  /** Added by the server itself; only chats with people have them. */
  auto?: string[];
  /** `labels` come from the contact card and cannot be changed here. */
  person?: { id: Id; name: string; tags: string[]; labels: string[] };
}

export function threadTags(row: SessionRow | undefined): ThreadTags {
  if (!row || !isRoom(row)) return { tags: row?.tags ?? [] };
  const { contact, chat_tags = [], auto_tags = [], person_tags = [], label_tags = [] } = row;
  const person = contact && { id: contact.id, name: contact.name ?? '', tags: person_tags, labels: label_tags };
  return { tags: chat_tags, auto: auto_tags, ...(person && { person }) };
}

const sameTags = (one: string[], other: string[]) => one.join(':') === other.join(':');

/** Tags that the user adds, and those that they take off. */
export interface TagDiff {
  add: string[];
  remove: string[];
}

/** What the user changes about the tags of a chat, and of its person. */
export interface TagsChange {
  chat?: TagDiff;
  person?: TagDiff;
  /** And about those that the server itself has added. */
  auto?: TagDiff;
}

export const diffTags = (before: string[], next: string[]): TagDiff => ({
  add: withoutTags(next, before),
  remove: withoutTags(before, next),
});

/** Appends the tags that a list lacks. */
export const withTags = (tags: string[], added: string[]) => [...new Set([...tags, ...added])];
export const withoutTags = (tags: string[], removed: string[]) => tags.filter((tag) => !removed.includes(tag));

const noChange: TagDiff = { add: [], remove: [] };
const applied = (tags: string[], { add, remove } = noChange) => withTags(withoutTags(tags, remove), add);

/** A thread's tags after a change. */
export const tagsWith = ({ tags, auto, person }: ThreadTags, change: TagsChange): ThreadTags => ({
  tags: applied(tags, change.chat),
  auto: auto && applied(auto, change.auto),
  person: person && { ...person, tags: applied(person.tags, change.person) },
});

/** All tags to save after a change; nothing if the thread has them already. */
export function tagsToSave(before: ThreadTags, change: TagsChange) {
  const { tags, auto = [], person } = tagsWith(before, change);
  const isPersonChanged = person !== undefined && !sameTags(person.tags, before.person?.tags ?? []);
  if (sameTags(tags, before.tags) && !isPersonChanged && sameTags(auto, before.auto ?? [])) return undefined;
  return {
    tags,
    person: isPersonChanged ? { id: person.id, tags: person.tags } : undefined,
    auto: auto.length || before.auto?.length ? auto : undefined,
  };
}

/** What takes a change back: only what it has really changed. */
export function tagsUndo({ tags, auto = [], person }: ThreadTags, change: TagsChange): TagsChange {
  const undoOf = (before: string[], { add, remove } = noChange): TagDiff => ({
    add: before.filter((tag) => remove.includes(tag)),
    remove: withoutTags(add, before),
  });
  return {
    chat: undoOf(tags, change.chat),
    person: undoOf(person?.tags ?? [], change.person),
    auto: undoOf(auto, change.auto),
  };
}

/** How many of the rows carry each tag, the most used first. */
export function tagCounts(rows: SessionRow[]): Map<string, number> {
  const counts = new Map<string, number>();
  for (const tag of rows.flatMap((row) => threadTags(row).tags)) counts.set(tag, (counts.get(tag) ?? 0) + 1);
  return new Map([...counts].sort(([one, m], [other, n]) => n - m || one.localeCompare(other)));
}

/** The tags in use that are not taken yet and contain what is typed. */
export function tagSuggestions(inUse: string[], taken: string[], typed: string): string[] {
  const isWanted = searchTest(normalizeTag(typed) ?? typed.replace(/^[\s#]+/, ''));
  return withoutTags(inUse, taken)
    .filter((tag) => isWanted(tag))
    .slice(0, maxSuggestions);
}

/** What a typed text adds on saving, and whether it is a mistake that prevents saving. */
export function readTyped(typed: string): { pending: string[]; isBad: boolean } {
  const tag = normalizeTag(typed);
  return { pending: tag ? [tag] : [], isBad: !tag && typed.trim() !== '' };
}
