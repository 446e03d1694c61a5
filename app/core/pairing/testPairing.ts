interface TestServer {
  base: string;
  name?: string;
  /** What else the pairing holds, such as the user's account. */
  [field: string]: unknown;
}

const pairingWith = ({ base, name, ...fields }: TestServer) => ({ token: base, server: { base, name }, ...fields });

/** Pairs the page of a browser test with a current server, and with others beside it. Each one's token is its address. */
export function pairPage(current: TestServer, ...others: TestServer[]): void {
  localStorage.setItem('mivora.chat.baseUrl', current.base);
  localStorage.setItem('mivora.chat.device', JSON.stringify(pairingWith(current)));
  localStorage.setItem('mivora.chat.otherPairings', JSON.stringify(others.map(pairingWith)));
}
