import { renderMessageText } from '~/conversation/text/renderMessageText';
import { toSpeakableText } from '~/core/thread/spoken/speakable';
import { type Block, markdownBlocks } from './markdownBlocks';
import '~/shell/ui/page/prose.css';
import './markdownDoc.css';

/** A component of its own, so that a moving mark does not parse every block's text again. */
const Inline = ({ text }: { text: string }) => renderMessageText(toSpeakableText(text));

/** The page has the only first-level heading. */
const headings = ['h2', 'h3'] as const;

type Marks = Pick<MarkdownDocProps, 'mark' | 'chosen'>;

function BlockView({ block, mark, chosen }: { block: Block } & Marks) {
  const lineProps = (line: number) => ({
    'data-line': line,
    'data-chosen': line === chosen || undefined,
    className: line === mark ? 'reading' : undefined,
  });
  if (block.kind === 'list') {
    const List = block.start === undefined ? 'ul' : 'ol';
    // Where all have the same number, the list counts.
    const isNumbered = block.items.some(({ number }) => number !== block.start);
    return (
      <List data-line={block.line} start={block.start}>
        {block.items.map(({ line, number, text, blocks }) => (
          <li key={line} value={isNumbered ? number : undefined} {...lineProps(line)}>
            {text && (
              <p>
                <Inline text={text} />
              </p>
            )}
            <BlockViews blocks={blocks} mark={mark} chosen={chosen} />
          </li>
        ))}
      </List>
    );
  }
  if (block.kind === 'quote') {
    return (
      <blockquote data-line={block.line}>
        <BlockViews blocks={block.blocks} mark={mark} chosen={chosen} />
      </blockquote>
    );
  }
  if (block.kind === 'rule') return <hr />;
  const textTag = block.kind === 'raw' ? 'div' : 'p';
  const Tag = block.kind === 'heading' ? (headings[block.level - 1] ?? 'h4') : textTag;
  return (
    <Tag {...lineProps(block.line)}>
      <Inline text={block.text} />
    </Tag>
  );
}

const BlockViews = ({ blocks, ...marks }: { blocks: Block[] } & Marks) =>
  blocks.map((block) => <BlockView key={block.line} block={block} {...marks} />);

interface MarkdownDocProps {
  src: string;
  className?: string;
  /** The source line that is being read aloud. */
  mark?: number | null;
  /** The source line that the user has pointed at. */
  chosen?: number;
}

/** A whole Markdown document. Every block with words has its source line in `data-line`. */
export function MarkdownDoc({ src, className = 'md-doc', mark, chosen }: MarkdownDocProps) {
  const blocks = markdownBlocks(src);
  return (
    <div className={`prose ${className}`} data-markdown>
      <BlockViews blocks={blocks} mark={mark} chosen={chosen} />
    </div>
  );
}
