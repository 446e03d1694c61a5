import { useEffect, useEffectEvent, useState } from 'react';
import { useTimedState } from '~/lib/clock';
import { isPageVisible, onPageVisibility } from '~/lib/dom/visibility';
import { type OwnPosition, speedKmh } from './ownPosition';

const watchOptions: PositionOptions = { enableHighAccuracy: true, timeout: 15_000 };
/** In a tunnel, the last speed would soon be wrong. */
const speedMs = 10_000;

/** Whether the user has allowed it before. Where that is unknown, a press finds out. */
async function isAllowed(): Promise<boolean> {
  try {
    return (await navigator.permissions.query({ name: 'geolocation' })).state === 'granted';
  } catch {
    return false;
  }
}

/**
 * Follows where the user is, while the page shows. Only `locate` may make the browser ask for the permission, and only what
 * it began is told as `looking` and as a failure.
 */
export function useOwnPlace() {
  const [position, setPosition] = useState<OwnPosition>();
  const [speed, setSpeed] = useTimedState<number>(speedMs);
  const [search, setSearch] = useState<'looking' | 'refused' | 'failed'>();
  /** A new object starts a new watch. */
  const [watch, setWatch] = useState<object>();
  const [visible, setVisible] = useState(isPageVisible);
  useEffect(() => onPageVisibility(setVisible), []);

  useEffect(() => {
    if (!visible) return;
    let wanted = true;
    void isAllowed().then((allowed) => wanted && allowed && setWatch((running) => running ?? {}));
    return () => {
      wanted = false;
    };
  }, [visible]);

  const onPosition = useEffectEvent(({ coords }: GeolocationPosition) => {
    setPosition({ lat: coords.latitude, lon: coords.longitude, accuracy: coords.accuracy });
    setSpeed(speedKmh(coords.speed));
    setSearch(undefined);
  });
  const onError = useEffectEvent(({ code, PERMISSION_DENIED }: GeolocationPositionError) => {
    const refused = code === PERMISSION_DENIED;
    setSearch((now) => (now === 'looking' ? (refused ? 'refused' : 'failed') : now));
    // The last place may be wrong by now, and the next press has to say that there is no new one.
    setPosition(undefined);
    // After any other error, the browser goes on looking.
    if (refused) setWatch(undefined);
  });
  useEffect(() => {
    if (!watch || !visible) return;
    const id = navigator.geolocation.watchPosition(
      (found) => onPosition(found),
      (error) => onError(error),
      watchOptions,
    );
    return () => {
      navigator.geolocation.clearWatch(id);
      // The user may be elsewhere by the time the page shows again.
      setPosition(undefined);
      setSpeed();
    };
  }, [watch, visible, setSpeed]);

  const locate = () => {
    setSearch('looking');
    setWatch({});
  };
  return { position, speed, search, locate };
}
