import { parseUrl } from '~/core/pairing/serverBase';
import { bareDomainPattern } from '~/core/thread/spoken/speakable';
import { showDirectionMarks } from '~/lib/text';

/** An address anywhere in a label, or a host that is all of it: "bank.com", "www.bank.de", "bank.de/login". */
const addressInLabel = new RegExp(
  `https?://[^\\s/?#]+|^(?:${bareDomainPattern}|www\\.\\S+|(?:[a-z\\d-]+\\.)+[a-z]{2,}/\\S*)$`,
  'i',
);

const hostIn = (address: string) => parseUrl(address)?.host.replace(/^www\./, '');

/** What a link shows: its label, unless that names another site than the one that opens. */
export function linkLabel(label: string, target: string): string {
  // Invisible characters would hide the address from the pattern, but not from the reader.
  const [address] = addressInLabel.exec(label.replace(/\p{Cf}/gu, '').trim()) ?? [];
  const named = address && hostIn(/^https?:/i.test(address) ? address : `https://${address}`);
  return showDirectionMarks(address && named !== hostIn(target) ? target : label);
}
