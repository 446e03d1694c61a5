import { type ComposerText, markUnfinished } from '~/composer/composerText';
import { deleteLastPhrase, joinDictated } from '~/speech/dictation/spokenEditing';
import type { Caret } from './deps';

/** The text on either side of where dictated words go. */
interface Split {
  /** The box text that it belongs to. Selected text is in neither half, so the words replace it. */
  of: string;
  before: string;
  after: string;
}

/** Words that show in the box while they are spoken, and how the box stood without them. */
interface Preview {
  base: string;
  placed: string | null;
  text: string;
}

/** The text box as dictation writes into it. It knows what it put there, and so whether the user has changed it. */
export class DictatedText {
  private placed: string | null = null;
  private split: Split | null = null;
  private splitAtPress: Split | null = null;
  private live: Preview | null = null;
  /** How the box stood before the present message, and with it. */
  private message: { before: string; text: string } | null = null;
  private undoStack: string[] = [];
  /** The box was blank when the current dictation began. */
  blankAtStart = false;

  constructor(
    private readonly box: ComposerText,
    private readonly caret: Caret,
  ) {}

  get value(): string {
    return this.box.get();
  }

  get isBlank(): boolean {
    return !this.value.trim();
  }

  /** The box holds exactly what dictation last put there. */
  get isAsPlaced(): boolean {
    return this.placed === this.value;
  }

  get isEdited(): boolean {
    return this.placed !== null && !this.isAsPlaced;
  }

  /** Notes the selection as the mic key goes down: by the time of its click the box may have lost it. */
  noteSelection(): void {
    const { value } = this;
    const at = this.caret.selection();
    this.splitAtPress = at && { of: value, before: value.slice(0, at.start), after: value.slice(at.end) };
  }

  /** Starts a dictation, either at the noted selection or at the end of the text. */
  begin(atCaret: boolean): void {
    this.split = atCaret ? this.splitAtPress : null;
    this.splitAtPress = null;
    this.undoStack = [];
    this.message = null;
    this.blankAtStart = this.isBlank;
  }

  forgetCaret(): void {
    this.split = null;
  }

  /** Counts what the box holds now as placed. */
  adopt(): void {
    this.placed = this.value;
  }

  /** Shows words while they are spoken; an empty text takes them away. */
  preview(partial: string): void {
    const shown = this.live?.text === this.value ? this.live : null;
    if (!partial) {
      this.live = null;
      if (shown) this.write(shown.base, shown.placed);
      return;
    }
    const { base, placed } = shown ?? { base: this.value, placed: this.placed };
    const { of: text } = this.withWords(base, partial);
    this.live = { base, placed, text };
    this.write(text, this.placed === null ? null : text);
  }

  /** Adds final words. The next ones go right after them. */
  place(words: string): void {
    this.preview('');
    const before = this.message?.text === this.value ? this.message.before : this.value;
    const atCaret = this.split?.of === this.value;
    const next = this.withWords(this.value, words);
    this.write(next.of);
    this.message = { before, text: next.of };
    if (!atCaret) return;
    this.split = next;
    this.caret.moveTo(next.before.length, next.of);
  }

  /** Removes what the voice has put into the box since `begin`, unless the user has changed the box since. */
  takeBack(): void {
    this.preview('');
    if (this.message?.text === this.value) this.replace(this.message.before);
    this.message = null;
  }

  /** Puts other words in the place of the voice's. */
  restate(words: string): void {
    this.takeBack();
    this.place(words);
  }

  /** Makes a text the whole of the box. */
  private replace(text: string): void {
    this.split = null;
    this.write(text);
  }

  /** Empties the box and returns what it held. */
  take(): string {
    const { value } = this;
    this.live = null;
    this.write('', null);
    return value;
  }

  /** The spoken edits. Each can be taken back by `undo`. */
  add(words: string): void {
    this.undoStack.push(this.value);
    this.place(words);
  }

  /** False when the box is blank. */
  clear(): boolean {
    if (this.isBlank) return false;
    this.undoStack.push(this.value);
    this.replace('');
    return true;
  }

  /** False when the phrase isn't in the box. */
  deletePhrase(phrase: string): boolean {
    const rest = deleteLastPhrase(this.value, phrase);
    if (rest === null) return false;
    this.undoStack.push(this.value);
    this.replace(rest);
    return true;
  }

  /** False when there is nothing to take back. */
  undo(): boolean {
    const earlier = this.undoStack.pop();
    if (earlier === undefined) return false;
    this.replace(earlier);
    return true;
  }

  private withWords(base: string, words: string): Split {
    const { before, after } = this.split?.of === base ? this.split : { before: base, after: '' };
    const left = joinDictated(before, words);
    const right = /^(?:$|[\s.,!?;:)])/.test(after) ? after : ` ${after}`;
    return { of: left + right, before: left, after: right };
  }

  /** `placed` changes first, so that whoever follows the box does not take this for the user's edit. */
  private write(text: string, placed: string | null = text): void {
    this.placed = placed;
    markUnfinished(this.box, this.live);
    this.box.set(text);
  }
}
