export { AgendaPage as default } from '~/organiser/agenda/AgendaPage';
