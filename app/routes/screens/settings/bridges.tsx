export { BridgesPage as default } from '~/devices/bridges/BridgesPage';
