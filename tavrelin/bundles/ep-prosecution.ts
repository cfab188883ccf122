export default import.meta.glob(
  [
    './{routes,controllers,templates}/ep-prosecution.{ts,gts}',
    './{routes,controllers,templates}/ep-prosecution/**/*.{ts,gts}',
    '!**/*.test.*',
  ],
  { eager: true, base: '../' },
);
