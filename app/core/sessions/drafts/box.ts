import { refTo } from '~/core/api/conversations/refs';
import { type NewChatChoices, tabChoices } from '~/core/model/newChatChoices';
import {
  addFiles,
  haveSameWords,
  isPendingFile,
  joinSharedFiles,
  pendingFilesIn,
  readPendingFile,
  shownFiles,
  splitSharedFiles,
  trimLines,
  withoutPendingFiles,
} from '~/core/model/sharedFiles';
import { isSameServer } from '~/core/net/routing/byServer';
import { mergeUnique, without } from '~/lib/data/lists';
import { randomUuid } from '~/lib/data/randomUuid';
import { sameJson } from '~/lib/data/records';
import { derivedStore, type ReadableStore, type Store, useStore } from '~/lib/store';
import { nowSeconds } from '~/lib/time';
import {
  boxChoices,
  type Draft,
  draftStore,
  editId,
  newChatDraftKey,
  type ReplyTarget,
  type WaitingWords,
  waitingStore,
  withHeldPhrases,
} from './drafts';
import { isShared, noteTaken, type SentTest, syncDraft } from './serverDraft';

/** Joins messages with a blank line, and lists the files of all at the end. */
export const joinMessages = (...texts: string[]) => {
  const parts = texts.map((text) => splitSharedFiles(text));
  const words = parts.map((part) => trimLines(part.words)).filter(Boolean);
  return joinSharedFiles(words.join('\n\n'), [...new Set(parts.flatMap(({ files }) => files))]);
};

const blank = '\n\n';
const betweenBlanks = (text: string) => `${blank}${text}${blank}`;

/** A message as it leaves a box or returns to it. */
export type BoxMessage = Pick<Draft, 'text' | 'replyTo' | 'choices' | 'unsent'>;

interface Content {
  words: string;
  files: string[];
}

/** What a box shows. */
export interface BoxContent extends Content {
  /** What the words are for, if they are not a new message. */
  target: ReplyTarget | null;
}

/** The message itself is what the user changes, so the draft waits meanwhile. */
export const hasOwnText = ({ edit, branch }: ReplyTarget) => edit || branch === 'before';

function withText(draft: Draft, text: string): Draft {
  const isBlank = !text.trim();
  const replyTo = isBlank && draft.replyTo?.implied ? undefined : draft.replyTo;
  const at = nowSeconds();
  return withHeldPhrases({ ...draft, text: isBlank ? '' : text, replyTo, at, writtenElsewhere: undefined });
}

/** The words and files of a text as its box shows them. */
function shownContent(text: string): Content {
  const { words, files } = splitSharedFiles(text);
  return { words, files: files.flatMap(shownFiles) };
}

/** Changes what a box shows of a text. The files that are still on their way keep their places. */
function changeText(text: string, change: (now: Content) => Content): string {
  const { words, files } = change(shownContent(text));
  const listed = mergeUnique(splitSharedFiles(text).files, files);
  const originalOf = (path: string) => isPendingFile(path) && readPendingFile(path).original;
  const all = [...new Set(files.flatMap(shownFiles))].map(
    (path) => listed.findLast((pending) => originalOf(pending) === path) ?? path,
  );
  for (const [place, path] of listed.entries()) if (originalOf(path) === '') all.splice(place, 0, path);
  return joinSharedFiles(words, all);
}

const isBegun = ({ text, replyTo }: WaitingWords) => text.trim() !== replyTo?.text.trim();
/** Gives the box back to the draft. An edit that was begun waits until the user takes it up again. */
const withoutBox = (all: WaitingWords[]) =>
  all.flatMap(({ hasBox, ...one }) => (hasBox && !isBegun(one) ? [] : hasBox ? one : [one]));

const inBox = (draft: Draft, waiting: WaitingWords[]) => waiting.find(({ hasBox }) => hasBox) ?? draft;

/**
 * The text box of a thread, a new chat or a page's question. It shows the draft, or an edit while the draft waits. All other
 * words wait beside it. Only this knows how they are stored. Whoever leads the user to words that come from elsewhere calls
 * `openWhenShown`. What is sent leaves through `sends.ts`, which stores it before the box is emptied.
 */
export class Box {
  private readonly draft: Store<Draft>;
  private readonly waiting: Store<WaitingWords[]>;

  constructor(private readonly key: string) {
    this.draft = draftStore(key);
    this.waiting = waitingStore(key);
  }

