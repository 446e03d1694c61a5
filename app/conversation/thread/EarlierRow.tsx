import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';

/** The messages before the loaded ones. */
export interface EarlierMessages {
  loading: boolean;
  error: string;
  /** Resolves to false when nothing was loaded. */
  load: () => Promise<boolean>;
}

/** The key above the first loaded message that loads more. */
export function EarlierRow({ earlier, onPress }: { earlier: EarlierMessages; onPress: () => void }) {
  const t = useTranslate();
  return (
    <div className="earlier">
      <Key look="quiet" className="earlier-button" waits={earlier.loading} onClick={onPress}>
        {earlier.loading ? t('common.loading') : t('composer.loadEarlier')}
      </Key>
      {earlier.error && <p className="error">{earlier.error}</p>}
    </div>
  );
}
