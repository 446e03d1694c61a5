import { useState } from 'react';

/** A value that the server reports, which the page can replace until the server reports a different one. */
export function useLocalOverride<T>(reported: T): [T, (value: T) => void] {
  const key = JSON.stringify(reported);
  const [override, setOverride] = useState<{ key: string; value: T }>();
  const applies = override?.key === key;
  if (override && !applies) setOverride(undefined);
  return [applies ? override.value : reported, (value) => setOverride({ key, value })];
}
