export default import.meta.glob(
  [
    './{routes,controllers,templates}/ep-prosecution/tools.{ts,gts}',
    './{routes,controllers,templates}/ep-prosecution/tools/**/*.{ts,gts}',
    '!**/*.test.*',
  ],
  { eager: true, base: '../' },
);