  private shown = () => inBox(this.draft.get(), this.waiting.get());

  /** The message that the box shows, with a line for each file. */
  text = (): string => this.shown().text;
  isBlank = (): boolean => !this.text().trim();
  content = (): BoxContent => ({ ...shownContent(this.text()), target: this.target() });
  /** These words with all files of the box, also those that are still on their way. */
  withFiles = (words: string): string => addFiles(words, splitSharedFiles(this.text()).files);
  /** What the words are for, if they are not a new message. */
  target = (): ReplyTarget | null => this.shown().replyTo ?? null;
  /** Names the words in the box to what is begun for them, such as an upload. */
  id = (): string => this.shown().id;
  draftId = (): string => this.draft.get().id;
  /** Whether the draft has these words as paragraphs of their own, such as a suggested reply that was put there before. */
  holds = (words: string): boolean => betweenBlanks(this.draft.get().text).includes(betweenBlanks(words.trim()));

  /** All that would leave with the words. */
  message = (): BoxMessage => {
    const { text, replyTo, unsent } = this.shown();
    return { text, replyTo, unsent, choices: boxChoices(this.key) };
  };

  /** Whether the words with this id are in the box or beside it. */
  has = (id: string): boolean => id === this.draftId() || this.waiting.get().some((one) => one.id === id);

  subscribe = (listener: () => void): (() => void) => derivedStore([this.draft, this.waiting]).subscribe(listener);
  readonly textStore: ReadableStore<string> = { get: this.text, subscribe: this.subscribe };

  // What the user does in it

  /** What the user makes of the box. The composer brings it to the server once they pause. */
  write = (words: string, files = this.content().files): void =>
    void this.edit(this.id(), (text) => changeText(text, () => ({ words, files })));

  private edit(id: string, next: (text: string) => string): boolean {
    if (id === this.draftId()) {
      this.draft.set((draft) => withText(draft, next(draft.text)));
      return true;
    }
    const isThere = this.waiting.get().some((one) => one.id === id);
    const change = (one: WaitingWords) => (one.id === id ? withHeldPhrases({ ...one, text: next(one.text) }) : one);
    if (isThere) this.waiting.set((all) => all.map(change));
    return isThere;
  }

  /** Changes these words, wherever they stand by now. Returns whether they are still there. */
  change(id: string, next: (now: Content) => Content): boolean {
    const isThere = this.edit(id, (text) => changeText(text, next));
    void syncDraft(this.key);
    return isThere;
  }

  /** Adds files to what has the box, or to the words with this id. */
  attach = (paths: string[], id = this.id()): boolean =>
    this.change(id, ({ words, files }) => ({ words, files: mergeUnique(files, paths) }));

  /** Changes all words that name a file, in the box and beside it. Returns whether there were any. */
  rewrite(file: string, next: (text: string) => string): boolean {
    const holders = [this.draft.get(), ...this.waiting.get()].filter(({ text }) => text.includes(file));
    for (const { id } of holders) this.edit(id, next);
    if (holders.length) void syncDraft(this.key);
    return holders.length > 0;
  }

  detach = (path: string): void =>
    void this.change(this.id(), ({ words, files }) => ({ words, files: without(files, (file) => file === path) }));

  /**
   * Chooses what the words in the box are for; null gives up what was chosen. Changing a message lets the draft wait until
   * that is sent or given up.
   */
  setTarget = (target: ReplyTarget | null): void => {
    const { id } = this.shown();
    if (!target && id !== this.draftId()) return void this.take();
    const begun = target && this.waiting.get().find((one) => one.id === editId(target));
    if (!target || !(begun || hasOwnText(target))) {
      this.show();
      this.draft.set((draft) => ({ ...draft, replyTo: target ?? undefined }));
      return;
    }
    // What was chosen for the message before, such as another agent, holds until the user chooses anew.
    const replyTo = { ...begun?.replyTo, ...target };
    const edit = { id: editId(target), text: target.text, ...begun, replyTo, hasBox: true };
    this.waiting.set((all) => [...withoutBox(all).filter((one) => one.id !== edit.id), edit]);
  };

  /** Notes which phrases of the words were spoken and not sent. No hands-free message takes them along. */
  noteUnsent = (phrases: string[], id = this.id()): void => {
    if (!phrases.length) return;
    const note = <W extends WaitingWords | Draft>(held: W): W =>
      held.id === id ? withHeldPhrases({ ...held, unsent: [...(held.unsent ?? []), ...phrases] }) : held;
    if (id === this.draftId()) this.draft.set(note);
    else this.waiting.set((all) => all.map(note));
  };

