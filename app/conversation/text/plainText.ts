/*
 * Turns marked message text into plain text by replacing links, then bare addresses, then blocks.
 */
import {
  bareLinkEndMark,
  bareLinkSpokenMark,
  bareLinkStartMark,
  blockEndMark,
  blockStartMark,
  linkEndMark,
  linkStartMark,
  linkUrlMark,
} from '~/core/thread/speakable';

/**
 * Captures label and target: "plan.md" for "docs/plan.md" stays "plan.md", while "the plan"
 * becomes "the plan (docs/plan.md)".
 */
const link = new RegExp(`${linkStartMark}([^${linkUrlMark}]*)${linkUrlMark}([^${linkEndMark}]*)${linkEndMark}`, 'g');
const address = new RegExp(
  `${bareLinkStartMark}([^${bareLinkSpokenMark}]*)${bareLinkSpokenMark}[^${bareLinkEndMark}]*${bareLinkEndMark}`,
  'g',
);
/**
 * The lone `[^]` swallows the character that gives the block's kind, so it doesn't end up in the
 * copy.
 */
const block = new RegExp(`${blockStartMark}[^]([^${blockEndMark}]*)${blockEndMark}?`, 'g');

/** A message as it leaves the conversation, copied or quoted: without the marks of `toSpeakableText`. */
export const plainText = (text: string): string =>
  text
    .replace(link, (_, words: string, target: string) => (target.endsWith(words) ? words : `${words} (${target})`))
    .replace(address, '$1')
    .replace(block, '$1');
