import { boxOf } from '~/core/sessions/drafts/box';
import { readDraft, unsentIn } from '~/core/sessions/drafts/drafts';
import { loadPendingSends, takeUpFailed } from '~/core/sessions/sends/sends';
import { joinDictated } from '~/speech/dictation/spokenEditing';
import { rememberVetted } from '~/speech/tidy/tidyOffer';
import type { HandsFreeInputs } from './LoopContext';

/** What a conversation keeps of its text box, also when its page has gone. No hands-free message takes spoken words along. */
export interface StoredDraft {
  text(): string;
  /** Adds spoken words as a message of their own. */
  add(words: string): void;
  /** Adds spoken words right after what they belong to, as a dictation does: by default, what has the box. */
  continue(words: string, id?: string): void;
  /** Notes which phrases of the text were spoken. */
  noteUnsent(phrases: string[]): void;
  hasUnsent(): boolean;
  /** Moves what another device has written out of the box, to wait beside it: whoever speaks now may not have seen it. */
  makeRoom(): void;
  /** Takes the message that could not be sent last back into an empty box, as spoken words. */
  takeUpUnsent(): void;
  /** Whether the message that has left the box last waits for its files. */
  waitsForFiles(): boolean;
  /**
   * Keeps words out of the box for a while: all that it holds, unless spoken ones are given. Returns a function that puts
   * them back; meanwhile they wait beside it.
   */
  layAside(words?: string): () => void;
}

export function storedDraft(key: string): StoredDraft {
  const box = boxOf(key);
  return {
    text: box.text,
    add: (words) => box.put({ text: words, unsent: [words] }),
    continue(added, id = box.id()) {
      const join = (to: string) => {
        const isThere = box.change(to, ({ words, files }) => ({ words: joinDictated(words, added), files }));
        if (isThere) box.noteUnsent([added], to);
        return isThere;
      };
      // An edit may have been sent since.
      if (!join(id)) join(box.draftId());
    },
    noteUnsent: box.noteUnsent,
    hasUnsent: () => unsentIn(box.text(), readDraft(key).unsent) !== undefined,
    makeRoom: () => void (readDraft(key).writtenElsewhere && box.layAside()),
    takeUpUnsent() {
      const failed = loadPendingSends(key).findLast(({ state, takenBack }) => state === 'failed' && !takenBack);
      if (!failed || box.text().trim()) return;
      takeUpFailed(key, failed.id);
      box.noteUnsent([box.text()]);
    },
    waitsForFiles() {
      const last = loadPendingSends(key).at(-1);
      return !last?.aside && Boolean(last?.waitsFor?.length);
    },
    layAside(words) {
      // An edit that has it waits, too.
      if (words === undefined) box.show();
      const id = words === undefined ? box.layAside() : box.keep({ text: words, unsent: [words] });
      return () => {
        const kept = id === undefined ? undefined : box.take(id);
        if (kept) box.put(kept, 'first');
      };
    },
  };
}

/**
 * The text box as hands-free writes into it. A message continues what the user has typed. Words that were spoken earlier
 * and not sent are laid aside for it, and are back in the box once it is sent or given up.
 */
export class MessageBox {
  private phrases: string[] = [];
  /** Each puts something back that was laid aside. */
  private bringBack: (() => void)[] = [];
  /** The message chooses an answer, and so means nothing as text once another one was given. */
  isChoice = false;

  constructor(private readonly inputs: () => Pick<HandsFreeInputs, 'dictation' | 'draft'>) {}

  private get box() {
    return this.inputs().dictation;
  }

  /** What is put into the box from now on belongs to a new message. */
  begin(): void {
    this.end();
    this.box.newMessage();
  }

  /** Shows words while they are spoken; an empty text takes them away. */
  preview(partial: string): void {
    if (partial) this.makeRoom();
    this.box.preview(partial);
    if (!partial && !this.phrases.length) this.end();
  }

  /** Adds words to the message. */
  add(phrase: string): void {
    this.makeRoom();
    this.phrases.push(phrase);
    this.box.put(phrase);
  }

  /** Adds late words of a dictation to the draft, but not to the message. */
  addLate(words: string): void {
    const { draft } = this.inputs();
    if (this.phrases.length || this.bringBack.length) this.bringBack.push(draft.layAside(words));
    else draft.continue(words);
  }

  /** Puts other words in the place of the message. */
  restate(words: string): void {
    this.drop();
    this.add(words);
  }

  /** Removes the message and leaves what the user typed. */
  takeBack(): void {
    this.drop();
    this.end();
  }

  /** Whether the user has changed the box since words were put there. */
  edited = (): boolean => this.box.edited();

  /** Sends it without the offer of a tidied text that would wait for a tap. */
  send(): void {
    rememberVetted(this.inputs().draft.text());
    this.box.sendNow();
  }

  get hasMessage(): boolean {
    return this.phrases.length > 0;
  }

  get isBlank(): boolean {
    return !this.inputs().draft.text().trim();
  }

  /** What the box holds now stays there, unless it chose an answer. What was laid aside is back in it. */
  end(): void {
    if (this.isChoice && !this.edited()) this.drop();
    this.isChoice = false;
    this.phrases = [];
    for (const putBack of this.bringBack.splice(0).reverse()) putBack();
  }

  private drop(): void {
    this.phrases = [];
    this.box.takeBack();
  }

  private makeRoom(): void {
    const { draft } = this.inputs();
    if (!this.phrases.length && !this.bringBack.length && draft.hasUnsent()) this.bringBack.push(draft.layAside());
  }
}
