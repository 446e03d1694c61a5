/*
 * Covers both ways out of the page: a route change inside the app is held back and answered in a
 * sheet, while closing or reloading the tab is left to the browser's own question. It does not
 * check for unsaved work itself, so the parent must mount it only while there is some.
 */
import { useEffect } from 'react';
import { useBlocker } from 'react-router';
import { useTranslate } from '~/i18n/runtime';
import { Sheet } from '~/shell/overlay/Sheet';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';

/**
 * Kept outside the component so that adding and removing use the same function.
 */
const askBeforeUnload = (event: BeforeUnloadEvent) => event.preventDefault();

/** For as long as it is mounted, asks before the page is left. `features` names what is not saved yet. */
export function LeaveGuard({ features }: { features: string[] }) {
  const t = useTranslate();
  // Only the path counts, so a change of query or hash passes unasked.
  const blocker = useBlocker(({ currentLocation, nextLocation }) => currentLocation.pathname !== nextLocation.pathname);
  useEffect(() => {
    addEventListener('beforeunload', askBeforeUnload);
    return () => removeEventListener('beforeunload', askBeforeUnload);
  }, []);

  if (blocker.state !== 'blocked') return null;
  const title = t('models.leaveTitle');
  return (
    <Sheet label={title} onClose={blocker.reset}>
      <p data-testid="models-leave-body">{t('models.leaveBody', { features: features.join(', ') })}</p>
      <KeyRow>
        <Key look="danger" data-testid="models-leave" onClick={blocker.proceed}>
          {t('models.leave')}
        </Key>
        <Key look="primary" data-testid="models-stay" onClick={blocker.reset}>
          {t('models.stay')}
        </Key>
      </KeyRow>
    </Sheet>
  );
}
