import type { DashboardAlert } from '~/core/sessions/reads/dashboardAnswer';

/** What "Fix it" asks of an agent. It is English whatever the interface's language. */
export const alertPrompt = ({ host, title, detail, fix }: Pick<DashboardAlert, 'host' | 'title' | 'detail' | 'fix'>) =>
  [
    `An alert from ${host || 'the server'}: ${title}`,
    detail && `Detail:\n${detail}`,
    fix && `Suggested fix: ${fix}`,
    'Look into it, and fix it if that is safe to do without asking; otherwise tell me what you found and what you would do.',
  ]
    .filter(Boolean)
    .join('\n\n');
