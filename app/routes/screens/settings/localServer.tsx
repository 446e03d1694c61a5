export { LocalServerPage as default } from '~/devices/phoneServer/LocalServerPage';
