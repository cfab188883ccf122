export default import.meta.glob(
  [
    './{routes,controllers,templates}/content-repository.{ts,gts}',
    './{routes,controllers,templates}/content-repository/**/*.{ts,gts}',
    '!**/*.test.*',
  ],
  { eager: true, base: '../' },
);
