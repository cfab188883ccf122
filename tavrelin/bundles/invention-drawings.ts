export default import.meta.glob(
  [
    './{routes,controllers,templates}/invention/drawings.{ts,gts}',
    './{routes,controllers,templates}/invention/drawings/**/*.{ts,gts}',
    '!**/*.test.*',
  ],
  { eager: true, base: '../' },
);
