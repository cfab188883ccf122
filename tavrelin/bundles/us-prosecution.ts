export default import.meta.glob(
  [
    './{routes,controllers,templates}/us-prosecution.{ts,gts}',
    './{routes,controllers,templates}/us-prosecution/**/*.{ts,gts}',
    '!**/tools.{ts,gts}',
    '!**/tools/**',
    '!**/*.test.*',
  ],
  { eager: true, base: '../' },
);
