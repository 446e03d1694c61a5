/*
 * Turns Org text into blocks and renders each as a heading, list item, paragraph or verbatim text.
 * `OrgText` parses the blocks with the states from the server's config; `BlockView` picks the
 * element, and `OrgInline` splits a block's words into plain text, emphasis and links. Emphasis
 * leads back into `OrgInline`, so markup can be nested. If `onDate` is given, the planning line
 * shows its dates as keys instead of its text.
 */
import { Square, SquareCheck, SquareMinus } from 'lucide-react';
import { Fragment, type ReactNode, useRef } from 'react';
import { Link } from 'react-router';
import { OutsideLink } from '~/conversation/text/OutsideLink';
import { isOrgHeading, searchOrg } from '~/core/api/organiser/org';
import { headingHref, noteHref } from '~/core/net/links/threadLinks';
import { usePageServer } from '~/core/net/pageServer';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { classNames } from '~/lib/dom/classNames';
import { useNearView } from '~/lib/dom/useNearView';
import { showDirectionMarks } from '~/lib/text';
import { OrgStateBadge } from '~/shell/controls/OrgStateBadge';
import { Key } from '~/shell/ui/Key';
import { type OrgBlock, orgBlocks } from './orgBlocks';
import { allOrgStates, useOrgConfig } from './orgConfig';
import { orgInlinePattern, type PlanningStamp, parsePlanning, planningLine } from './orgText';
import type { DateKind } from './useHeadingChanges';
import '~/shell/ui/page/prose.css';
import './orgText.css';

const emphasisTags: Record<string, 'strong' | 'em'> = { '*': 'strong', '/': 'em' };

/** A link to another note. It stays plain text unless the server finds a note with that id or title. */
function NoteLink({ id, label }: { id: string; label: string }) {
  // Watched to learn when the link comes near the view. The span holds it until a note is found,
  // then the link takes its place.
  const text = useRef<HTMLSpanElement>(null);
  const server = usePageServer();
  // Each link costs a search, and an index note may hold hundreds.
  const near = useNearView(text);
  // Until the link is near, the null key holds the search back.
  const search = useLoad(near ? [label] : null, (signal) => searchOrg(label, { all: true, signal, server }));
  const found = search.data?.items ?? [];
  // An id match wins over a title match, wherever each stands in the results. The title must equal
  // the label exactly. Both look only through what the search for the label returned.
  const note = found.find((item) => item.id === id) ?? found.find(({ title }) => title === label);
  if (!note) return <span ref={text}>{label}</span>;
  // A heading is linked at its own place, any other note as a whole file, for which the line is 0.
  const href = isOrgHeading(note) ? headingHref(note, server) : noteHref(note.path, 0, server);
  return (
    <Link className="msg-link" to={href}>
      {label}
    </Link>
  );
}

/**
 * Renders one match of the inline pattern. A match without a `target` is emphasis or code; with
 * one, it is a link.
 */
