/** Brings the demo server, which only those need who look around. */
export async function startDemoServer(): Promise<void> {
  const { installDemoServer } = await import('./installDemoServer');
  installDemoServer();
}
