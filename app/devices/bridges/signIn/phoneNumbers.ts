/** Each country's calling code, and the time zones that tell that a device is there. */
const countries: [country: string, code: string, zones: RegExp][] = [
  ['AU', '61', /^Australia\//],
  ['NZ', '64', /^Pacific\/(Auckland|Chatham)$/],
  ['GB', '44', /^Europe\/London$/],
  ['IE', '353', /^Europe\/Dublin$/],
  ['DE', '49', /^Europe\/(Berlin|Busingen)$/],
  ['AT', '43', /^Europe\/Vienna$/],
  ['CH', '41', /^Europe\/Zurich$/],
  ['FR', '33', /^Europe\/Paris$/],
  ['BE', '32', /^Europe\/Brussels$/],
  ['NL', '31', /^Europe\/Amsterdam$/],
  ['ES', '34', /^(Europe\/Madrid|Atlantic\/Canary|Africa\/Ceuta)$/],
  ['IT', '39', /^Europe\/Rome$/],
  ['SE', '46', /^Europe\/Stockholm$/],
  ['NO', '47', /^Europe\/Oslo$/],
  ['DK', '45', /^Europe\/Copenhagen$/],
  ['FI', '358', /^Europe\/Helsinki$/],
  ['JP', '81', /^Asia\/Tokyo$/],
  ['CN', '86', /^Asia\/(Shanghai|Urumqi)$/],
  ['HK', '852', /^Asia\/Hong_Kong$/],
  ['TW', '886', /^Asia\/Taipei$/],
  ['IN', '91', /^Asia\/(Kolkata|Calcutta)$/],
  ['SG', '65', /^Asia\/Singapore$/],
  ['ZA', '27', /^Africa\/Johannesburg$/],
  [
    'US',
    '1',
    /^(America\/(New_York|Chicago|Denver|Los_Angeles|Phoenix|Anchorage|Detroit|Boise|(Indiana|Kentucky)\/.+)|Pacific\/Honolulu)$/,
  ],
  ['CA', '1', /^America\/(Toronto|Vancouver|Edmonton|Winnipeg|Halifax|St_Johns|Regina)$/],
];

function deviceTimeZone(): string {
  try {
    return Intl.DateTimeFormat().resolvedOptions().timeZone ?? '';
  } catch {
    return '';
  }
}

/** The calling code of the device's country, by its time zone or else its language; empty when unknown. */
export function defaultCallingCode(zone = deviceTimeZone(), language = globalThis.navigator?.language ?? ''): string {
  const [, ...subtags] = language.split(/[-_]/);
  const region = subtags.find((subtag) => /^[a-z]{2}$/i.test(subtag))?.toUpperCase();
  const found = countries.find(([, , zones]) => zones.test(zone)) ?? countries.find(([country]) => country === region);
  return found?.[1] ?? '';
}

/** What a phone field starts with. */
export const phonePrefixHint = (code = defaultCallingCode()) => (code ? `+${code} ` : '+');

/** Whether the numbers of a country lose the 0 that they begin with when dialled from abroad. Italian ones keep it. */
export const dropsZero = (code: string) => code !== '39';

const international = (code: string, national: string) =>
  `+${code}${dropsZero(code) ? national.replace(/^0/, '') : national}`;

/** The most digits of a number without its country's code. Read as one with a code, it would be somebody's abroad. */
const longestNational = 10;

/** The digits of national numbers where these may begin like the country's code, or are longer than most. */
const ownLengths: Record<string, number> = { 39: 10, 45: 8, 47: 8, 65: 8, 86: 11, 91: 10 };

const isNational = (digits: string, code: string) =>
  digits.startsWith('0') ||
  digits.length === ownLengths[code] ||
  (digits.length <= longestNational && !digits.startsWith(code));

/** A typed number in international form; empty without digits. */
export function normalizePhoneNumber(typed: string, code = defaultCallingCode()): string {
  const plain = typed.normalize('NFKC').trim();
  // A whole number may have been typed behind the code that the field begins with.
  const digits = plain.slice(Math.max(0, plain.lastIndexOf('+'))).replace(/\D/g, '');
  if (!digits) return '';
  const isInternational = plain.includes('+') || digits.startsWith('00');
  if (!isInternational) return code && isNational(digits, code) ? international(code, digits) : `+${digits}`;
  const number = digits.replace(/^00/, '');
  // A number as it is dialled at home may stand behind the code: "+49 0170 …".
  const written = countries.map(([, one]) => one).find((one) => number.startsWith(one));
  const national = number.slice(written?.length);
  if (national.startsWith('00')) return normalizePhoneNumber(`+${national.slice(2)}`);
  return written ? international(written, national) : `+${number}`;
}
