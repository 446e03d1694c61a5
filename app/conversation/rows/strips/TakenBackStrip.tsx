import { useTranslate } from '~/i18n/runtime';
import { Strip } from './ReplyStrip';

/** Says that the words in the composer were a message until the user took it back. */
export function TakenBackStrip({ onClose }: { onClose: () => void }) {
  const t = useTranslate();
  return (
    <Strip
      className="taken-back"
      testId="taken-back-strip"
      role="status"
      heading={t('composer.takenBackStrip')}
      text={t('composer.takenBackHint')}
      onClose={onClose}
    />
  );
}
