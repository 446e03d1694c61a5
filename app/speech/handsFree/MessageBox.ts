import * as v from 'valibot';
import { validItems } from '~/lib/data/schema';
import { storedStore } from '~/lib/store';
import type { HandsFreeInputs } from './deps';
import type { StoredDraft } from './storedDraft';

const mostRemembered = 20;

/** What the user has said to hands-free and not sent, wherever that was. */
const unsentPhrases = storedStore('mivora.chat.unsentPhrases', validItems(v.string()), []);

const remember = (phrase: string) => unsentPhrases.set((all) => [...all, phrase].slice(-mostRemembered));
const forget = (phrases: string[]) => unsentPhrases.set((all) => all.filter((phrase) => !phrases.includes(phrase)));

const hasUnsent = (text: string) => unsentPhrases.get().some((phrase) => text.includes(phrase));

/** Leaves words in a draft. No later message takes them along. */
export function leaveUnsent(draft: StoredDraft, words: string): void {
  remember(words);
  draft.add(words);
}

/**
 * The text box as hands-free writes into it. A message continues what the user has typed. Words that were spoken earlier
 * and not sent are laid aside for it, and are back in the box once it is sent or given up.
 */
export class MessageBox {
  private phrases: string[] = [];
  private bringBack?: () => void;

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
    remember(phrase);
    this.box.put(phrase);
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

  send(): void {
    this.box.sendNow();
  }

  get isBlank(): boolean {
    return !this.inputs().draft.text().trim();
  }

  /** The message has left the box. */
  sent(): void {
    forget(this.phrases);
    this.end();
  }

  /** What the box holds now stays there, and what was laid aside is back in it. */
  end(): void {
    this.phrases = [];
    this.bringBack?.();
    this.bringBack = undefined;
  }

  private drop(): void {
    forget(this.phrases);
    this.phrases = [];
    this.box.takeBack();
  }

  private makeRoom(): void {
    const { draft } = this.inputs();
    if (!this.phrases.length && !this.bringBack && hasUnsent(draft.text())) this.bringBack = draft.layAside();
  }
}
