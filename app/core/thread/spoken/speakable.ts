import {
  addressPattern,
  sentenceMarks,
  showDirectionMarks,
  unspaced,
  webAddressPattern,
  withoutEnd,
  wordLetter,
} from '~/lib/text';

/**
 * Turns a reply's Markdown into the text that is read aloud. Links, code and tables are wrapped in private-use
 * characters, so that the screen can still render them in place.
 */
export const linkStartMark = '\uE001';
export const linkEndMark = '\uE002';
export const linkUrlMark = '\uE003';
export const bareLinkStartMark = '\uE004';
export const bareLinkEndMark = '\uE005';
export const bareLinkSpokenMark = '\uE006';
export const blockStartMark = '\uE010';
export const blockEndMark = '\uE012';

/** A placeholder that protects a piece of text from the other rules. */
const keptMark = '\uE000';
const keptPiece = new RegExp(`${keptMark}(\\d+)${keptMark}`, 'g');

const endings = 'com|org|net|io|dev|ai|app|co|au|uk|nz|gov|edu|cloud|info|tech|site|page|xyz';

/** What looks like a host name: "docs.example.com". */
export const hostPattern = `(?<!${wordLetter}|[@/.:_-])(?:${wordLetter}(?:(?:${wordLetter}|-)*${wordLetter})?\\.)+(?:${endings})(?!${wordLetter}|[_-])`;
/** A host name in running text, with its path. "logger.info(…)" is code, and "tsconfig.app.json" a file. */
export const bareDomainPattern = `${hostPattern}(?!\\(|\\.${wordLetter})(?:/${addressPattern}*)?`;

/** Words that may hold brackets in pairs: "app/[id]/page.tsx". */
const label = '(?:[^[\\]\\n]|\\[[^[\\]\\n]*\\]){1,1000}';
/** "handlers[name](event)" is code, unless its end looks like an address. */
const isTarget = `(?=[^)\\s]{0,200}[/.#:])|(?<=(?<![\\w)\\]\`])\\[${label}\\]\\()`;

/**
 * "[words](target)" or "[words](<target with blanks>)". A picture begins with "!", and a badge is a link around one:
 * "[![words](picture)](target)". The lengths are capped, or a text of only opening brackets would take quadratic time.
 */
export const writtenLinkPattern = `(?:(?<!\\S)!)?\\[(?:!\\[)?(?<words>${label})(?:\\]\\([^()\\s]*\\))?\\]\\(<?(?<target>(?<=<)[^<>\\n]{1,4000}(?=>)|(?:${isTarget})(?:[^()\\s]|\\([^()\\s]*\\)){1,4000})>?\\)`;

const anyLink = new RegExp(
  [
    writtenLinkPattern,
    '<(?<angled>https?://[^>\\s]{1,4000})>',
    `\\b(?<plain>${webAddressPattern})`,
    `(?<domain>${bareDomainPattern})`,
  ].join('|'),
  'giu',
);

/** Where signs are literal: inline code, link URLs, and a star behind a backslash. */
const untouchable = new RegExp(
  [
    '(?<!`)(?<ticks>`{1,3})(?!`)(?<code>[^`\\n]+)\\k<ticks>(?!`)',
    '\\b[A-Za-z]:\\\\\\S*',
    '\\\\(?<star>\\*)',
    `${linkUrlMark}[^${linkUrlMark}${linkEndMark}]*${linkEndMark}`,
    `${bareLinkStartMark}[^${bareLinkStartMark}${bareLinkEndMark}]*${bareLinkEndMark}`,
  ].join('|'),
  'g',
);

