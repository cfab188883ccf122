import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import ember from 'eslint-plugin-ember/recommended';
import tseslint from 'typescript-eslint';
import layers from './tools/layers-rule.mjs';

export default tseslint.config(
  { ignores: ['dist', 'node_modules', '.data'] },
  tseslint.configs.recommended,
  {
    files: ['{tavrelin,lib,tolvenic,tarnel,workbench,bench/pages}/**/*.{ts,gts}'],
    extends: [ember.configs.base, ember.configs.gts],
    rules: { 'ember/classic-decorator-hooks': 'off' },
  },
  {
    // the text engine's classes have methods of the same names
    files: ['tavrelin/editor/**/*.ts'],
    rules: { 'ember/classic-decorator-no-classic-methods': 'off', 'ember/no-observers': 'off' },
  },
  {
    files: ['**/*.{ts,gts}'],
    plugins: { kelvo: { rules: { layers } } },
    rules: {
      'kelvo/layers': ['error', import.meta.dirname, JSON.parse(readFileSync(join(import.meta.dirname, 'layers.json'), 'utf8'))],
      'max-lines': ['error', { max: 600 }],
      // "Of the page" is a riddle to whoever reads the comment without the name below it
      'no-warning-comments': ['error', { terms: ['of'], location: 'start', decoration: ['*'] }],
      '@typescript-eslint/no-explicit-any': 'off',
      'no-restricted-syntax': [
        'error',
        {
          selector: 'ExportNamedDeclaration > [declare=true]',
          message: 'This passes the type check and fails when it is called. What is not built is a type.',
        },
        {
          selector: ':matches(Literal[value=/^[A-Z].*[a-z]…$/], GlimmerTextNode[chars=/[a-z]…\\s*$/])',
          message: 'Labels of commands that ask for more, and of work that goes on, end in three dots: "Save As...".',
        },
      ],

      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_' }],
    },
  },
  { files: ['**/*.test.{ts,gts}'], rules: { '@typescript-eslint/no-unused-expressions': 'off' } },
);
