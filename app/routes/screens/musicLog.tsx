export { MusicLogPage as default } from '~/speech/song/log/MusicLogPage';
