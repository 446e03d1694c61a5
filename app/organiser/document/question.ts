import { useEffect, useEffectEvent, useLayoutEffect } from 'react';
import { boxOf, useBoxTarget } from '~/core/sessions/drafts/box';
import type { ReplyTarget } from '~/core/sessions/drafts/drafts';
import { pendingSends } from '~/core/sessions/sends/sends';
import { useStore } from '~/lib/store';
import { documentTexts, indexOfText, type SourceText } from './markdownBlocks';

const wholeDocument: ReplyTarget = { id: '', text: '' };

/** The text of a block that starts at a line, or holds it. */
const textAt = (line: number, texts: SourceText[]) => texts.findLast((one) => one.line <= line);

/** A question's box keeps the text with its line, which finds it again after an edit. */
function targetAt(line: number | null, texts: SourceText[]): ReplyTarget {
  const block = line === null ? undefined : textAt(line, texts);
  return block ? { id: String(block.line), text: block.text } : wholeDocument;
}

function findAsked({ id, text }: ReplyTarget, texts: SourceText[]): SourceText | undefined {
  if (!id) return undefined;
  const line = Number(id);
  return texts[indexOfText({ line, text }, texts)] ?? textAt(line, texts);
}

/** The line of a document that a question is about; undefined for the whole. */
export const lineAskedAbout = (target: ReplyTarget, source: string) => findAsked(target, documentTexts(source))?.line;

/**
 * What a question about a document is about: what the user has tapped, or what was being read aloud as they began to write.
 * Its box keeps that with the words.
 */
export function useQuestion(draftKey: string, source: string, mark: number | null) {
  const texts = documentTexts(source);
  const box = boxOf(draftKey);
  const held = useBoxTarget(draftKey);
  const isWriting = useStore(box.textStore, Boolean);
  const sending = useStore(pendingSends(draftKey), (sends) => sends.find(({ state }) => state === 'sending'));

  // The voice goes on while the user writes.
  const isUndecided = isWriting && !held;
  const decide = useEffectEvent(() => box.setTarget({ ...targetAt(mark, texts), implied: true }));
  useLayoutEffect(() => {
    if (isUndecided) decide();
  }, [isUndecided]);

  // Without a question, what was tapped on an earlier visit would only decide where the voice starts.
  useEffect(() => {
    if (box.isBlank()) box.setTarget(null);
  }, [box]);

  const decided = sending ? sending.replyTo : held;
  const asked = findAsked(decided ?? targetAt(mark, texts), texts);
  const isChosen = Boolean(decided && !decided.implied);
  const chosen = isChosen ? asked?.line : undefined;
  return {
    quote: asked?.text.replace(/[*`]/g, ''),
    /** The line that the user has tapped. */
    chosen,
    isBeingRead: !isChosen && asked?.line === mark,
    isSending: Boolean(sending),
    /** The user has tapped a line; a second tap gives it up. */
    choose(line: number) {
      if (!sending) box.setTarget(line === chosen ? null : targetAt(line, texts));
    },
    /** Asks about the whole document, also while it is being read. */
    clear: () => box.setTarget(mark === null ? null : wholeDocument),
    /** The user has started the voice, so what they ask next is about what it reads. */
    followVoice() {
      if (!isWriting) box.setTarget(null);
    },
  };
}

export type Question = ReturnType<typeof useQuestion>;
