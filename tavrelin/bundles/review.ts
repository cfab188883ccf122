export default import.meta.glob(
  [
    './{routes,controllers,templates}/review.{ts,gts}',
    './{routes,controllers,templates}/review/**/*.{ts,gts}',
    '!**/tools.{ts,gts}',
    '!**/tools/**',
    '!**/*.test.*',
  ],
  { eager: true, base: '../' },
);
