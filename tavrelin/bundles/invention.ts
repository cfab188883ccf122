export default import.meta.glob(
  [
    './{routes,controllers,templates}/invention.{ts,gts}',
    './{routes,controllers,templates}/invention/**/*.{ts,gts}',
    '!**/{drawings,tools}.{ts,gts}',
    '!**/{drawings,tools}/**',
    '!**/*.test.*',
  ],
  { eager: true, base: '../' },
);
