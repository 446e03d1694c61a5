import type { Voice } from '~/core/api/speech/voices';

/** A downloaded voice that runs anywhere, named "provider:label". */
export const testVoice = (name: string, fields: Partial<Voice> = {}): Voice => ({
  name,
  provider: name.split(':')[0] ?? '',
  label: name.split(':')[1] ?? '',
  locale: 'en-GB',
  gender: '',
  accent: '',
  language: '',
  sample: '',
  where: ['phone', 'server'],
  live: true,
  installed: true,
  rtf: undefined,
  size_bytes: undefined,
  ...fields,
});
