/*
 * Renders one running download as a row with its text, percentage and progress bar, and a note of
 * further downloads if there are any. The same props give the row its label and test id whether it
 * can be pressed or only reports. The wording is chosen apart from the markup, by title, phase and
 * whether playback waits for the file.
 */
import { Download } from 'lucide-react';
import type { MediaDownload } from '~/core/api/media/music';
import { formatItems, type Translate, useTranslate } from '~/i18n/runtime';
import { Button } from '~/shell/ui/Button';
import { ProgressBar } from '~/shell/ui/feedback/ProgressBar';
import { downloadPctText, holdsUpPlayback } from './playback';
import './downloadRow.css';

function downloadText(t: Translate, download: MediaDownload): string {
  const { title, phase } = download;
  if (title) return t(phase === 'copying' ? 'media.downloadCopying' : 'media.downloading', { title });
  return t(holdsUpPlayback(download) ? 'media.downloadingUntitled' : 'media.downloadingBare');
}

interface DownloadRowProps {
  download: MediaDownload;
  /** How many further downloads run. */
  more?: number;
  /** Makes the row a key. */
  onOpen?: () => void;
}

/** A file that the server is fetching, with its progress. */
export function DownloadRow({ download, more = 0, onOpen }: DownloadRowProps) {
  const t = useTranslate();
  const { pct } = download;
  const text = downloadText(t, download);
  const moreText = more > 0 && t('media.downloadMore', { n: more });
  // Compared with undefined, not tested for truth, so that a download at 0 % still has its
  // percentage in the label.
  const pctText = pct !== undefined && t('media.downloadPct', { n: Math.round(pct) });
  const row = {
    className: 'media-download',
    'aria-label': formatItems([text, pctText, moreText]),
    'data-testid': 'media-download',
  };
  const content = (
    <>
      <Download size="1.1em" aria-hidden />
      <span className="download-text">{text}</span>
      <span data-testid="media-download-pct">{downloadPctText(pct)}</span>
      {moreText && <span data-testid="media-download-more">{moreText}</span>}
      <ProgressBar percent={pct} />
    </>
  );
  // Without `onOpen` there is nothing to press, and the `status` role lets screen readers announce
  // the progress.
  return onOpen ? (
    <Button {...row} onClick={() => onOpen()}>
      {content}
    </Button>
  ) : (
    <div role="status" {...row}>
      {content}
    </div>
  );
}
