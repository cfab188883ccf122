export default import.meta.glob(
  [
    './{routes,controllers,templates}/us-prosecution/package/tools.{ts,gts}',
    './{routes,controllers,templates}/us-prosecution/package/tools/**/*.{ts,gts}',
    '!**/*.test.*',
  ],
  { eager: true, base: '../' },
);
