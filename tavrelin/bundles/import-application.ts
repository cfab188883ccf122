export default import.meta.glob(
  [
    './{routes,controllers,templates}/import-application.{ts,gts}',
    './{routes,controllers,templates}/import-application/**/*.{ts,gts}',
    '!**/*.test.*',
  ],
  { eager: true, base: '../' },
);
