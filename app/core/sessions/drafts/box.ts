import { isSameServer } from '~/core/net/routing/byServer';
import { joinSharedFiles, splitSharedFiles, trimLines } from '~/core/thread/sharedFiles';
import { mergeUnique } from '~/lib/data/lists';
import { randomUuid } from '~/lib/data/randomUuid';
import { sameJson } from '~/lib/data/records';
import { derivedStore, type Store, useStore } from '~/lib/store';
import {
  type BesideBox,
  besideStore,
  boxChoices,
  type Draft,
  draftStore,
  type Edit,
  newChatDraftKey,
  nextChangeAt,
  type ReplyTarget,
  withHeldPhrases,
} from './drafts';
import { type NewChatChoices, tabChoices } from './newChatChoices';
import { refToken, rememberRef } from './refs';
import { giveUpServerDraft, isLeaving, type SentTest, syncDraft } from './serverDraft';
import { keepBeside, purposeOfEdit, type Waiting, waitingOf } from './waiting';

/** Joins messages with a blank line, and lists the files of all at the end. */
export const joinMessages = (...texts: string[]) => {
  const parts = texts.map((text) => splitSharedFiles(text));
  const words = parts.map((part) => trimLines(part.words)).filter(Boolean);
  return joinSharedFiles(words.join('\n\n'), [...new Set(parts.flatMap(({ files }) => files))]);
};

/** A message as it leaves a box or returns to it: its text has a line for each file. */
export interface BoxMessage {
  text: string;
  replyTo?: ReplyTarget;
  /** Whom and what it is for, if it is to begin a new chat. */
  choices?: NewChatChoices;
  /** The phrases of the text that were spoken and not sent. */
  unsent?: string[];
}

interface Content {
  words: string;
  files: string[];
}

/** What a box shows. */
export interface BoxContent extends Content {
  /** What the words are for, if they are not a new message. */
  target: ReplyTarget | null;
}

/** The message itself is what the user changes, so the draft is laid aside. */
export const hasOwnText = ({ edit, branch }: ReplyTarget) => edit || branch === 'before';

const isChanged = ({ target, text }: Edit) => text.trim() !== target.text.trim();
const isSameTarget = (one: ReplyTarget, other: ReplyTarget) =>
  one.id === other.id && one.edit === other.edit && one.branch === other.branch;

const noEdits = (edits: Edit[]) => (edits.length ? edits : undefined);

/** Gives the box back to the draft. An edit that was begun waits until the user takes it up again. */
const withoutEdit = ({ edit, laterEdits = [], ...draft }: Draft): Draft => {
  const waiting = edit && isChanged(edit) ? [...laterEdits, edit] : laterEdits;
  return { ...draft, laterEdits: noEdits(waiting) };
};

const withText = (draft: Draft, text: string): Draft =>
  withHeldPhrases({ ...draft, text: text.trim() ? text : '', at: nextChangeAt(draft) });

const purposeOfBox = ({ edit, purpose = '' }: Draft) => (edit ? purposeOfEdit(edit) : purpose);

const changeText = (text: string, change: (now: Content) => Content): string => {
  const { words, files } = change(splitSharedFiles(text));
  return joinSharedFiles(words, files);
};

const textOf = ({ edit, text }: Draft) => edit?.text ?? text;

/** The text box of a thread, a new chat or a page's question. Only this knows how what it holds is stored. */
export class Box {
  private readonly draft: Store<Draft>;
  private readonly beside: Store<BesideBox[]>;

  constructor(private readonly key: string) {
    this.draft = draftStore(key);
    this.beside = besideStore(key);
  }

  private change(next: (draft: Draft) => Draft): void {
    this.draft.set(next);
    void syncDraft(this.key);
  }