  // What comes from elsewhere

  /** Whether the draft is for somebody or something else than this. */
  private isForOthers(choices: NewChatChoices): boolean {
    const present = boxChoices(this.key);
    return present !== undefined && this.draft.get().text.trim() !== '' && !sameJson(choices, present);
  }

  /**
   * Lets the words in the box of a new chat wait that are for a person, or for another server than the named one. What is put
   * there next is for an agent. Returns the id of those that wait.
   */
  makeRoom(server?: string): string | undefined {
    const present = this.key === newChatDraftKey && this.draft.get().text.trim() && boxChoices(this.key);
    if (!present) return undefined;
    const isElsewhere = server !== undefined && !isSameServer(present.server, server);
    return present.person || isElsewhere ? this.layAside() : undefined;
  }

  /**
   * Puts a message into the draft, after or before what that holds, also while an edit has the box. Words for somebody else
   * wait beside it, and so does an edit unless the box is free. In the box of a new chat, words without choices are for an
   * agent. With "apart", words join nothing that the user writes by now.
   */
  put({ text, replyTo, choices, unsent = [] }: BoxMessage, place: 'last' | 'first' | 'apart' = 'last'): void {
    const isFree = !this.draft.get().text.trim();
    if (replyTo?.edit || replyTo?.branch) {
      const own = editId(replyTo);
      // The user may have begun the same anew since.
      const id = this.has(own) ? randomUuid() : own;
      const hasBox = (isFree && this.id() === this.draftId()) || undefined;
      this.waiting.set((all) => [...all, { id, text, replyTo, hasBox }]);
    } else if ((place === 'apart' && !isFree) || (choices && this.isForOthers(choices))) {
      this.keep({ text, replyTo, choices, unsent });
    } else {
      if (!choices) this.makeRoom();
      this.draft.set((draft) => ({
        ...withText(
          { ...draft, unsent: [...unsent, ...(draft.unsent ?? [])] },
          place === 'first' ? joinMessages(text, draft.text) : joinMessages(draft.text, text),
        ),
        replyTo: draft.replyTo ?? replyTo,
        choices: choices ?? draft.choices,
      }));
      void syncDraft(this.key);
    }
  }

  /** Adds a reference to another thread, which only its own server knows, to the words of the draft. */
  refer(title: string, session: string, server: string): void {
    const ref = refTo(title, session);
    this.makeRoom(server);
    this.change(this.draftId(), ({ words, files }) => ({
      words: `${words.trimEnd() && `${words.trimEnd()} `}${ref} `,
      files,
    }));
  }

  /**
   * Offers a message that has failed here to the user's other devices, while there is no draft. By the time when it was
   * sent, they know it in the thread if only the answer was lost.
   */
  offer(text: string, at: number): void {
    this.draft.set((draft) => ({ ...draft, offered: text, at: draft.text.trim() ? draft.at : at }));
    void syncDraft(this.key);
  }

  withdraw(text: string): void {
    const { offered } = this.draft.get();
    if (offered === undefined || !haveSameWords(offered, text)) return;
    this.draft.set((draft) => ({ ...draft, offered: undefined, at: nowSeconds() }));
    void syncDraft(this.key);
  }

  // What leaves it

  /** Takes out what the box shows, or what waits beside it. */
  take(id = this.id()): BoxMessage | undefined {
    const waiting = this.waiting.get().find((one) => one.id === id);
    if (waiting) this.waiting.set((all) => all.filter((one) => one.id !== id));
    else if (id === this.draftId()) this.draft.set((draft) => ({ ...withText(draft, ''), replyTo: undefined }));
    // The other devices needn't keep it any more.
    if (waiting?.isServers) noteTaken(this.key, waiting.text);
    if (!waiting || waiting.isServers) void syncDraft(this.key);
    return waiting;
  }

  /** Takes words out of the draft to which a failure has returned them, or that were sent another way. */
  remove(words: string): void {
    if (!words.trim() || !this.holds(words)) return;
    const rest = betweenBlanks(this.draft.get().text).replace(betweenBlanks(words.trim()), () => blank);
    this.draft.set((draft) => withText(draft, rest.slice(blank.length, -blank.length)));
    void syncDraft(this.key);
  }