/** How a link is said: its host, and "link". */
function spokenLinkLabel(url: string): string {
  const host = url
    .replace(/^https?:\/\//i, '')
    .replace(/^www\./i, '')
    .replace(/[/?#].*$/s, '')
    .trim();
  const name = withoutEnd(host, sentenceMarks);
  return name ? `${name} link` : 'link';
}

const bareLink = (url: string) => bareLinkStartMark + url + bareLinkSpokenMark + spokenLinkLabel(url) + bareLinkEndMark;

const link = (words: string, url: string) => linkStartMark + words + linkUrlMark + url + linkEndMark;

function markLinks(prose: string): string {
  return prose.replace(anyLink, (...match) => {
    const { words, target, angled, plain, domain } = match.at(-1) as Record<string, string | undefined>;
    if (words && target) return link(words, target);
    if (angled) return bareLink(angled);
    if (plain) return bareLink(plain);
    const address = withoutEnd(domain ?? '', sentenceMarks);
    return link(address, `https://${address}`) + domain?.slice(address.length);
  });
}

/** Korean joins its endings to words as well: "**이것**은". */
const joinedScripts = `${unspaced}\\p{sc=Hangul}`;
/** What stars may belong to, if it is just outside: "2**10", "8*7*2". */
const joinsStars = `[^\\P{L}${joinedScripts}]|[\\p{N}*]`;
/** A single one may also belong to a path: "src/*". */
const joinsOneStar = `${joinsStars}|(?<!\\*{2})/`;

/**
 * Stars are formatting only around words: no blank stands just inside them, and nothing just outside that they could belong
 * to. Several may end within a word, as in "**key**s". They are code in "(x)**2" and "f(**a)", and before a path that has more
 * stars.
 */
const openingStars = (count: number) => `(?<!${joinsStars}|[)\\]])\\*{${count}}(?![\\s*,;)]|/(?:\\S*/)?\\*)`;
/** Up to the end of the paragraph, and to where others begin. */
const inParagraph = '(?:(?!\\n\\s*\\n|\\s\\*\\*\\S)[^])+?';
const emphasis = (count: number) =>
  new RegExp(`${openingStars(count)}(${inParagraph})(?<![\\s*([{])\\*{${count}}(?![\\p{N}*])`, 'gu');
/** What comes before emphasis that begins with a sign: a blank, an opening mark, a dash, or what needs no blank. */
const beforeSigns = `\\s\\p{Ps}\\p{Pi}–—、。，：；！？${joinedScripts}`;
/**
 * Signs that words begin with, and what stands for code and links. French has a blank after its opening quote, and Swedish
 * opens with the sign that closes elsewhere.
 */
const firstSigns = `[\\p{Ps}\\p{Pi}"'](?=\\S)|[”»](?=\\p{L})|[\\p{S}«–—…#§${keptMark}${linkStartMark}]`;
/**
 * A single one may also be a footnote or "anything", as in "80 €*", "(*)" and "*.log", so a word has to follow it, or a sign
 * that a word can begin with.
 */
const openingStar = `(?:(?<!${joinsOneStar})\\*(?=[\\p{L}\\p{N}¿¡])|(?<![^${beforeSigns}])\\*(?=${firstSigns}))`;
export const oneStarPattern = `${openingStar}(?<italic>[^*\\n]+)(?<!\\s)\\*(?!${joinsOneStar})`;
const allEmphasis = [emphasis(3), emphasis(2), new RegExp(oneStarPattern, 'gu')];

const isUnspaced = new RegExp(`[${joinedScripts}]`, 'u');

/** Between such letters, two single stars with a comma between them are two notes. */
function withoutStars(stars: string, words: string, at: number, text: string): string {
  const isInWords = isUnspaced.test(`${text[at - 1]}${text[at + stars.length]}`);
  return stars.startsWith('**') || !isInWords || !/[\p{P}\s]/u.test(words) ? words : stars;
}

/** Emphasis at the end of a text that is still being written. */
const unfinishedEmphasis = new RegExp(`(?:${openingStars(3)}|${openingStars(2)}|${openingStar})([^*\\n]*)\\**$`, 'u');

const listSigns = /^[ \t]*[-*][ \t]+/gm;
const listLines = new RegExp(`(?:${listSigns.source}.*\\n?)+`, 'gm');
/** A line by itself that begins so is no list: "- 5 degrees". Nor are several of "* * * * *". */
const noList = /^[ \t]*(?:[-*][ \t]+\d.*\n?$|\*[ \t]+\*(?!\S))/;

/** Beside lines with a "+" they are changes. */
const withoutListSigns = (text: string) =>
  text.replace(listLines, (lines, at: number) => {
    const isChange = /\n\+.*\n$/.test(text.slice(0, at)) || text.startsWith('+', at + lines.length);
    return noList.test(lines) || isChange ? lines : lines.replace(listSigns, '');
  });

function speakableProse(prose: string, isGrowing = false): string {
  const kept: string[] = [];
  const keep = (...match: unknown[]) => {
    const { code, star } = match.at(-1) as { code?: string; star?: string };
    kept.push(star ?? (code === undefined ? String(match[0]) : showDirectionMarks(code)));
    return `${keptMark}${kept.length - 1}${keptMark}`;
  };
  const lines = markLinks(prose)
    .replace(untouchable, keep)
    .replace(/^#{1,6}[ \t]+/gm, '');
  const words = allEmphasis.reduce(
    (text, pattern) => text.replace(pattern, withoutStars),
    withoutListSigns(lines.replace(/^[ \t]*>(?!=)[ \t]?/gm, '')),
  );
  return (isGrowing ? words.replace(unfinishedEmphasis, '$1') : words)
    .replace(keptPiece, (_, at) => kept[Number(at)] ?? '')
    .replace(/(?<![ \t])[ \t]+\n/g, '\n')
    .replace(/\n{3,}/g, '\n\n');
}

/** The line that opens a code block. A line that also closes it, such as "```npm i``` installs it", is text. */
export const codeFence = /^\s*(`{3,}(?!.*`)|~{3,}(?!.*~{3}))/;
/** A step of a list may be only code: "1. ```sh". */
const openingFence = new RegExp(`^(?:\\s*(?:[-*]|(\\d+[.)]))\\s)?${codeFence.source.slice(1)}`);
const tableRow = /^\s*\|.*\|\s*$/;
const tableRule = /^\|?\s*:?-+:?\s*(\|\s*:?-+:?\s*)*\|?$/;

const linesBesideBlock = new RegExp(`\\n{3,}(?=${blockStartMark})|(?<=${blockEndMark})\\n{3,}`, 'g');

const block = (kind: 'c' | 't', lines: string[]) => blockStartMark + kind + lines.join('\n') + blockEndMark;

/** The lines of a code block without the indentation of its fence. */
const withoutIndent = (lines: string[], fence: string) => {
  const indent = new RegExp(`^[ \\t]{0,${fence.search(/[`~]/)}}`);
  return lines.map((line) => line.replace(indent, ''));
};

/**
 * Turns an agent's Markdown into text. Only what surely was formatting goes. With `isGrowing`, the end is still being
 * written.
 */
export function toSpeakableText(markdown: string, isGrowing = false): string {
  if (!markdown) return '';
  const lines = markdown.replace(/\[\[\s*(?:visual|reveal)\s*:.{1,10000}?\]\]/gis, ' ').split('\n');
  const pieces: string[] = [];
  let prose: string[] = [];
  const flush = (isEnd = false) => {
    if (prose.length) pieces.push(speakableProse(prose.join('\n'), isEnd && isGrowing));
    prose = [];
  };

  for (let at = 0; at < lines.length; at += 1) {
    const line = lines[at] ?? '';
    const [, number, opened] = openingFence.exec(line) ?? [];
    if (opened) {
      if (number) prose.push(number);
      const close = lines.findIndex((other, index) => index > at && other.trim().startsWith(opened));
      const end = close < 0 ? lines.length : close;
      flush();
      pieces.push(block('c', withoutIndent(lines.slice(at + 1, end), line)));
      const [, after] = /^\s*[`~]+\s+(\S.*)$/.exec(lines[end] ?? '') ?? [];
      if (after) prose.push(after);
      at = end;
    } else if (tableRow.test(line) && tableRule.test(lines[at + 1]?.trim() ?? '')) {
      const after = lines.findIndex((other, index) => index > at + 1 && !/^\s*\|/.test(other));
      const end = after < 0 ? lines.length : after;
      flush();
      pieces.push(block('t', lines.slice(at, end)));
      at = end - 1;
    } else prose.push(line);
  }
  flush(true);
  return pieces.join('\n').replace(linesBesideBlock, '\n\n').trim();
}

