import { X } from 'lucide-react';
import { documentTexts, markdownBlocks } from '~/conversation/text/document/markdownBlocks';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import './askedLine.css';

/** The text of each paragraph, heading and list item, by its first line. */
const quotesOf = (text: string) =>
  new Map(documentTexts(markdownBlocks(text)).map((block) => [block.line, block.text.replace(/[*`]/g, '')]));

interface AskedLineProps {
  /** The whole document. */
  text: string;
  line: number | undefined;
  /** The user has tapped the line; otherwise it is the one being read. */
  isChosen: boolean;
  onClear: () => void;
}

/** Says which part of the document a question will be about. */
export function AskedLine({ text, line, isChosen, onClear }: AskedLineProps) {
  const t = useTranslate();
  const quotes = quotesOf(text);
  const aboutLine = isChosen ? 'doc.aboutChosen' : 'doc.aboutReading';
  return (
    <div className="asked-line" data-testid="asked-line">
      <p>
        {t(line === undefined ? 'doc.aboutWhole' : aboutLine)} {line !== undefined && <q>{quotes.get(line)}</q>}
      </p>
      {line !== undefined && (
        <Key look="icon" aria-label={t('doc.aboutClear')} title={t('doc.aboutClear')} onClick={onClear}>
          <X size="1em" aria-hidden />
        </Key>
      )}
    </div>
  );
}
