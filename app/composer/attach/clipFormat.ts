const preferredTypes = ['audio/ogg;codecs=opus', 'audio/webm;codecs=opus', 'audio/webm', 'audio/mp4'];

export const canRecordClips = (): boolean =>
  typeof MediaRecorder !== 'undefined' && navigator.mediaDevices?.getUserMedia !== undefined;

/** The best format that this browser records; empty leaves the choice to the recorder. */
export const clipMimeType = (): string => preferredTypes.find((type) => MediaRecorder.isTypeSupported(type)) ?? '';

function clipExtension(type: string): string {
  if (type.includes('ogg')) return 'ogg';
  return type.includes('mp4') ? 'm4a' : 'webm';
}

const digits = (...parts: number[]) => parts.map((part) => String(part).padStart(2, '0')).join('');

/** Local time as "20260105-090307". */
const clipStamp = (at: Date) =>
  `${digits(at.getFullYear(), at.getMonth() + 1, at.getDate())}-${digits(at.getHours(), at.getMinutes(), at.getSeconds())}`;

/** The recorded chunks as a file that is named after the time. */
export const clipFile = (chunks: Blob[], type: string, at: Date): File =>
  new File(chunks, `voice-clip-${clipStamp(at)}.${clipExtension(type)}`, { type: type.split(';')[0] });
