import { useEffect, useState } from 'react';
import { fetchEnrolAccounts, type SignInAccount } from '~/core/pairing/pair/signIn';
import { cachedByKey } from '~/lib/async/cachedByKey';

/** Each server's sign-in accounts, fetched once per page load. */
const offers = cachedByKey(fetchEnrolAccounts);

/** A sign-in account and the server that takes it. */
export interface SignInOffer {
  base: string;
  account: SignInAccount;
}

/** The account with which a user can sign in to a server, if any. An empty base skips the request. */
export function useSignInOffer(base: string): SignInOffer | undefined {
  const [offer, setOffer] = useState<SignInOffer>();
  useEffect(() => {
    let shown = true;
    if (base) void offers.get(base).then(([account]) => shown && setOffer(account && { base, account }));
    return () => {
      shown = false;
    };
  }, [base]);
  return offer?.base === base ? offer : undefined;
}