  /** Takes out what another device has sent. The same words are the user's own if only this device has them. */
  async dropSent(isSent: SentTest): Promise<void> {
    const draft = this.draft.get();
    if (draft.text.trim() && isShared(this.key) && isSent(withoutPendingFiles(draft.text), draft.at))
      this.draft.set((now) => ({
        ...withText(
          now,
          changeText(now.text, () => ({ words: '', files: [] })),
        ),
        replyTo: undefined,
      }));
    const isOver = ({ text, at }: WaitingWords) => at !== undefined && isSent(text, at);
    this.waiting.set((all) => without(all, isOver));
    await syncDraft(this.key, isSent);
  }

  // What waits beside it

  /** Lets words wait beside the box. Returns their id. */
  keep(message: BoxMessage, id = randomUuid()): string {
    this.waiting.set((all) => [...all, { ...message, id }]);
    return id;
  }

  /** Frees the draft's place for something else. Returns the id of its words, which wait beside the box. */
  layAside(): string | undefined {
    const draft = this.draft.get();
    const { id, text, at, replyTo, unsent } = draft;
    // What the server has stays there for the other devices. It has no file that is still on its way.
    const isServers = (text.trim() !== '' && !pendingFilesIn(text).length && isShared(this.key)) || undefined;
    const words = { id, text, replyTo, unsent, choices: boxChoices(this.key), isServers, at: isServers && at };
    // A file that was being chosen for an empty box comes there, too.
    this.waiting.set((all) => [...all.filter((one) => one.text.trim()), words]);
    if (this.key === newChatDraftKey) tabChoices.set(null);
    this.draft.set((now) => ({ ...withText(now, ''), replyTo: undefined, choices: undefined, id: randomUuid() }));
    return text.trim() ? id : undefined;
  }

  /** Shows what waits beside the box, or the draft. Words that were in its place wait then. */
  show(id?: string): void {
    const wanted = this.waiting.get().find((one) => one.id === id && !one.hasBox);
    this.waiting.set((all) => (all.some(({ hasBox }) => hasBox) ? withoutBox(all) : all));
    if (!wanted) return;
    if (wanted.replyTo && wanted.id === editId(wanted.replyTo)) return void this.setTarget(wanted.replyTo);
    this.waiting.set((all) => all.filter((one) => one.id !== id));
    this.layAside();
    const { isServers, ...words } = wanted;
    this.draft.set((draft) => ({ ...draft, ...words, at: nowSeconds() }));
    if (isServers) noteTaken(this.key, words.text);
    if (words.choices) tabChoices.set({ text: words.text, choices: words.choices });
    void syncDraft(this.key);
  }
}

const boxes = new Map<string, Box>();

export function boxOf(key: string): Box {
  const box = boxes.get(key) ?? new Box(key);
  boxes.set(key, box);
  return box;
}

/** What waits beside a box, for components: also the draft, while an edit has the box. */
export function useWaiting(key: string): WaitingWords[] {
  const waiting = useStore(waitingStore(key));
  const isEditing = waiting.some(({ hasBox }) => hasBox);
  // What is typed into a draft that has the box renders nothing here.
  const draft = useStore(draftStore(key), (held) => (isEditing ? held : undefined));
  const beside: WaitingWords[] = draft ? [draft, ...waiting] : waiting;
  return beside.filter(({ text, hasBox }) => text.trim() && !hasBox);
}

const useShown = <T>(key: string, pick: (shown: WaitingWords | Draft) => T): T => {
  const waiting = useStore(waitingStore(key));
  return useStore(draftStore(key), (draft) => pick(inBox(draft, waiting)));
};

/** What the words in a box are for, for components. */
export const useBoxTarget = (key: string) => useShown(key, ({ replyTo }) => replyTo ?? null);

/** The id of what has the box, for components. */
export const useBoxId = (key: string) => useShown(key, ({ id }) => id);

/** The files that are on their way into a box, for components. */
export function usePendingFiles(key: string): string[] {
  const lines = useStore(boxOf(key).textStore, (text) => pendingFilesIn(text).join('\n'));
  return lines ? lines.split('\n') : [];
}

/** Whom and what the box of a new chat is for. */
export const newChatPurpose = derivedStore([draftStore(newChatDraftKey), tabChoices], () =>
  boxChoices(newChatDraftKey),
);
