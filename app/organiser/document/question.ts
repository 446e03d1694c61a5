import { useEffect, useEffectEvent, useLayoutEffect } from 'react';
import { useBoxWaits } from '~/composer/attach/arrivals';
import { boxOf, useBoxTarget } from '~/core/sessions/drafts/box';
import type { ReplyTarget } from '~/core/sessions/drafts/drafts';
import { pendingSends } from '~/core/sessions/sends/sends';
import { useStore } from '~/lib/store';
import { documentTexts, findText, type SourceText, textAt } from './markdownBlocks';

const wholeDocument: ReplyTarget = { id: '', text: '' };

/** A question's box keeps the text with its line, which finds it again after an edit. */
const targetOf = ({ line, text }: SourceText): ReplyTarget => ({ id: String(line), text });

function targetAt(line: number | null, texts: SourceText[]): ReplyTarget {
  const block = line === null ? undefined : textAt(line, texts);
  return block ? targetOf(block) : wholeDocument;
}

/** The text that a target was chosen for. */
export const targetText = ({ id, text }: ReplyTarget): SourceText => ({ line: Number(id), text });

/** A question may go to what stands in the place of its text by now, but a rewrite must not. */
function findAsked(target: ReplyTarget, texts: SourceText[]): SourceText | undefined {
  if (!target.id) return undefined;
  const asked = targetText(target);
  return findText(asked, texts) ?? (target.action ? undefined : textAt(asked.line, texts));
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
  // Words that wait for their files would not leave if they were for something else by then.
  const isSending = useBoxWaits(draftKey) || sending !== undefined;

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

  // Without words, nothing takes the place of a chosen paragraph that has changed.
  const isGone = !isWriting && !sending && !!held?.id && !held.action && !findText(targetText(held), texts);
  useLayoutEffect(() => {
    if (isGone) box.setTarget(null);
  }, [box, isGone]);

  const decided = sending ? sending.replyTo : held;
  const asked = findAsked(decided ?? targetAt(mark, texts), texts);
  const isChosen = Boolean(decided && !decided.implied);
  const chosen = isChosen ? asked?.line : undefined;
  const isRewrite = decided?.action === 'rewrite';
  const paragraph = asked && (!decided || asked.text === decided.text) ? asked : undefined;
  return {
    quote: asked?.text.replace(/[*`]/g, ''),
    /** The paragraph that can be changed: not one that has only come in the place of what was chosen. */
    paragraph,
    /** The line that the user has tapped. */
    chosen,
    isBeingRead: !isChosen && asked?.line === mark,
    /** The words say how to rewrite the paragraph. */
    isRewrite,
    isWriting,
    isSending,
    /** The user has tapped a line; a second tap gives it up. The words of a rewrite never become a question by that. */
    choose(line: number) {
      const isAgain = line === chosen && paragraph !== undefined;
      if (isSending || (isRewrite && isAgain)) return;
      box.setTarget(isAgain ? null : { ...targetAt(line, texts), action: held?.action });
    },
    /** The user has turned to a paragraph in its menu, and the words are for it from now on. */
    turnTo: (paragraph: SourceText, action?: ReplyTarget['action']) =>
      box.setTarget({ ...targetOf(paragraph), action }),
    /** Gives up a paragraph that an agent will change, unless there are words for it. Another one may come in its place. */
    leave(paragraph: SourceText) {
      if (box.isBlank() && box.target()?.text === paragraph.text) box.setTarget(null);
    },
    /** Asks about the whole document, also while it is being read. */
    clear: () => box.setTarget(mark === null ? null : wholeDocument),
    /** The voice has begun, so what the user asks next is about what it reads, unless they have turned to something since. */
    followVoice() {
      if (box.isBlank() && !isRewrite && box.target() === held) box.setTarget(null);
    },
  };
}

export type Question = ReturnType<typeof useQuestion>;
