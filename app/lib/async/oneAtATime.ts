/**
 * Keeps a job from running twice at once. Whoever asks for it meanwhile has it run once more, and gets the last run's
 * result. What a first call brings is for its own run alone. The job deals with its failures itself.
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
