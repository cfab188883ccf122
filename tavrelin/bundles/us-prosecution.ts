export default import.meta.glob(
  [
    './{routes,controllers,templates}/us-prosecution.{ts,gts}',
    './{routes,controllers,templates}/us-prosecution/**/*.{ts,gts}',
    '!**/*.test.*',
  ],
  { eager: true, base: '../' },
);