  /** The message that the box shows, with a line for each file. */
  text = (): string => textOf(this.draft.get());
  isBlank = (): boolean => !this.text().trim();
  content = (): BoxContent => ({ ...splitSharedFiles(this.text()), target: this.target() });
  /** What the words are for, if they are not a new message. */
  target = (): ReplyTarget | null => this.draft.get().edit?.target ?? this.draft.get().replyTo ?? null;
  purpose = (): string => purposeOfBox(this.draft.get());
  /** That of the draft, also while an edit has the box. */
  draftPurpose = (): string => this.draft.get().purpose ?? '';

  /** All that would leave with the words. */
  message = (): BoxMessage => ({
    text: this.text(),
    replyTo: this.target() ?? undefined,
    unsent: this.draft.get().unsent,
    choices: boxChoices(this.key),
  });

  /** Whether these words are still there to be sent, in the box or beside it. */
  holds(text: string): boolean {
    const { words, files } = splitSharedFiles(text);
    const wanted = words.trim() || files.join('\n');
    const { text: typed, edit } = this.draft.get();
    const held = [typed, edit?.text, ...waitingOf(this.key).map((waiting) => waiting.text)];
    return wanted !== '' && held.some((one) => one?.includes(wanted));
  }

  subscribe = (listener: () => void): (() => void) => derivedStore([this.draft, this.beside]).subscribe(listener);

  // What the user does in it

  /** What the user makes of the box. The composer brings it to the server once they pause. */
  write(words: string, files = this.content().files): void {
    const text = joinSharedFiles(words, files);
    this.draft.set((draft) => (draft.edit ? { ...draft, edit: { ...draft.edit, text } } : withText(draft, text)));
  }

  /**
   * Chooses what the words in the box are for; null gives up what was chosen. Changing a message lays the draft aside until
   * that is sent or given up.
   */
  setTarget = (target: ReplyTarget | null): void =>
    this.draft.set((draft) => {
      if (!target) return draft.edit ? { ...draft, edit: undefined } : { ...draft, replyTo: undefined };
      const free = withoutEdit(draft);
      const begun = free.laterEdits?.find((edit) => isSameTarget(edit.target, target));
      if (!begun && !hasOwnText(target)) return { ...free, replyTo: target };
      return {
        ...free,
        edit: { target, text: begun?.text ?? target.text },
        laterEdits: free.laterEdits?.filter((edit) => edit !== begun),
      };
    });

  /** What is put into the box from now on belongs to the draft. */
  showDraft(): void {
    this.draft.set((draft) => (draft.edit ? withoutEdit(draft) : draft));
  }

  detach = (path: string): void => {
    const { words, files } = this.content();
    this.write(
      words,
      files.filter((attached) => attached !== path),
    );
  };

  /** Notes which phrases of the words were spoken and not sent. No hands-free message takes them along. */
  noteUnsent = (phrases: string[]): void =>
    this.draft.set((draft) => withHeldPhrases({ ...draft, unsent: [...(draft.unsent ?? []), ...phrases] }));

  // What comes from elsewhere

  /** Whether the draft is for somebody or something else than this. */
  private isForOthers(choices: NewChatChoices): boolean {
    const present = boxChoices(this.key);
    if (!present || !this.draft.get().text.trim()) return false;
    // What was stored lacks the fields that are undefined.
    return !sameJson(JSON.parse(JSON.stringify(choices)), JSON.parse(JSON.stringify(present)));
  }

  /**
   * Lays aside the words in the box of a new chat that are for a person, or for another server than the named one. What is
   * added next is for an agent. Returns the id under which they wait, if they do.
   */
  makeRoom(server?: string): string | undefined {
    const present = this.key === newChatDraftKey && this.draft.get().text.trim() && boxChoices(this.key);
    if (!present) return undefined;
    const isElsewhere = server !== undefined && !isSameServer(present.server, server);
    return present.person || isElsewhere ? this.layAside() : undefined;
  }

