export default import.meta.glob(
  [
    './{routes,controllers,templates}/ep-prosecution.{ts,gts}',
    './{routes,controllers,templates}/ep-prosecution/**/*.{ts,gts}',
    '!**/tools.{ts,gts}',
    '!**/tools/**',
    '!**/*.test.*',
  ],
  { eager: true, base: '../' },
);
