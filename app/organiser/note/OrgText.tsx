import { Square, SquareCheck, SquareMinus } from 'lucide-react';
import { useOrgConfig } from '~/core/org/orgConfig';
import { allOrgStates } from '~/core/org/orgStates';
import { classNames } from '~/lib/dom/classNames';
import { showDirectionMarks } from '~/lib/text';
import { OrgStateBadge } from '~/shell/controls/OrgStateBadge';
import { OrgInline } from './OrgInline';
import { type OrgBlock, orgBlocks } from './orgBlocks';
import '~/shell/ui/page/prose.css';
import './orgText.css';

/** The page has the only first-level heading. */
const headings = ['h2', 'h3'] as const;
const maxIndent = 12;

function Bullet({ bullet, check }: { bullet: string; check: string | undefined }) {
  const number = /\d/.test(bullet) && bullet;
  if (check === undefined) return <span className="org-bullet">{number || '•'}</span>;
  const Box = { X: SquareCheck, '-': SquareMinus }[check] ?? Square;
  return (
    <span className="org-bullet">
      {number} <Box size="1.1em" role="img" aria-label={`[${check}]`} />
    </span>
  );
}

function BlockView({ block, isMarked }: { block: OrgBlock; isMarked: boolean }) {
  const props = { 'data-line': block.line, className: classNames(`org-${block.kind}`, isMarked && 'reading') };
  if (block.kind === 'verbatim') return <pre {...props}>{showDirectionMarks(block.text)}</pre>;
  const words = <OrgInline text={block.text} />;
  if (block.kind === 'heading') {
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

/** An Org text, read-only. Every block has its line in `data-line`; `mark` is the one being read aloud. */
export function OrgText({ text, mark }: { text: string; mark: number | null }) {
  const blocks = orgBlocks(text, allOrgStates(useOrgConfig()));
  return (
    <article className="prose org-text">
      {blocks.map((block) => (
        <BlockView key={block.line} block={block} isMarked={block.line === mark} />
      ))}
    </article>
  );
}
