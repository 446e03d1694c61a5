/**
 * Prevents a job from running concurrently. Calls during a run cause one more run and get its result. Only the first
 * run receives the first call's arguments. The job must handle its own errors.
 */
export function oneAtATime<Result, Brought = void>(job: (brought?: Brought) => Promise<Result>) {
  let running: Promise<Result> | undefined;
  let again = false;

  async function run(brought?: Brought): Promise<Result> {
    again = false;
    const result = await job(brought);
    return again ? run() : result;
  }

  return (brought?: Brought): Promise<Result> => {
    again = true;
    running ??= run(brought).finally(() => {
      running = undefined;
    });
    return running;
  };
}
