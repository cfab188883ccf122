export default import.meta.glob(
  [
    './{routes,controllers,templates}/chemdraw-editor.{ts,gts}',
    './{routes,controllers,templates}/chemdraw-editor/**/*.{ts,gts}',
    '!**/*.test.*',
  ],
  { eager: true, base: '../' },
);