function Markup({ groups = {} }: { groups?: Record<string, string | undefined> }) {
  const { target, label, marker = '', run } = groups;
  if (target === undefined) {
    // Only `*` and `/` have a tag, and their words are parsed again for nested markup. Any other
    // marker gives code, whose words stay as they are.
    const Tag = emphasisTags[marker];
    return Tag ? <Tag>{run && <OrgInline text={run} />}</Tag> : <code>{run}</code>;
  }
  if (/^https?:\/\//i.test(target)) return <OutsideLink to={target}>{label || target}</OutsideLink>;
  // `id:abc` gives `abc`, which also serves as label if there is none. Targets that are neither
  // web addresses nor ids show as plain text.
  const id = /^id:(.+)/.exec(target)?.[1];
  return id ? <NoteLink id={id} label={label || id} /> : label || target;
}

/** A line of Org text with its links and emphasis. */
function OrgInline({ text }: { text: string }) {
  const pieces: ReactNode[] = [];
  let end = 0;
  // `end` is where the last match stopped. With `*rope*` matched in `Buy *rope* now`, the index is
  // 4 and the length 6, so `Buy ` is pushed before the markup, `end` becomes 10, and ` now` is
  // added after the loop. `matchAll` works on a copy of the pattern, so sharing it between calls
  // is harmless.
  for (const match of text.matchAll(orgInlinePattern)) {
    pieces.push(text.slice(end, match.index), <Markup key={match.index} groups={match.groups} />);
    end = match.index + match[0].length;
  }
  return [...pieces, text.slice(end)];
}

/** The page has the only first-level heading. */
const headings = ['h2', 'h3'] as const;
/**
 * Deeper items stop moving in at this indent. Half of it is used as em: an indent of 4 gives 2em,
 * and 12 or more gives 6em.
 */
const maxIndent = 12;

function Bullet({ bullet, check }: { bullet: string; check: string | undefined }) {
  // A numbered bullet keeps its text; any other gives false, which renders nothing beside a
  // checkbox and falls back to a dot without one.
  const number = /\d/.test(bullet) && bullet;
  if (check === undefined) return <span className="org-bullet">{number || '•'}</span>;
  // `X` is ticked and `-` is partly done; any other mark shows an empty box.
  const Box = { X: SquareCheck, '-': SquareMinus }[check] ?? Square;
  return (
    <span className="org-bullet">
      {number} <Box size="1.1em" role="img" aria-label={`[${check}]`} />
    </span>
  );
}

interface DateKeysProps {
  stamps: PlanningStamp[];
  onDate: (kind: DateKind) => void;
}

/** When the note's own heading is planned. Each date that can be changed is a key. */
function DateKeys({ stamps, onDate }: DateKeysProps) {
  const t = useTranslate();
  return stamps.map(({ kind, shown }, index) => (
    <Fragment key={kind}>
      {index > 0 && ' · '}
      {kind === 'CLOSED' ? (
        shown
      ) : (
        <Key
          look="link"
          title={t('org.changeDate')}
          onClick={() => onDate(kind === 'DEADLINE' ? 'deadline' : 'scheduled')}
        >
          {shown}
        </Key>
      )}
    </Fragment>
  ));
}

interface BlockViewProps {
  block: OrgBlock;
  isMarked: boolean;
  /** In place of the block's text. */
  children?: ReactNode;
}

function BlockView({ block, isMarked, children }: BlockViewProps) {
  const props = { 'data-line': block.line, className: classNames(`org-${block.kind}`, isMarked && 'reading') };
  if (block.kind === 'verbatim') return <pre {...props}>{showDirectionMarks(block.text)}</pre>;
  // `OrgText` passes false as children for blocks without date keys, so this needs `||`: with
  // `??`, false would count as content and the block would be blank.
  const words = children || <OrgInline text={block.text} />;
  if (block.kind === 'heading') {
    // Level 1 becomes h2, level 2 h3, and anything deeper h4.
    const Heading = headings[block.level - 1] ?? 'h4';
    return (
      <Heading {...props}>
        <OrgStateBadge state={block.state} /> {words} <small>{block.tags.map((tag) => `#${tag}`).join(' ')}</small>
      </Heading>
    );
  }
  if (block.kind !== 'item') return <p {...props}>{words}</p>;
  return (
    <p {...props} style={{ marginInlineStart: `${Math.min(block.indent, maxIndent) / 2}em` }}>
      <Bullet bullet={block.bullet} check={block.check} />
      <span>{words}</span>
    </p>
  );
}

interface OrgTextProps {
  text: string;
  /** The line that is being read aloud. */
  mark: number | null;
  /** Lets the dates of the heading be changed with which the text begins. */
  onDate?: (kind: DateKind) => void;
}

/** An Org text. Every block has its line in `data-line`. */
export function OrgText({ text, mark, onDate }: OrgTextProps) {
  const blocks = orgBlocks(text, allOrgStates(useOrgConfig(usePageServer())));
  const stamps = parsePlanning(planningLine(text));
  return (
    <article className="prose org-text">
      {blocks.map((block) => (
        <BlockView key={block.line} block={block} isMarked={block.line === mark}>
          {onDate && stamps.length > 0 && block.line === 1 && <DateKeys stamps={stamps} onDate={onDate} />}
        </BlockView>
      ))}
    </article>
  );
}
