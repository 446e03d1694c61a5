import { useMessageCustom } from '~/conversation/parts/useMessageCustom';
import { lazyPart } from '~/lib/async/lazyPart';

const PlacesCard = lazyPart(async () => (await import('./PlacesCard')).PlacesCard);

/** A small map of the places and routes that the current message names, if it names any. */
export function PlacesCardHost() {
  const { places, session = '' } = useMessageCustom();
  if (!places?.some(({ points }) => points.length)) return null;
  return <PlacesCard places={places} session={session} />;
}