  /**
   * Adds words to the draft, also while an edit has the box; before what it holds with `first`. In the box of a new chat they
   * are for an agent. Words for others wait beside the box then.
   */
  add(text: string, first = false): void {
    this.makeRoom();
    this.change((draft) => withText(draft, first ? joinMessages(text, draft.text) : joinMessages(draft.text, text)));
  }

  /** Adds a reference to another thread, which only its own server knows, to the words of the draft. */
  refer(title: string, session: string, server: string): void {
    rememberRef(title, session);
    this.makeRoom(server);
    this.changeFor(this.draftPurpose(), ({ words, files }) => ({
      words: `${words.trimEnd() && `${words.trimEnd()} `}${refToken(title)} `,
      files,
    }));
  }

  /** Changes what has this purpose, wherever that stands by now. Returns whether it is still there. */
  changeFor(purpose: string, next: (now: Content) => Content): boolean {
    const changed = <Held extends { text: string }>(held: Held): Held => ({
      ...held,
      text: changeText(held.text, next),
    });
    const { edit, laterEdits = [] } = this.draft.get();
    const isEdit = [edit, ...laterEdits].some((one) => one && purposeOfEdit(one) === purpose);
    if (!isEdit && purpose !== this.draftPurpose()) {
      const isBeside = this.beside.get().some((one) => one.purpose === purpose);
      if (isBeside) this.beside.set((all) => all.map((one) => (one.purpose === purpose ? changed(one) : one)));
      return isBeside;
    }
    this.change((draft) => {
      if (!isEdit) return withText(draft, changeText(draft.text, next));
      const change = (one: Edit) => (purposeOfEdit(one) === purpose ? changed(one) : one);
      return { ...draft, edit: draft.edit && change(draft.edit), laterEdits: draft.laterEdits?.map(change) };
    });
    return true;
  }

  /** Adds files to what they were chosen for, and to nothing else if that was given up. */
  attach = (paths: string[], purpose = this.purpose()): boolean =>
    this.changeFor(purpose, ({ words, files }) => ({ words, files: mergeUnique(files, paths) }));

  // What leaves it, and comes back

  /** Empties the box of what has been stored as on its way. */
  empty(): void {
    this.change((draft) =>
      draft.edit
        ? withHeldPhrases({ ...draft, edit: undefined })
        : {
            text: '',
            at: nextChangeAt(draft),
            laterEdits: draft.laterEdits,
            choices: draft.choices,
            purpose: draft.purpose,
          },
    );
  }

  /**
   * Puts a message back, before what the box holds, for the purpose that it had. An edit or a branch never takes the box from
   * other words, and words for somebody else wait beside it.
   */
  giveBack({ text, replyTo, choices, unsent = [] }: BoxMessage): void {
    if (replyTo?.edit || replyTo?.branch) {
      const edit = { target: replyTo, text };
      this.draft.set((draft) =>
        !draft.edit && !draft.text.trim()
          ? { ...draft, edit }
          : { ...draft, laterEdits: [...(draft.laterEdits ?? []), edit] },
      );
    } else if (choices && this.isForOthers(choices))
      void keepBeside(this.key, { text, choices, unsent, purpose: randomUuid() });
    else {
      this.change((draft) => ({
        ...withText({ ...draft, unsent: [...unsent, ...(draft.unsent ?? [])] }, joinMessages(text, draft.text)),
        replyTo: draft.replyTo ?? replyTo,
        choices: choices ?? draft.choices,
      }));
    }
  }

  /** The same for a message that has failed by itself. It joins nothing that the user writes by now. */
  giveBackFailed(message: BoxMessage): void {
    const hasPurpose = message.replyTo?.edit || message.replyTo?.branch;
    if (hasPurpose || !this.draft.get().text.trim()) this.giveBack(message);
    else keepBeside(this.key, { ...message, purpose: randomUuid() });
  }