/** What has been converted of the text that is growing: whole paragraphs, outside of a code block. */
let finished = { source: '', text: '' };

/** Where the last finished paragraph of a text ends, or 0. */
function finishedLength(markdown: string): number {
  let end = markdown.lastIndexOf('\n\n');
  while (end > 0 && !/\S/.test(markdown[end + 2] ?? '')) end = markdown.lastIndexOf('\n\n', end - 1);
  if (end <= 0) return 0;
  const paragraphs = markdown.slice(0, end);
  let open = '';
  for (const line of paragraphs.split('\n')) {
    if (open) open = line.trim().startsWith(open) ? '' : open;
    else open = openingFence.exec(line)?.[2] ?? '';
  }
  return open || paragraphs.includes('[[') ? 0 : end;
}

/** `toSpeakableText` for a text that grows word by word: its finished paragraphs are converted only once. */
export function growingSpeakableText(markdown: string): string {
  if (!markdown.startsWith(`${finished.source}\n\n`)) finished = { source: '', text: '' };
  const { source, text } = finished;
  const rest = markdown.slice(source.length);
  const length = finishedLength(rest);
  const joined = (more: string) => [text, more].filter(Boolean).join('\n\n');
  if (length) {
    finished = {
      source: markdown.slice(0, source.length + length),
      text: joined(toSpeakableText(rest.slice(0, length))),
    };
    return growingSpeakableText(markdown);
  }
  return joined(toSpeakableText(rest, true));
}
