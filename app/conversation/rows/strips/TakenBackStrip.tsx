import { useContext } from 'react';
import { ThreadActionsContext } from '~/conversation/thread/actions/context';
import { useTranslate } from '~/i18n/runtime';
import { type Store, useStore } from '~/lib/store';
import { Strip } from './ReplyStrip';

function StripWhile({ shown }: { shown: Store<boolean> }) {
  const t = useTranslate();
  if (!useStore(shown)) return null;
  return (
    <Strip
      className="taken-back"
      testId="taken-back-strip"
      role="status"
      heading={t('composer.takenBackStrip')}
      text={t('composer.takenBackHint')}
      onClose={() => shown.set(false)}
    />
  );
}

/** Says that the words in the composer were a message until the user took it back. */
export function TakenBackStrip() {
  const actions = useContext(ThreadActionsContext);
  return actions && <StripWhile shown={actions.takenBack} />;
}