  /** Takes out what another device has sent, wherever that stands. The same words are the user's own if only this has them. */
  async dropSent(isSent: SentTest): Promise<void> {
    const { text, at, serverAt } = this.draft.get();
    if (text.trim() && at === serverAt && isSent(text, at) && !isLeaving(this.key))
      this.change((draft) => withText(draft, ''));
    await syncDraft(this.key, isSent);
  }

  /** Takes words out of the draft to which a failure has returned them, or that were sent another way. */
  remove(words: string): void {
    const blank = '\n\n';
    const text = `${blank}${this.draft.get().text}${blank}`;
    const rest = text.replace(`${blank}${words.trim()}${blank}`, () => blank);
    if (words.trim() && rest !== text) this.change((draft) => withText(draft, rest.slice(blank.length, -blank.length)));
  }

  /** Offers a message that has failed here to the user's other devices, while there is no draft. */
  offer(text: string): void {
    this.change((draft) => ({ ...draft, offered: text, at: nextChangeAt(draft) }));
  }

  withdraw(text: string): void {
    if (this.draft.get().offered !== text) return;
    this.change((draft) => ({ ...draft, offered: undefined, at: nextChangeAt(draft) }));
  }

  // What waits beside it

  /** Frees the draft's place for something else. Returns the id under which its words wait beside the box. */
  layAside(): string | undefined {
    const { text, replyTo, unsent, at, serverAt } = this.draft.get();
    const choices = boxChoices(this.key);
    // What the server has stays there for the other devices.
    const shared = at > 0 && at === serverAt ? at : undefined;
    const id = keepBeside(this.key, {
      text,
      replyTo,
      unsent,
      choices,
      serverAt: shared,
      purpose: this.draftPurpose(),
    });
    if (this.key === newChatDraftKey) tabChoices.set(null);
    const purpose = randomUuid();
    this.draft.set((draft) => ({ ...withText(draft, ''), replyTo: undefined, choices: undefined, purpose }));
    return text.trim() ? id : undefined;
  }

  /** Takes up what waits beside the box. The words in it change places with that. */
  takeUp(id: string): void {
    const waiting = this.takeOut(id);
    if (!waiting) return;
    if ('edit' in waiting) {
      this.setTarget(waiting.edit.target);
      return;
    }
    this.showDraft();
    this.layAside();
    this.draft.set((draft) => ({ ...draft, purpose: waiting.beside.purpose }));
    this.giveBack(waiting.beside);
    const { choices } = waiting.beside;
    if (choices) tabChoices.set({ text: this.draft.get().text, choices });
  }

  /** The user gives up what waits beside the box. */
  drop(id: string): void {
    const waiting = this.takeOut(id);
    if (!waiting || 'beside' in waiting) return;
    const laterEdits = (draft: Draft) => noEdits(draft.laterEdits?.filter((edit) => purposeOfEdit(edit) !== id) ?? []);
    this.draft.set((draft) => ({ ...draft, laterEdits: laterEdits(draft) }));
  }

  private takeOut(id: string): Waiting | undefined {
    const waiting = waitingOf(this.key).find((one) => one.id === id);
    if (waiting && 'beside' in waiting) {
      this.beside.set((all) => all.filter((one) => one.id !== id));
      giveUpServerDraft(this.key, waiting.beside);
      void syncDraft(this.key);
    }
    return waiting;
  }
}

const boxes = new Map<string, Box>();

export function boxOf(key: string): Box {
  const box = boxes.get(key) ?? new Box(key);
  boxes.set(key, box);
  return box;
}

/** What the words in a box are for, for components. */
export const useBoxTarget = (key: string) =>
  useStore(draftStore(key), ({ edit, replyTo }) => edit?.target ?? replyTo ?? null);

/** What had the box when something was begun, for components. */
export const useBoxPurpose = (key: string) => useStore(draftStore(key), purposeOfBox);

/** Whom and what the box of a new chat is for. */
export const newChatPurpose = derivedStore([draftStore(newChatDraftKey), tabChoices], () =>
  boxChoices(newChatDraftKey),
);
