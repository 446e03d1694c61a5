import { useEffect, useState } from 'react';
import { serverDictation } from '~/core/api/speech/speechSettings';
import { isNative } from '~/core/native/bridge';
import { canListen } from '~/core/native/speech/listen';
import { canRecord } from './recording/microphone';

/** A browser without a recogniser can still dictate, unless the server says that it writes nothing down. */
async function canDictate(): Promise<boolean> {
  if (await canListen()) return true;
  if (isNative() || !canRecord()) return false;
  const server = await serverDictation().catch(() => undefined);
  return !server || server.dictate || server.provider !== '';
}

/** Whether this device can dictate; false until that is known. */
export function useCanDictate(): boolean {
  const [can, setCan] = useState(false);
  useEffect(() => void canDictate().then(setCan), []);
  return can;
}
