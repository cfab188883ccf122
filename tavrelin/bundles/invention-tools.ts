export default import.meta.glob(
  [
    './{routes,controllers,templates}/invention/tools.{ts,gts}',
    './{routes,controllers,templates}/invention/tools/**/*.{ts,gts}',
    '!**/*.test.*',
  ],
  { eager: true, base: '../' },
);
