/*
 * Loads the streaming services for one kind of title and shows them as keys, with the chosen one
 * lit. A pick goes to the caller as the whole service; the sheet neither stores it nor closes
 * itself.
 */
import { Gift, Tv } from 'lucide-react';
import { discoverWatch, type WatchDiscoverPage } from '~/core/api/watch/watch';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import type { Id } from '~/lib/data/fields';
import type { WatchKind } from '~/media/page/tabNames';
import { MediaArt } from '~/media/ui/MediaArt';
import { Sheet } from '~/shell/overlay/Sheet';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';

interface WatchServicesSheetProps {
  kind: WatchKind;
  chosen: Id | undefined;
  onPick: (service: WatchDiscoverPage['services'][number]) => void;
  onClose: () => void;
}

/** Chooses the streaming service whose titles the discover list shows. */
export function WatchServicesSheet({ kind, chosen, onPick, onClose }: WatchServicesSheetProps) {
  const t = useTranslate();
  // Of the discover page only the services are kept. The load is keyed by kind alone, so a new
  // choice doesn't fetch them again.
  const load = useLoad([kind], async (signal) => (await discoverWatch(kind, 'service', {}, signal)).services);
  // Made here and put before the server's services, so it is offered even when the server has
  // none. discoverLabel in choices.ts knows it by the id 'free'. The gift icon goes by this very
  // object, not by the id.
  const free = { id: 'free', name: t('media.watchFreeToWatch'), logo: '' };
  return (
    <Sheet label={t('media.watchServicesTitle')} className="watch-services" testId="watch-services" onClose={onClose}>
      {load.data && (
        <div className="watch-service-keys">
          {[free, ...load.data].map((service) => (
            <Key
              key={service.id}
              on={service.id === chosen}
              aria-pressed={service.id === chosen}
              data-testid="watch-service"
              onClick={() => onPick(service)}
            >
              <MediaArt src={service.logo}>{service === free ? <Gift /> : <Tv />}</MediaArt>
              {service.name}
            </Key>
          ))}
        </div>
      )}
      <LoadState of={load} empty={load.data?.length === 0 && t('media.watchServicesNone')} />
    </Sheet>
  );
}
