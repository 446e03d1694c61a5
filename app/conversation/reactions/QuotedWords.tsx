import { quoteOf } from '~/core/model/sharedFiles';
import { clip } from '~/lib/text';
import './forwardSheet.css';

const maxLength = 140;

/** The beginning of the message that a sheet is about. */
export const QuotedWords = ({ text }: { text: string }) =>
  text && <p className="take-back-words">{clip(quoteOf(text), maxLength)}</p>;
