/** The workbench is no part of the program: a development server of its own serves it, from the root as the page tests are. */
import { mergeConfig } from 'vite';
import vite from '../vite.config.ts';

export default mergeConfig(vite, { root: '.', base: '/', cacheDir: 'node_modules/.vite/workbench' });
