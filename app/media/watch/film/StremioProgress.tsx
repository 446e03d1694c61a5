/*
 * Listens for the Stremio app's progress records and shows the latest one if it belongs to this
 * stream, as text and, where there is a percentage, a bar.
 */
import { useEffect, useState } from 'react';
import { onStremioProgress, type StremioProgressRecord } from '~/core/native/players/stremioWatch';
import { useTranslate } from '~/i18n/runtime';
import { ProgressBar } from '~/shell/ui/progress/ProgressBar';
import { describeStream } from './stremioText';

/** How far the phone's Stremio app has fetched the stream with this id. */
export function StremioProgress({ id }: { id: string }) {
  const t = useTranslate();
  const [record, setRecord] = useState<StremioProgressRecord>();
  // The effect returns what onStremioProgress returns, so the listening ends with the component.
  useEffect(() => onStremioProgress(setRecord), []);
  // Records of other streams are stored too, and sorted out here by id.
  const stream = record?.id === id && describeStream(t, record);
  if (!stream) return null;
  return (
    <div className="watch-stremio hint" role="status" data-testid="watch-stremio" data-state={record.state}>
      {stream.text}
      {stream.percent !== undefined && <ProgressBar percent={stream.percent} />}
    </div>
  );
}
