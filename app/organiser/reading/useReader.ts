import { useState } from 'react';
import { useFollowLine } from '~/speech/follow/reading/useFollowLine';
import { type ListenTarget, useListenAlong } from '~/speech/follow/reading/useListenAlong';
import { useReadingPlace } from '~/speech/follow/reading/useReadingPlace';

/** A long text in its scroll area: the place where the user stopped, its reading aloud, and following that along. */
export function useReader(target: ListenTarget, placeKey: string, loaded: object | undefined) {
  const [area, setArea] = useState<HTMLElement | null>(null);
  const listen = useListenAlong(target);
  const follow = useFollowLine(area, listen.line, listen.listening?.state === 'playing', loaded);
  useReadingPlace(area, placeKey, loaded);
  return { area, setArea, listen, follow };
}

export type Reader = ReturnType<typeof useReader>;
