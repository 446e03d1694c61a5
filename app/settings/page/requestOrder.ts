/**
 * Puts requests in order whose answers replace the same data. Call the result when one is sent, and what that returns
 * when it is answered: false means that the answer to a later request is already there.
 */
export function requestOrder(): () => () => boolean {
  let sent = 0;
  let answered = 0;
  return () => {
    const turn = ++sent;
    return () => {
      const isNewest = turn > answered;
      if (isNewest) answered = turn;
      return isNewest;
    };
  };
}
